import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryOut } from '../../src/match/order';
import { makeBuilding, makeUnit, type Unit } from '../../src/match/world/entity';
import type { SeatKey } from '../../src/match/world/match-setup';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import type { UnitType } from '../../src/match/world/units';
import { openField, play } from '../combat/field';

const meadow = () => openField(() => T_GRASS);

/** A column of units, a tile apart. */
const column = (count: number, type: UnitType, tx: number, ty: number, side: SeatKey): Unit[] =>
  Array.from({ length: count }, (_, i) => makeUnit(type, tx * TILE, (ty + i) * TILE, side));

const ids = (units: readonly Unit[]) => units.map(({ id }) => id);

function move(units: readonly Unit[], tx: number, ty: number): void {
  carryOut({ action: 'MOVE', unitIds: ids(units), wx: tx * TILE, wy: ty * TILE }, 'player');
}

function addLeg(units: readonly Unit[], tx: number, ty: number): void {
  carryOut({ action: 'WAYPOINT', wpType: 'move', unitIds: ids(units), wx: tx * TILE, wy: ty * TILE }, 'player');
}

function finishedBunker(tx: number, ty: number) {
  const bunker = makeBuilding('BUNKER', tx, ty, 'player');
  bunker.constructing = false;
  return bunker;
}

for (const [way, corners] of [
  ['directly', [6]],
  // The first waypoint is so near that the Scouts crowd there.
  ['through a waypoint', [34, 6]],
] as const) {
  test(`six Scouts retreat ${way} from twelve Tanks, and most of them survive`, () => {
    meadow();
    const tanks = column(12, 'TANK', 40, 20, 'enemy');
    const scouts = column(6, 'SCOUT', 36, 23, 'player');
    carryOut({ action: 'ATTACK', unitIds: ids(scouts), targetId: tanks[5].id }, 'player');
    play(0.5);
    const [first, ...others] = corners;
    move(scouts, first, 26);
    for (const tx of others) addLeg(scouts, tx, 26);
    play(15);
    const away = scouts.filter(({ dead, x }) => !dead && x < 12 * TILE);
    assert.ok(away.length > 4, `${away.length} got away`);
  });
}

test('a moving tank that meets an enemy fights it, and then goes on to its destination', () => {
  meadow();
  const [tank] = column(1, 'TANK', 10, 30, 'player');
  const [scout] = column(1, 'SCOUT', 30, 32, 'enemy');
  move([tank], 50, 30);
  const met = new Set<string>();
  for (let second = 0; second < 60; second++) {
    play(1);
    met.add(tank.state);
  }
  assert.ok(met.has('attacking') && scout.dead);
  assert.ok(Math.abs(tank.x - 50 * TILE) < TILE, `${tank.x}`);
});

test('a moving tank that is sent on patrol fights the enemies that it meets', () => {
  meadow();
  const [tank] = column(1, 'TANK', 10, 20, 'player');
  const [radar] = column(1, 'MOBILE_RADAR', 26, 24, 'enemy');
  move([tank], 12, 30);
  play(1);
  carryOut({ action: 'PATROL_SET', unitIds: [tank.id], wx: 45 * TILE, wy: 20 * TILE }, 'player');
  play(40);
  assert.ok(radar.dead);
});

test('four soldiers who are ordered into a bunker during a fight are inside within 15 s', () => {
  meadow();
  const bunker = finishedBunker(20, 20);
  const soldiers = column(4, 'INFANTRY', 28, 20, 'player');
  const foes = column(4, 'INFANTRY', 33, 20, 'enemy');
  for (const unit of [...soldiers, ...foes]) unit.hp = unit.maxHp = 300;
  play(1);
  carryOut({ action: 'GARRISON', unitIds: ids(soldiers), buildingId: bunker.id }, 'player');
  play(15);
  assert.equal(bunker.garrisoned?.length, 4);
});

test('moving soldiers stop for the transport that is sent to load them, and it flies past an enemy without fighting', () => {
  meadow();
  const soldiers = column(4, 'INFANTRY', 40, 20, 'player');
  const [transport] = column(1, 'THUNDERHAWK', 8, 20, 'player');
  const [foe] = column(1, 'TANK', 22, 24, 'enemy');
  foe.hp = foe.maxHp = 1e5;
  move(soldiers, 40, 60);
  play(1);
  carryOut({ action: 'THAWK_LOAD', hawkId: transport.id, unitIds: ids(soldiers), loadType: 'infantry' }, 'player');
  play(20);
  assert.equal(transport.cargo?.length, 4);
  // The soldiers get out elsewhere and don't walk back to where they waited.
  move([transport], 40, 50);
  play(15);
  carryOut({ action: 'THAWK_UNLOAD', hawkId: transport.id }, 'player');
  play(5);
  for (const { y } of soldiers) assert.ok(y > 45 * TILE, `${y / TILE}`);
});

test('STOP cancels a soldier’s order to enter a bunker, and a transport’s order to load a soldier', () => {
  meadow();
  const bunker = finishedBunker(20, 20);
  const [soldier, passenger] = column(2, 'INFANTRY', 30, 20, 'player');
  const [transport] = column(1, 'THUNDERHAWK', 50, 21, 'player');
  carryOut({ action: 'GARRISON', unitIds: [soldier.id], buildingId: bunker.id }, 'player');
  carryOut({ action: 'THAWK_LOAD', hawkId: transport.id, unitIds: [passenger.id], loadType: 'infantry' }, 'player');
  play(0.5);
  const unitIds = [soldier.id, transport.id];
  carryOut({ action: 'STOP', unitIds }, 'player');
  // Now the soldier goes to the bunker and the transport to its passenger, but neither soldier gets in.
  const beside = { wx: 23.2 * TILE, wy: 21 * TILE };
  carryOut({ action: 'WAYPOINT', wpType: 'move', unitIds: [soldier.id], ...beside }, 'player');
  const { x: wx, y: wy } = passenger;
  carryOut({ action: 'WAYPOINT', wpType: 'move', unitIds: [transport.id], wx, wy }, 'player');
  play(15);
  assert.deepEqual([soldier.state, passenger.state], ['idle', 'idle']);
});

const CORNERS = [
  [20, 10],
  [20, 20],
  [10, 20],
] as const;

for (const [type, action] of [
  ['SCUD', 'SCUD_DEPLOY'],
  ['MOBILE_RADAR', 'RADAR_DEPLOY'],
  ['SUBMARINE', 'SUB_DIVE'],
] as const) {
  test(`a moving ${type} stops to deploy or dive, and then follows the waypoints that it got meanwhile`, () => {
    openField(() => (type === 'SUBMARINE' ? T_WATER : T_GRASS));
    const [unit] = column(1, type, 10, 10, 'player');
    const unitIds = [unit.id];
    const queueLegs = () => {
      for (const [tx, ty] of CORNERS) addLeg([unit], tx, ty);
    };
    queueLegs();
    play(1);
    carryOut(
      action === 'SUB_DIVE' ? { action, unitIds, dive: unit.subSurfaced } : { action, unitIds, deploy: true },
      'player',
    );
    const { x, y } = unit;
    play(1);
    assert.ok(Math.hypot(unit.x - x, unit.y - y) < TILE);
    // The unit is still deploying or diving.
    queueLegs();
    for (const [tx, ty] of CORNERS) {
      const isThere = () => Math.hypot(unit.x - tx * TILE, unit.y - ty * TILE) < 1.6 * TILE;
      for (let second = 0; second < 30 && !isThere(); second++) play(1);
      assert.ok(isThere(), `it reaches ${tx}, ${ty}`);
    }
  });
}

test('twenty tanks get past a deployed launcher on a narrow strip of land, and hardly push it along', () => {
  openField((_, ty) => (ty >= 30 && ty < 34 ? T_GRASS : T_WATER));
  const [launcher] = column(1, 'SCUD', 30, 32, 'player');
  carryOut({ action: 'SCUD_DEPLOY', unitIds: [launcher.id], deploy: true }, 'player');
  play(2);
  const tanks = [4, 5.2, 6.4, 7.6, 8.8, 10, 11.2].flatMap((tx) => column(3, 'TANK', tx, 30.5, 'player')).slice(0, 20);
  move(tanks, 55, 32);
  play(45);
  assert.ok(launcher.deployed);
  assert.ok(launcher.x < 34 * TILE, `${launcher.x / TILE}`);
  for (const { x } of tanks) assert.ok(x > launcher.x, `${x / TILE}`);
});
