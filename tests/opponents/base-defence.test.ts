import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { lookAround } from '../../src/match/opponents/knowledge/sight';
import { onBuildingDamaged, reengageIdle, tacticalRetreat } from '../../src/match/opponents/military/defence';
import { retreatBrokenGroups } from '../../src/match/opponents/military/escalation';
import { defendBase } from '../../src/match/opponents/military/focus-fire';
import { assessThreat } from '../../src/match/opponents/military/threat';
import type { Turn } from '../../src/match/opponents/turn';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { type SeatKey, TILE } from '../../src/match/world/match-setup';
import { seedChance } from '../../src/match/world/random';
import { clock } from '../../src/match/world/state';
import type { UnitType } from '../../src/match/world/units';
import { emptyWorld } from '../world/fixture';
import { SIDE, seat, setTime, turnOf } from './fixture';

let t: Turn;

beforeEach(() => {
  seedChance(7);
  emptyWorld({ player2: { type: 'human', team: 0 } });
  clock.gameTime = 100;
  t = seat(20);
});

/** Prepares the lists of a frame and lets the side look around. */
function tick(): Turn {
  const turn = turnOf(t);
  lookAround(turn);
  return turn;
}

function put(type: UnitType, tx: number, ty: number, side: SeatKey = SIDE, count = 1): Unit[] {
  return Array.from({ length: count }, (_, i) => makeUnit(type, tx * TILE + i, ty * TILE, side));
}

function assess(): number {
  assessThreat(tick());
  return t.military.threatLevel;
}

test('enemies near the base are a threat, but not near a far derrick, and the threat level falls step by step', () => {
  makeBuilding('OIL_DERRICK', 100, 100, SIDE);
  const raiders = put('TANK', 102, 102, 'player', 8);
  assert.equal(assess(), 0);
  makeBuilding('BARRACKS', 20, 20, SIDE);
  for (const raider of raiders) raider.x = raider.y = 24 * TILE;
  assert.equal(assess(), 3);
  for (const raider of raiders) raider.x = 80 * TILE;
  assert.deepEqual([assess(), assess(), assess(), assess()], [2, 1, 0, 0]);
});

test('when two rivals attack with equal forces, the opponent talks about the one that it noticed first', () => {
  makeBuilding('BARRACKS', 20, 20, SIDE);
  put('TANK', 24, 24, 'player2', 3);
  put('TANK', 24, 24, 'player', 3);
  assert.equal(assess(), 2);
  assert.equal(t.military.chatThreatSide, 'player2');
});

test('a damaged Command Center calls the units nearby, except a wave on its way, and only once in 3 s', () => {
  const commandCenter = makeBuilding('COMMAND_CENTER', 20, 20, SIDE);
  const objective = makeBuilding('BARRACKS', 120, 120, 'player');
  const [near] = put('TANK', 40, 20);
  const [far] = put('TANK', 60, 20);
  const [marching] = put('TANK', 30, 20);
  t.military.waveId = 2;
  give(marching, { state: 'moving', waveId: 2, waveTargetId: objective.id });
  const [raider] = put('TANK', 24, 24, 'player');
  tick();
  onBuildingDamaged(t, commandCenter, raider, 10);
  assert.deepEqual(
    [near, far, marching].map(({ targetId }) => targetId),
    [raider.id, null, null],
  );
  assert.deepEqual([t.military.aggression, t.military.baseHitBy], [1, 'player']);

  near.targetId = null;
  setTime(t, clock.gameTime + 2);
  onBuildingDamaged(t, commandCenter, raider, 10);
  assert.equal(near.targetId, null);
  setTime(t, clock.gameTime + 2);
  onBuildingDamaged(t, commandCenter, raider, 10);
  assert.equal(near.targetId, raider.id);
});

test('a damaged derrick calls at most three defenders, and none if its own side fired', () => {
  const derrick = makeBuilding('OIL_DERRICK', 60, 60, SIDE);
  const idle = put('TANK', 78, 60, SIDE, 5);
  const [raider] = put('TANK', 62, 62, 'player');
  tick();
  onBuildingDamaged(t, derrick, idle[0], 10);
  assert.equal(t.military.aggression, 0.5);
  onBuildingDamaged(t, derrick, raider, 10);
  onBuildingDamaged(t, derrick, raider, 10);
  assert.equal(idle.filter(({ targetId }) => targetId === raider.id).length, 3);
  assert.equal(t.military.baseHitBy, null, 'a derrick is not the base');
});

test('defenders spread their fire, and none is sent at a target that it cannot hit', () => {
  makeBuilding('BARRACKS', 20, 20, SIDE);
  const tanks = put('TANK', 26, 20, SIDE, 12);
  const [medic] = put('MEDIC', 26, 20);
  const [plane] = put('HELICOPTER', 30, 20, 'player');
  const [strong] = put('HEAVY_TANK', 32, 20, 'player');
  const [weak] = put('INFANTRY', 32, 20, 'player');
  strong.hp = 40;
  defendBase(tick());
  const aims = new Set(tanks.map(({ targetId }) => targetId));
  assert.deepEqual(aims, new Set([strong.id, weak.id, null]));
  assert.equal(aims.has(plane.id), false);
  assert.equal(medic.targetId, null);
});

test('defenders cross the whole base to attack a gunship, but not a drone that would be gone by then', () => {
  for (const tx of [20, 60]) makeBuilding('BARRACKS', tx, 20, SIDE);
  const [defender] = put('ANTIAIR', 22, 20);
  const aimAt = (type: UnitType, tx: number) => {
    const [intruder] = put(type, tx, 24, 'player');
    defendBase(tick());
    const isAimedAt = defender.targetId === intruder.id;
    intruder.dead = true;
    give(defender, { state: 'idle', targetId: null });
    return isAimedAt;
  };
  assert.deepEqual([aimAt('SHADOW_DRONE', 60), aimAt('SHADOW_DRONE', 28), aimAt('GUNSHIP', 60)], [false, true, true]);
});

test('a badly damaged unit falls back, and if three do so at once, the wave counts as lost', () => {
  makeBuilding('BARRACKS', 20, 20, SIDE);
  const hurt = put('TANK', 60, 60, SIDE, 3);
  const [atHome] = put('TANK', 22, 22);
  for (const unit of [...hurt, atHome]) Object.assign(unit, { state: 'attacking', hp: unit.maxHp * 0.2 });
  tick();
  tacticalRetreat(t);
  assert.deepEqual(
    [...hurt, atHome].map(({ notes }) => notes?.aiRetreating),
    [true, true, true, false],
  );
  assert.equal(t.military.lastWaveLossTime, 100);

  hurt[0].hp = hurt[0].maxHp * 0.61;
  tacticalRetreat(t);
  assert.deepEqual([hurt[0].notes!.aiRetreating, hurt[1].notes!.aiRetreating], [false, true]);
  setTime(t, clock.gameTime + 31);
  tacticalRetreat(t);
  assert.equal(hurt[1].notes!.aiRetreating, false);
});

test('a group that is losing far from home is called back as a whole', () => {
  const group = put('TANK', 90, 90, SIDE, 4);
  for (const unit of group) unit.state = 'attacking';
  for (const unit of group.slice(0, 2)) unit.hp = 1;
  retreatBrokenGroups(tick());
  assert.equal(t.military.lastWaveResult, null, 'half of them hurt');
  group[2].hp = 1;
  retreatBrokenGroups(tick());
  assert.deepEqual(t.military.lastWaveResult, { time: 100, lossRatio: 0.75 });
  assert.ok(group.every(({ notes }) => notes?.aiRetreating));
});

test('an idle unit far from home prefers a building to a tank', () => {
  const [unit] = put('TANK', 90, 90);
  put('TANK', 86, 90, 'player');
  const building = makeBuilding('RADAR', 93, 89, 'player');
  reengageIdle(tick());
  assert.deepEqual([unit.targetId, unit.order.orderedTargetId], [building.id, null]);
});
