import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { aiSaveCheck, freeze, reserves } from '../../src/match/opponents/economy/saving';
import { buyTacticalLauncher } from '../../src/match/opponents/economy/tiers/special/launchers';
import { lookAround } from '../../src/match/opponents/knowledge/sight';
import { scheduledWave } from '../../src/match/opponents/military/wave-schedule';
import { strikeWithSilos } from '../../src/match/opponents/strikes/silo-pass';
import type { Turn } from '../../src/match/opponents/turn';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { TILE } from '../../src/match/world/match-setup';
import { setOil } from '../../src/match/world/oil';
import { seedChance } from '../../src/match/world/random';
import { clock } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, turnOf } from './fixture';

let t: Turn;

beforeEach(() => {
  seedChance(3);
  emptyWorld();
  clock.gameTime = 1000;
  t = seat(10);
  t.now = 1000;
});

test('no oil is saved while the base is being destroyed', () => {
  t.saving.derrickReserve = 260;
  const saves = (...losses: number[]) => {
    t.economy.lossSpots = losses.map((at) => ({ x: 10, y: 10, t: at }));
    t.saving.savingForTech = false;
    if (aiSaveCheck(t, 'RAPIER', 1800, 500, true)) freeze(t);
    return [t.saving.savingForTech, reserves(t)];
  };
  assert.deepEqual(saves(900, 990, 995), [true, 260]);
  assert.deepEqual(saves(976, 990, 995), [false, 0]);
});

test('a side fills its first Tactical Launcher before it buys another', () => {
  makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  setOil(SIDE, 9000);
  const check = { ...t.check, specBudget: 1, aiPowerFree: 9, aiPowerPlanned: 9 };
  for (let i = 0; i < 2; i++) buyTacticalLauncher(turnOf(t, { phase: 3, check }));
  assert.equal(t.economy.placeQueue.length, 1);
});

test('each silo aims at a different group of enemies', () => {
  const silos = [0, 1, 2].map((i) => makeBuilding('MISSILE_LAUNCHER', 10, 10 + 4 * i, SIDE));
  for (const silo of silos) Object.assign(silo, { powered: true, upgradeLevel: 2 });
  for (const tx of [40, 50]) {
    for (let i = 0; i < 3; i++) makeUnit('TANK', tx * TILE + 30 * i, 20 * TILE, 'player');
    makeUnit('SCOUT', tx * TILE, 21 * TILE, SIDE);
  }
  lookAround(turnOf(t));
  t.strikes.aiMissileTimer = 100;
  strikeWithSilos(turnOf(t, { phase: 3 }));
  const aims = silos.map(({ siloOrder }) => siloOrder && Math.floor(siloOrder.tx / TILE / 10));
  assert.deepEqual(aims, [4, 5, null]);
});

test('after a first wave that is too small to leave, the side tries again at the usual interval', () => {
  makeUnit('TANK', 400, 400, SIDE);
  t.military.attackTimer = 30;
  scheduledWave(turnOf(t));
  t.military.attackTimer = 25;
  scheduledWave(turnOf(t, { phase: 3 }));
  assert.equal(t.military.attackTimer, 19, 'the side has tried again');
});
