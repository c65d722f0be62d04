import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { transcript } from '../../src/match/opponents/chat/memory';
import {
  attachAIToSlot,
  attachTakeoverAI,
  detachTakeoverAI,
  updateAIForSlot,
} from '../../src/match/opponents/life-cycle';
import type { PendingAttackOrder } from '../../src/match/opponents/military/memory';
import { notesOn } from '../../src/match/opponents/notes';
import { getAllBuildings } from '../../src/match/opponents/own';
import { opponents } from '../../src/match/opponents/turn';
import { type Building, makeBuilding, makeUnit, type Submarine, type Unit } from '../../src/match/world/entity';
import { hooks } from '../../src/match/world/hooks';
import type { SeatKey } from '../../src/match/world/match-setup';
import { getOil, setOil } from '../../src/match/world/oil';
import { seedChance } from '../../src/match/world/random';

import { openingSlots } from '../../src/match/world/seats';
import { clock, field, frame, ground, match, perSeat, sides } from '../../src/match/world/state';
import { newGameStats } from '../../src/match/world/statistics';

const SIDE: SeatKey = 'enemy';
let log: string[];

beforeEach(() => {
  seedChance(7);
  log = [];
  hooks.aiLog = (_side, message) => log.push(message);
  Object.assign(ground, { MAP_W: 64, MAP_H: 64, WORLD_W: 2048, WORLD_H: 2048 });
  ground.tileMap = new Uint8Array(64 * 64);
  ground.buildingGrid = new Uint8Array(64 * 64);
  ground.placementHold = new Uint8Array(64 * 64);
  field.entities = [];
  field.entityMap.clear();
  match.gameSlots = openingSlots();
  sides.slotOil = perSeat(() => 0);
  sides.gameStats = newGameStats();
  match.victoryCondition = 'command';
  opponents.aiStates.clear();
  clock.gameTime = 0;
});

/** Prepares a frame as the simulation does, and runs the opponent for it. */
function step(dt: number): void {
  clock.gameTime += dt;
  const own = field.entities.filter((entity) => entity.side === SIDE && !entity.dead);
  frame.frameBuildings = own.filter((entity): entity is Building => entity.isBuilding);
  frame.frameSideBuildings = { ...perSeat(() => []), [SIDE]: [...frame.frameBuildings] };
  frame.frameSideUnits = { ...perSeat(() => []), [SIDE]: own.filter((entity): entity is Unit => !entity.isBuilding) };
  frame.frameSideIdle = perSeat(() => []);
  updateAIForSlot(dt, SIDE);
}

test('an opponent without a working derrick earns a little oil, but none if it plays in a human player’s seat', () => {
  makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  makeBuilding('OIL_DERRICK', 20, 10, SIDE).constructing = true;
  attachAIToSlot(SIDE, 'newbie');
  for (let i = 0; i < 20; i++) step(0.05);
  assert.equal(getOil(SIDE).toFixed(3), '2.000');

  match.gameSlots.find((slot) => slot.side === SIDE)!.type = 'human';
  step(0.05);
  assert.equal(getOil(SIDE).toFixed(3), '2.000');
});

test('ten of a wave’s orders are given in each frame, counting those for dead units', () => {
  makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  const t = attachAIToSlot(SIDE, 'newbie')!;
  t.military.waveId = 3;
  const target = makeBuilding('BARRACKS', 40, 40, 'player');
  const soldiers = Array.from({ length: 25 }, (_, i) => makeUnit('INFANTRY', 400 + i * 8, 600, SIDE));
  soldiers[0].dead = true;
  notesOn(soldiers[1]).flankTargetId = 99;
  t.military.pendingAttackOrders = soldiers.map(
    (u): PendingAttackOrder => ({
      u,
      type: 'attack',
      targetId: target.id,
      x: 0,
      y: 0,
      flankTargetId: null,
      escortId: null,
    }),
  );
  const left = [0.01, 0.01, 0.01].map((dt) => {
    step(dt);
    return t.military.pendingAttackOrders.length;
  });
  assert.deepEqual(left, [15, 5, 0]);
  assert.deepEqual([soldiers[0].notes, soldiers[1].notes!.waveId, soldiers[24].notes!.waveId], [null, 3, 3]);
  assert.equal(soldiers[1].notes!.flankTargetId, null, 'the new order clears the old flank target');
  assert.equal(soldiers[24].notes!.waveTargetId, target.id);
});

test('an opponent stops when it has lost by the victory condition of the match', () => {
  const commandCenter = makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  makeBuilding('BARRACKS', 20, 10, SIDE);
  const t = attachAIToSlot(SIDE, 'normal')!;
  commandCenter.dead = true;
  const playsOn = () => {
    const before = t.phaseTimer;
    step(0.05);
    return t.phaseTimer > before;
  };
  assert.equal(playsOn(), false, 'the Command Center decides');
  match.victoryCondition = 'buildings';
  assert.equal(playsOn(), true, 'any building is enough');
  sides.gameStats[SIDE].eliminatedAt = 1;
  assert.equal(playsOn(), false, 'the match has eliminated it');
});

test('an evolving opponent catches up on missed personalities, but not once it has lost', () => {
  const commandCenter = makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  const t = attachAIToSlot(SIDE, 'evolving')!;
  assert.equal(t.personality, 'newbie');
  step(0.05);
  clock.gameTime = 4000;
  commandCenter.dead = true;
  step(0.05);
  assert.equal(t.personality, 'newbie');
  commandCenter.dead = false;
  step(0.05);
  assert.equal(t.personality, 'extreme');
  assert.deepEqual(
    log.filter((line) => line.startsWith('evolved')),
    ['evolved to AI (Extreme)'],
  );
});

test('a computer that replaces a disconnected player lets their Zeus submarines fire again, and never chats', () => {
  makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  const boat = makeUnit('ZEUS_SUB', 500, 500, SIDE) as Submarine;
  boat.submarine.weaponsHold = true;
  attachTakeoverAI(SIDE);
  assert.equal(boat.submarine.weaponsHold, false);
  transcript.said.length = 0;
  for (let i = 0; i < 300; i++) step(1);
  assert.deepEqual(transcript.said, []);
});

test('when a disconnected player returns, buildings that were not placed yet are refunded', () => {
  assert.equal(attachTakeoverAI(SIDE), null, 'nothing to play with');
  const soldier = makeUnit('INFANTRY', 500, 500, SIDE);
  notesOn(soldier).waveId = 4;
  soldier.order.playerOrder = true;
  clock.gameTime = 300;
  const t = attachTakeoverAI(SIDE)!;
  assert.deepEqual([t.personality, t.phaseTimer, t.cmdCenter], ['normal', 300, null]);
  assert.deepEqual([soldier.notes!.waveId, soldier.order.playerOrder], [0, false]);

  setOil(SIDE, 10);
  t.economy.placeQueue.push({ type: 'GUN_TURRET', side: SIDE, tx: 5, ty: 5, at: 999, onPlaced: null });
  assert.equal(detachTakeoverAI(SIDE), true);
  assert.equal(getOil(SIDE), 210);
  assert.equal(detachTakeoverAI(SIDE), false);
});

test('buildings are sorted by type once a frame, and again when one has been placed meanwhile', () => {
  makeBuilding('COMMAND_CENTER', 10, 10, SIDE);
  const t = attachAIToSlot(SIDE, 'normal')!;
  step(0.05);
  assert.equal(getAllBuildings(t, 'GUN_TURRET').length, 0);
  frame.frameSideBuildings[SIDE].push(makeBuilding('GUN_TURRET', 20, 20, SIDE));
  const turrets = getAllBuildings(t, 'GUN_TURRET');
  assert.equal(turrets.length, 1);
  assert.equal(getAllBuildings(t, 'GUN_TURRET'), turrets);
});
