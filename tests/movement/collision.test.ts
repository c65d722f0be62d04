import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { correctPosition } from '../../src/match/movement/collision';
import { issueMove } from '../../src/match/orders/moves';
import { makeBuilding, makeUnit } from '../../src/match/world/entity';
import { type Fields, give } from '../../src/match/world/fields';
import { distBetween } from '../../src/match/world/geometry';
import { T_BRIDGE, T_WATER, TILE } from '../../src/match/world/match-setup';
import { ground, match } from '../../src/match/world/state';
import { isWalkable, tileOf } from '../../src/match/world/tiles';
import { UNIT_RADIUS } from '../../src/match/world/unit-radius';
import { UDEF, type UnitType } from '../../src/match/world/units';
import { DT, drive, dryLand, flood, lay, newStage, run } from './stage';

beforeEach(() => newStage());

test('units push each other apart, except those that fly over, dive under or pick up the other', () => {
  const dived = { subSurfaced: false, subDiveProgress: 0 };
  const cases: [UnitType, Fields, UnitType, Fields, boolean][] = [
    ['TANK', {}, 'INFANTRY', {}, true],
    ['TANK', {}, 'ACV', {}, true],
    ['TANK', {}, 'ACV', { loadTargets: [1] }, false],
    ['FIGHTER', {}, 'HELICOPTER', {}, false],
    ['HELICOPTER', {}, 'GUNSHIP', {}, true],
    ['DRONE_CARRIER', { id: 900 }, 'MINI_DRONE', { carrierId: 900 }, false],
    ['DRONE_CARRIER', { id: 900 }, 'MINI_DRONE', { carrierId: 901 }, true],
    ['DESTROYER', {}, 'SUBMARINE', {}, true],
    ['DESTROYER', {}, 'SUBMARINE', dived, false],
    ['SUBMARINE', dived, 'SUBMARINE', dived, true],
  ];
  for (const [type, fields, otherType, otherFields, touch] of cases) {
    newStage();
    if (UDEF[type].moveType === 'sea') flood();
    const a = give(makeUnit(type, 1000, 1000, 'player'), fields);
    const b = give(makeUnit(otherType, 1005, 1000, 'enemy'), otherFields);
    run(DT);
    const flownOn = UDEF[type].fixedWing ? UDEF[type].speed * DT : 0;
    assert.equal(distBetween(a, b) > 5 + flownOn, touch, `${type} and ${otherType} ${JSON.stringify(otherFields)}`);
  }
});

test('units that appear on one point spread until none touch, the same way every time', () => {
  const places = [0, 1].map(() => {
    newStage();
    const units = Array.from({ length: 30 }, () => makeUnit('TANK', 1000, 1000, 'player'));
    run(10);
    for (const a of units) for (const b of units) assert.ok(a === b || distBetween(a, b) > 39);
    return units.map(({ x, y }) => [x, y]);
  });
  assert.deepEqual(places[0], places[1]);
});

test('soldiers that appear on one spot of a narrow strip of land spread along the strip', () => {
  flood();
  dryLand(30, 30);
  const squads = [10, 20, 30, 40, 50, 60].map((ty) => {
    return [1, 2, 3].map(() => makeUnit('INFANTRY', 30.5 * TILE, ty * TILE, 'player'));
  });
  run(10);
  for (const [a, b, c] of squads) assert.ok(Math.min(distBetween(a, b), distBetween(b, c), distBetween(a, c)) > 10);
});

test('a tank gets out when a block of buildings is built over it', () => {
  for (let tx = 48; tx < 56; tx += 2) for (let ty = 48; ty < 56; ty += 2) makeBuilding('POWER_PLANT', tx, ty, 'player');
  const tank = makeUnit('TANK', 51.3 * TILE, 51.2 * TILE, 'player');
  run(1);
  assert.ok(isWalkable(tileOf(tank.x), tileOf(tank.y), 'land'));
});

test('ships are never pushed ashore or under a platform, but a ship that is under a platform can leave', () => {
  flood();
  dryLand(50, 60);
  const shore = makeUnit('DESTROYER', 50 * TILE - 2, 1000, 'player');
  makeUnit('DESTROYER', 50 * TILE - 20, 1000, 'player');
  const platform = makeBuilding('OIL_PLATFORM', 30, 30, 'player');
  const beside = makeUnit('PT_BOAT', 30 * TILE - 2, platform.y, 'player');
  makeUnit('PT_BOAT', 30 * TILE - 14, platform.y, 'player');
  run(2);
  assert.ok(shore.x < 50 * TILE && beside.x < 30 * TILE, `${shore.x} ${beside.x}`);

  const built = makeUnit('PT_BOAT', platform.x, platform.y, 'player');
  drive(built, platform.x, platform.y + 200);
  run(15, () => built.state === 'idle');
  assert.ok(built.y > platform.y + 150);
});

test('a tank pushed out of a building and into the water ends on the shore between them', () => {
  flood();
  dryLand(0, 39);
  const building = makeBuilding('BARRACKS', 36, 40, 'player');
  const edge = building.x + building.w / 2;
  ground.tileMap = ground.tileMap!.map((kind, i) => (i % ground.MAP_W === Math.floor(edge / TILE) ? 0 : kind));
  const tank = makeUnit('TANK', edge + 4, building.y, 'player');
  makeUnit('TANK', edge + 8, building.y + 2, 'player');
  run(DT);
  assert.ok(tank.x >= edge + 9.9 && tank.x < (Math.floor(edge / TILE) + 1) * TILE, `${tank.x - edge}`);
});

test('other jets push a jet aside by no more than a share of its own step', () => {
  const jet = makeUnit('FIGHTER', 1000, 1000, 'player');
  for (const [dx, dy] of [
    [-3, 4],
    [-6, 2],
    [4, 6],
  ]) {
    makeUnit('FIGHTER', 1000 + dx, 1000 + dy, 'player');
  }
  run(DT);
  Object.assign(jet, { x: 1000, y: 1000, facingAngle: 0, state: 'moving', vx: 2, vy: 0 });
  correctPosition(jet, UDEF.FIGHTER, 1, { x: 998, y: 1000 });
  assert.ok(Math.abs(jet.x - 1000) <= 0.3001 && Math.abs(Math.abs(jet.y - 1000) - 0.6) < 1e-6, `${jet.x} ${jet.y}`);
});

test('tanks get past launchers that are deployed side by side on a bridge', () => {
  lay(T_WATER, 45, 51);
  const { MAP_W } = ground;
  ground.tileMap = ground.tileMap!.map((kind, i) => (Math.abs(Math.floor(i / MAP_W) - 42) < 2 ? T_BRIDGE : kind));
  for (const ty of [41.5, 42.5, 43.5]) makeUnit('SCUD', 48.5 * TILE, ty * TILE, 'player').deployed = true;
  const tanks = [40, 38, 36, 34].map((tx) => makeUnit('TANK', tx * TILE, 42.5 * TILE, 'player'));
  for (const tank of tanks) issueMove(tank, 62 * TILE, 42.5 * TILE);
  run(90, () => tanks.every((tank) => tank.state === 'idle'));
  assert.equal(tanks.filter(({ x }) => x > 56 * TILE).length, 4);
});

test('hovering aircraft that meet on the edge of the map pass each other', () => {
  const edge = ground.WORLD_W - 8;
  for (const [type, otherType, isHovering] of [
    ['HELICOPTER', 'HELICOPTER', false],
    ['DRONE_CARRIER', 'GUNSHIP', false],
    ['HELICOPTER', 'DRONE_CARRIER', true],
  ] as const) {
    newStage();
    const north = makeUnit(type, edge, 2000, 'player');
    const south = makeUnit(otherType, edge, 1500, 'player');
    issueMove(north, edge, 1000);
    if (!isHovering) issueMove(south, edge, 2000);
    run(40, () => north.state === 'idle' && south.state === 'idle');
    assert.deepEqual([north.state, south.state], ['idle', 'idle'], `${type} and ${otherType}`);
  }
});

test('in peace time no unit is pushed over a border', () => {
  match.peaceTime = 5;
  const border = 40 * TILE;
  ground.peaceCells = Array.from({ length: 160 * 160 }, (_, i) => (i % 160 < 40 ? 'player' : 'enemy'));
  const front = makeUnit('TANK', border - 1, 1000, 'player');
  for (let i = 1; i < 6; i++) makeUnit('TANK', border - 1 - 8 * i, 1000, 'player');
  run(2);
  assert.ok(front.x < border);
});

test('a hundred mixed units cross a river by two bridges; all arrive, and none stands on another', () => {
  lay(T_WATER, 60, 66);
  const isBridge = (tx: number, ty: number) => tx >= 60 && tx <= 66 && (Math.abs(ty - 31) < 2 || Math.abs(ty - 51) < 2);
  const { MAP_W } = ground;
  ground.tileMap = ground.tileMap!.map((kind, i) => (isBridge(i % MAP_W, Math.floor(i / MAP_W)) ? T_BRIDGE : kind));
  const types: UnitType[] = ['TANK', 'INFANTRY', 'SCOUT', 'HEAVY_TANK', 'RANGER', 'APC', 'ARTILLERY', 'MORTAR'];
  const units = Array.from({ length: 100 }, (_, i) =>
    makeUnit(types[i % 8], 1200 + (i % 10) * 45, 1100 + Math.floor(i / 10) * 45, 'player'),
  );
  for (const unit of units) issueMove(unit, unit.x + 1500, unit.y);
  run(240, () => units.every((unit) => unit.state === 'idle'));
  // The units that came last still push others aside.
  run(2);
  for (const unit of units) {
    assert.ok(unit.x > 67 * TILE && unit.state === 'idle', `${unit.type} ${unit.x} ${unit.y}`);
    for (const other of units)
      assert.ok(other === unit || distBetween(unit, other) > UNIT_RADIUS[unit.type] + UNIT_RADIUS[other.type] - 1);
  }
});

test('of two units that block each other before a gap, one no longer gives way', () => {
  const [first, second] = [990, 1010].map((y) => makeUnit('TANK', 1000, y, 'player'));
  for (const tank of [first, second]) Object.assign(tank, { state: 'moving', stuckTries: 1 });
  run(DT);
  assert.equal(first.y, 990);
  assert.ok(second.y > 1010);
});

test('a landing craft gets past a soldier that stands in its way on the shore', () => {
  lay(T_WATER, 42, 80);
  // A lane of one tile that ends at the water.
  for (const ty of [29, 31]) for (let tx = 32; tx < 42; tx++) makeBuilding('WALL', tx, ty, 'player');
  const soldier = makeUnit('INFANTRY', 41.5 * TILE, 30.5 * TILE, 'player');
  const craft = makeUnit('ACV', 34.5 * TILE, 30.5 * TILE, 'player');
  issueMove(craft, 60.5 * TILE, 30.5 * TILE);
  run(60, () => craft.state === 'idle');
  assert.ok(craft.x > 58 * TILE, `${craft.x / TILE}`);
  assert.ok(soldier.x < 42 * TILE);
});
