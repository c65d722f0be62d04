import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { doDamage } from '../../src/match/combat/damage';
import { cancelUnit, orderUnit } from '../../src/match/economy/training';
import { makeWake } from '../../src/match/effects/marks';
import { spawnEffect } from '../../src/match/effects/pool';
import { issueAttack } from '../../src/match/orders/attacks';
import { issueMove } from '../../src/match/orders/moves';
import { startHeadlessMatch } from '../../src/match/start';
import { stepHeadlessMatch } from '../../src/match/step';
import { spawnBomb } from '../../src/match/strikes/bombs';
import { spawnShell } from '../../src/match/strikes/shells';
import { bldgMemory } from '../../src/match/vision/remembered-buildings';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { distBetween } from '../../src/match/world/geometry';
import { hooks } from '../../src/match/world/hooks';
import { type SeatKey, T_GRASS, TILE } from '../../src/match/world/match-setup';
import { getOil } from '../../src/match/world/oil';
import { peaceActive } from '../../src/match/world/peace';
import { clock, field, frame, ground, shock, sides } from '../../src/match/world/state';
import { isWalkable } from '../../src/match/world/tiles';
import { combatTimeout } from '../../src/match/world/timers';
import type { UnitType } from '../../src/match/world/units';

const { bakeBuildingGhost } = hooks;
after(() => Object.assign(hooks, { bakeBuildingGhost }));

function play(seconds: number): void {
  for (let i = 0; i < seconds * 60; i++) stepHeadlessMatch();
}

test('a running match applies all of its rules', () => {
  startHeadlessMatch({ seed: 3, localSide: 'player', seats: [{ type: 'human' }, { type: 'human' }] });
  ground.tileMap?.fill(T_GRASS);
  hooks.bakeBuildingGhost = ({ x, y, w, h, type, side }, key) => ({ x, y, w, h, type, side, key });
  const [shelled, bombed, irradiated, shot, rocketed, killed] = [40, 50, 60, 70, 80, 90].map((tx) => {
    const victim = place('ENGINEER', tx, 60, 'player2');
    victim.hp = victim.maxHp = 10_000;
    return victim;
  });
  doDamage(killed, killed.hp);

  let isDue = false;
  combatTimeout(() => {
    isDue = true;
  }, 500);
  spawnShell(shelled.x - 50, shelled.y, shelled.x, shelled.y, 'player', 50, 40);
  spawnBomb(bombed.x, bombed.y, bombed.x, bombed.y, 'player', 50, 40);
  const { x, y } = irradiated;
  const warhead = { side: 'player', nuke: true, attackerId: 0, seed: 0 } as const;
  field.radiationClouds.push({ x, y, radius: 60, damage: 5, duration: 30, age: 0, dotTimer: 0, ...warhead });
  issueAttack(place('TANK', 72, 60, 'player'), shot.id);
  issueAttack(place('ROCKET_LAUNCHER', 82, 60, 'player'), rocketed.id);
  const walker = place('INFANTRY', 40, 80, 'player');
  makeBuilding('RADAR', 42, 79, 'player');
  issueMove(walker, walker.x + 5 * TILE, walker.y);
  const scouted = makeBuilding('BARRACKS', 60, 80, 'player2');
  place('SCOUT', 60, 85, 'player');
  const stealthy = place('B2', 60, 86, 'player2');
  const plant = makeBuilding('POWER_PLANT', 100, 80, 'player');
  const barracks = makeBuilding('BARRACKS', 106, 80, 'player');
  Object.assign(shock, { shakeIntensity: 1, shakeDecay: 1, screenFlashAlpha: 1, screenFlashDecay: 1 });
  spawnEffect('smoke', plant.x, plant.y);
  assert.ok(field.effects.length > 0);
  field.wakes.push(makeWake());
  stepHeadlessMatch();
  const isNoticed = frame.detectedStealthIds.has(stealthy.id);
  orderUnit(barracks, 'INFANTRY');
  play(10);

  const rules: Record<string, boolean> = {
    'delayed events come': isDue,
    'shells land': shelled.hp < shelled.maxHp,
    'bombs land': bombed.hp < bombed.maxHp,
    'fallout hurts': irradiated.hp < irradiated.maxHp,
    'guns fire': shot.hp < shot.maxHp,
    'missiles fly': rocketed.hp < rocketed.maxHp,
    'the dead leave the field': !field.entities.includes(killed),
    'units find their way': distBetween(walker, { x: 45 * TILE, y: 80 * TILE }) < 2 * TILE,
    'scouted buildings are remembered': [...bldgMemory.values()].some(({ x, y }) => x === scouted.x && y === scouted.y),
    'stealth aircraft are noticed from nearby': isNoticed,
    'plants give power': barracks.powered,
    'units are trained': sides.gameStats.player.trainedInfantry > 0,
    'the statistics are kept': sides.gameStats.player.peakUnits > 0,
    'shaking and flashes end': shock.shakeIntensity + shock.screenFlashAlpha === 0,
    'effects end': field.effects.every(({ type }) => type !== 'smoke'),
    'the wakes of ships fade': field.wakes.length === 0,
  };
  assert.deepEqual(
    Object.keys(rules).filter((rule) => !rules[rule]),
    [],
    'rules that no longer work',
  );
});

function place(type: UnitType, tx: number, ty: number, side: SeatKey): Unit {
  return makeUnit(type, tx * TILE, ty * TILE, side);
}

test('a base trains, researches and falls, and the peace ends on time', () => {
  startHeadlessMatch({ seed: 3, localSide: 'player', peaceTime: 5, seats: [{ type: 'human' }, { type: 'human' }] });
  assert.ok(peaceActive(), 'the match begins with the peace that was chosen');
  makeBuilding('NUCLEAR_PLANT', 80, 70, 'player');
  const barracks = makeBuilding('BARRACKS', 60, 60, 'player');
  const laboratory = makeBuilding('TECH_CENTER', 70, 70, 'player');
  stepHeadlessMatch();

  const before = getOil('player');
  for (let i = 0; i < 2; i++) orderUnit(barracks, 'INFANTRY');
  const paid = before - getOil('player');
  cancelUnit(barracks, 'INFANTRY', 1);
  assert.equal(before - getOil('player'), paid / 2, 'a waiting soldier who is cancelled is paid back');
  play(1);
  cancelUnit(barracks, 'INFANTRY', 0);
  assert.equal(barracks.trainTimer, 0, 'the next soldier is trained from the beginning');

  laboratory.researchQueue.push('infantryArmor', 'infantryArmor');
  play(35);
  assert.equal(sides.techResearch.player.infantryArmor, 2, 'research reaches its second level');

  assert.ok(!isWalkable(61, 61, 'land'));
  doDamage(barracks, 1e6);
  assert.ok(isWalkable(61, 61, 'land'), 'the ground under a destroyed building is free');

  clock.gameTime = 5 * 60;
  assert.ok(!peaceActive(), 'the peace ends after the chosen minutes');
});
