import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { siloDoorOpen } from '../../src/match/economy/doors';
import { beginConstruction, makeBuilding, makeUnit } from '../../src/match/world/entity';
import { getOil, setOil } from '../../src/match/world/oil';
import { sides } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';
import { listen, runBase } from './base';

beforeEach(() => emptyWorld({ enemy: { type: 'ai' } }));

test('a new building has full hit points, less the damage that it took during construction', () => {
  const toasts = listen();
  const [sound, hit] = [makeBuilding('BARRACKS', 10, 10, 'player'), makeBuilding('BARRACKS', 20, 10, 'player')];
  for (const site of [sound, hit]) beginConstruction(site);
  runBase(3);
  hit.hp -= 100;
  runBase(3.1);
  assert.equal(sound.hp, 600);
  assert.ok(Math.abs(hit.hp - 500) < 0.01);
  assert.deepEqual(toasts, ['Barracks complete!', 'Barracks complete!']);
});

test('a derrick earns oil only for human players, none during its upgrade, and more afterwards', () => {
  const mine = makeBuilding('OIL_DERRICK', 10, 10, 'player');
  makeBuilding('OIL_DERRICK', 20, 10, 'enemy');
  runBase(1);
  assert.ok(Math.abs(getOil('player') - 8) < 1e-6);
  assert.equal(getOil('enemy'), 0);
  mine.upgrading = true;
  mine.pendingUpgradeLevel = 2;
  // Six seconds of upgrade work, then one second of income at the new level.
  runBase(7);
  assert.ok(Math.abs(getOil('player') - 23) < 0.6);
  assert.equal(sides.gameStats.player.upgradesDone, 1);
});

test('a repair costs a full step even for one missing hit point, and stops when the oil runs out', () => {
  const toasts = listen();
  const hurt = makeBuilding('BARRACKS', 10, 10, 'player');
  const repairOf = (missing: number, oil: number) => {
    setOil('player', oil);
    Object.assign(hurt, { hp: 600 - missing, repairing: true, repairTimer: 0 });
    runBase(1);
    return [hurt.hp, getOil('player'), hurt.repairing, toasts.pop()];
  };
  assert.deepEqual(repairOf(1, 5), [600, 3.125, false, 'Repair complete']);
  assert.deepEqual(repairOf(50, 1.8), [550, 1.8, false, 'Not enough oil to repair']);
});

test('research waits for power, and also improves the units that already exist', () => {
  const toasts = listen();
  const lab = makeBuilding('TECH_CENTER', 10, 10, 'player');
  const tank = makeUnit('TANK', 900, 900, 'player');
  const sight = tank.vision;
  lab.researchQueue.push('targetingOptics', 'samRange');
  runBase(1);
  assert.equal(lab.researchKey, null);
  makeBuilding('POWER_PLANT', 20, 10, 'player');
  while (sides.techResearch.player.targetingOptics === 0) runBase(1 / 60);
  assert.equal(lab.researchKey, 'samRange', 'the next research starts at once');
  assert.equal(tank.vision, sight + 32);
  assert.deepEqual(toasts, ['Targeting Optics Lv.1 researched!']);
});

test('missiles that were bought together are built one after the other', () => {
  const launcher = makeBuilding('TACTICAL_LAUNCHER', 10, 10, 'player');
  makeBuilding('POWER_PLANT', 20, 10, 'player');
  launcher.ammoQueue = 3;
  runBase(13);
  assert.deepEqual([launcher.ammo, launcher.ammoQueue], [2, 1]);
});

test("a silo's lid swings open, waits for its missile and shuts", () => {
  assert.deepEqual(
    [0, 0.45, 2, 2.75, 3.2].map((seconds) => +siloDoorOpen(seconds).toFixed(3)),
    [0, 0.5, 1, 0.5, 0],
  );
});
