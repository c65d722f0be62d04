import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  DIR_X,
  DIR_Y,
  type Field,
  findExits,
  NO_STEP,
  outcome,
  searchGrid,
  stepTo,
} from '../../src/match/movement/path/grid-search';
import { findWay } from '../../src/match/movement/path/long-ways';
import { openWay } from '../../src/match/movement/path/open-ground';
import { cancelQueuedPath, pathContinue, processPathQueue, queuePath } from '../../src/match/movement/path/queue';
import { astar, astarSearch } from '../../src/match/movement/path/search';
import { lineOfSight, segClearOfBuildings, smoothPath } from '../../src/match/movement/path/smoothing';
import { firingTileNear, landBodyAt, seaBodyAt } from '../../src/match/movement/path/terrain-bodies';
import { makeUnit, type Unit } from '../../src/match/world/entity';
import { give } from '../../src/match/world/fields';
import { T_BRIDGE, T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { forgetLastMatch } from '../../src/match/world/per-match';
import { roll } from '../../src/match/world/random';
import type { Point } from '../../src/match/world/records/geometry';
import type { Path } from '../../src/match/world/records/orders';
import { clock, ground, match } from '../../src/match/world/state';

const SIZE = 100;

/** Lays a map: `~` water, `=` a bridge, `#` a building, anything else grass; what isn't drawn is grass too. */
function layMap(rows: string[] = []): void {
  ground.MAP_W = ground.MAP_H = SIZE;
  ground.WORLD_W = ground.WORLD_H = SIZE * TILE;
  const tileMap = new Uint8Array(SIZE * SIZE).fill(T_GRASS);
  const built = new Uint8Array(SIZE * SIZE);
  rows.forEach((row, ty) => {
    [...row].forEach((sign, tx) => {
      if (sign === '~') tileMap[ty * SIZE + tx] = T_WATER;
      if (sign === '=') tileMap[ty * SIZE + tx] = T_BRIDGE;
      if (sign === '#') built[ty * SIZE + tx] = 1;
    });
  });
  ground.tileMap = tileMap;
  ground.buildingGrid = built;
}

const centre = (tile: number) => (tile + 0.5) * TILE;
const at = (tx: number, ty: number): Point => ({ x: centre(tx), y: centre(ty) });
const tilesOf = (path: Point[]) => path.map(({ x, y }) => `${Math.floor(x / TILE)},${Math.floor(y / TILE)}`).join(' ');
const unitAt = (tx: number, ty: number, type: Unit['type'] = 'TANK') =>
  makeUnit(type, centre(tx), centre(ty), 'player');

beforeEach(() => {
  forgetLastMatch();
  layMap();
});

test('all machines find the same one of several equally short paths, in the same number of steps', () => {
  const ways: [number, number, number, string, number][] = [
    [12, 11, 1, '11,11 12,11', 4],
    [14, 11, 1, '11,10 12,10 13,10 14,11', 9],
    [13, 11, 1, '11,11 12,11 13,11', 7],
    [20, 14, 1, '11,11 12,11 13,11 14,11 15,11 16,12 17,13 18,14 19,14 20,14', 37],
    [20, 14, 3, '11,11 12,12 13,13 14,14 15,14 16,14 17,14 18,14 19,14 20,14', 11],
  ];
  for (const [gx, gy, weight, tiles, steps] of ways) {
    const path = astarSearch(10, 10, gx, gy, 'land', 'player', weight);
    assert.deepEqual([tilesOf(path), path.iters], [tiles, steps]);
  }
});

test('the direct path over open ground is the one that a search finds', () => {
  const dice = { state: 1 };
  const draw = (below: number) => Math.floor(roll(dice) * below);
  const built = ground.buildingGrid!;
  for (let i = 0; i < 120; i++) built[draw(SIZE * SIZE)] = 1;
  const terrain = ground.tileMap!;
  const kinds = 1 << T_GRASS;
  const exits = findExits(terrain, SIZE, SIZE, kinds);
  const field: Field = { width: SIZE, height: SIZE, terrain, kinds, exits, built, barred: null };
  let known = 0;
  for (let trip = 0; trip < 400; trip++) {
    const [sx, sy, gx, gy] = [draw(SIZE), draw(SIZE), draw(SIZE), draw(SIZE)];
    const way = openWay(field, sx, sy, gx - sx, gy - sy);
    if (!way) continue;
    known++;
    searchGrid(field, sx, sy, gx, gy, 1);
    const found: string[] = [];
    for (let tile = outcome.goal, dir = stepTo(tile); dir !== NO_STEP; dir = stepTo(tile)) {
      found.unshift(`${tile % SIZE},${Math.floor(tile / SIZE)}`);
      tile -= DIR_Y[dir] * SIZE + DIR_X[dir];
    }
    assert.deepEqual([tilesOf(way), way.iters], [found.join(' '), outcome.iterations]);
  }
  assert.ok(known > 20, `only ${known} direct paths were compared`);
});

test('no step cuts the corner of a building, not even a step out of a building', () => {
  layMap(['....', '..#.', '....']);
  assert.equal(tilesOf(astar(1, 1, 2, 2, 'land', 'player')), '1,2 2,2');
  assert.equal(tilesOf(astar(2, 1, 3, 2, 'land', 'player')), '3,2');
  layMap(['....', '.##.', '....']);
  assert.equal(tilesOf(astar(1, 1, 2, 2, 'land', 'player')), '1,2 2,2');
});

test('a unit sent into the sea stops at the shore, and a unit sent to another island stays where it is', () => {
  layMap(Array.from({ length: SIZE }, () => '~~........~~~~~~....'.padEnd(SIZE, '~')));
  assert.equal(tilesOf(astar(5, 5, 14, 5, 'land', 'player')), '6,5 7,5 8,5 9,5');
  const across = astar(5, 5, 17, 5, 'land', 'player');
  assert.deepEqual([across.length, across.iters, across.capped], [0, 0, undefined]);
  assert.notEqual(astar(5, 5, 17, 5, 'amphibious', 'player').length, 0);
  layMap();
  assert.equal(tilesOf(astar(97, 50, SIZE + 9, 50, 'land', 'player')), '98,50 99,50', 'beyond the edge of the map');
});

test('a unit sent into a yard closed in by buildings stops as near to the yard as it can get', () => {
  layMap([
    '~~~~~~~~~~~~',
    '~..........~',
    '~.....###..~',
    '~.....#.#..~',
    '~.....###..~',
    '~..........~',
    '~~~~~~~~~~~~',
  ]);
  assert.equal(tilesOf(astar(1, 3, 7, 3, 'land', 'player')), '2,3 3,3 4,3 5,3');
});

test('in peace time no path leads into the zone of another side', () => {
  ground.peaceCells = Array.from({ length: SIZE * SIZE }, (_, tile) => (tile % SIZE < 20 ? 'player' : 'enemy'));
  match.peaceTime = 5;
  clock.gameTime = 0;
  try {
    assert.equal(tilesOf(astar(15, 10, 23, 10, 'land', 'player')), '16,10 17,10 18,10 19,10');
    assert.equal(astar(15, 10, 40, 10, 'air', 'player').length, 0);
  } finally {
    match.peaceTime = 0;
    ground.peaceCells = null;
  }
});

test('a search that runs out of steps leads to the most promising place so far', () => {
  const wall = Array.from({ length: SIZE }, (_, ty) => (ty === 50 ? '#'.repeat(SIZE) : ''));
  layMap(wall);
  const path = astar(50, 60, 50, 10, 'land', 'player');
  assert.ok(path.partial && path.capped && path.length > 0);
  assert.equal(path.iters, 6000);
});

test('when a search runs out of steps, the whole map is searched once for all units that go there', () => {
  // Walls cross the map. Their gaps are at the left and at the right end in turn.
  layMap(Array.from({ length: SIZE }, (_, ty) => (ty % 6 ? '' : `${ty % 12 ? '.' : '#'}${'#'.repeat(SIZE - 2)}`)));
  const [sx, sy, gx, gy] = [50, 93, 50, 3];
  assert.ok(astar(sx, sy, gx, gy, 'land', 'player').partial);
  const way = findWay(sx, sy, gx, gy, 'land', 'player');
  assert.equal(way.partial, undefined);
  assert.deepEqual(way.at(-1), at(gx, gy));
  let [x, y] = [sx, sy];
  for (const point of way) {
    const [nx, ny] = [Math.floor(point.x / TILE), Math.floor(point.y / TILE)];
    assert.ok(Math.max(Math.abs(nx - x), Math.abs(ny - y)) === 1 && !ground.buildingGrid![ny * SIZE + nx]);
    [x, y] = [nx, ny];
  }

  // The next units go to a building beside the first unit's goal.
  const comrades = findWay(sx + 2, sy, gx + 2, 0, 'land', 'player');
  assert.ok(comrades.partial && comrades.iters! < SIZE * 20 && comrades.length > way.length - 50);
  const shortOfItsEnd = comrades.at(-2)!;
  const rest = findWay(
    Math.floor(shortOfItsEnd.x / TILE),
    Math.floor(shortOfItsEnd.y / TILE),
    gx + 2,
    0,
    'land',
    'player',
  );
  assert.ok(rest.length > 20, 'tanks stop a little before the end of a stretch, and go on from there');
  assert.equal(findWay(gx - 3, 9, gx + 3, 9, 'land', 'player').length, 6, 'a way along one wall stays beside it');
  ground.buildingGrid!.fill(1, 8 * SIZE, 9 * SIZE);
  clock.gameTime += 60;
  const toTheWall = findWay(sx, sy, gx, gy, 'land', 'player');
  assert.deepEqual(toTheWall.at(-1), at(gx, 9), 'the way ends at a wall without a gap');
  assert.equal(findWay(gx, 9, gx, gy, 'land', 'player').length, 0, 'a unit that is already at the wall stays');
});

test('a bridge joins both shores and the water on both sides; lakes that touch only at a corner are separate', () => {
  layMap(['..~..', '..=..', '..~..', '~....', '.~...', ...Array(SIZE).fill('')]);
  assert.equal(seaBodyAt(2, 0), seaBodyAt(2, 2));
  assert.equal(landBodyAt(2, 1), landBodyAt(0, 0));
  assert.notEqual(seaBodyAt(0, 3), seaBodyAt(1, 4));
  assert.deepEqual([seaBodyAt(0, 0), landBodyAt(2, 0), landBodyAt(-1, 0)], [0, 0, 0]);
  layMap();
  assert.equal(seaBodyAt(2, 0), 0, 'a new map has its own bodies');
});

test('a ship fires at a target on land from its own sea, one tile nearer than its range', () => {
  // The sea, ten tiles of land with the target at the far end, and a lake right beside the target.
  layMap(Array.from({ length: SIZE }, () => `${'~'.repeat(30)}..........~~~`));
  const ship = unitAt(5, 40, 'DESTROYER');
  const target = at(38, 40);
  assert.deepEqual(firingTileNear(ship, target.x, target.y, 12 * TILE, 'sea'), { tx: 27, ty: 40 });
  assert.deepEqual(firingTileNear(ship, target.x, target.y, 9.6 * TILE, 'sea'), { tx: 29, ty: 40 });
  assert.equal(firingTileNear(ship, target.x, target.y, 9 * TILE, 'sea'), null);
});

test('a path is smoothed, but keeps its distance from buildings', () => {
  const straight = astar(10, 10, 30, 10, 'land', 'player');
  assert.equal(tilesOf(smoothPath(straight, 'land', 'player')), '11,10 30,10');

  ground.buildingGrid![12 * SIZE + 12] = 1;
  const [left, right] = [at(12, 12).x - TILE / 2, at(12, 12).x + TILE / 2];
  for (const [gap, isClear] of [
    [9, false],
    [11, true],
  ] as const) {
    const above = { x: left - 100, y: 12 * TILE - gap };
    assert.equal(segClearOfBuildings(above, { x: right + 100, y: above.y }, 10), isClear);
  }
  const round = astar(11, 14, 14, 11, 'land', 'player');
  const tight = smoothPath(round, 'land', 'player');
  for (let i = 1; i < tight.length; i++) assert.ok(segClearOfBuildings(tight[i - 1], tight[i], 10));

  ground.buildingGrid![11 * SIZE + 11] = 0;
  ground.buildingGrid![13 * SIZE + 11] = 1;
  assert.equal(lineOfSight(at(11, 12), at(12, 13), 'land', 'player'), false, 'between two corners that touch');
});

test('a unit that gets a new goal keeps its place in the path queue', () => {
  const answers: string[] = [];
  const note = (name: string) => (_: Unit, path: Path) => answers.push(`${name} ${tilesOf(path.slice(-1))}`);
  const [first, second, third, cancelled] = [10, 12, 14, 16].map((tx) => unitAt(tx, 10));
  queuePath(first, 20, 20, 'land', 2, note('old'));
  queuePath(second, 21, 20, 'land', 2, note('second'));
  queuePath(cancelled, 21, 20, 'land', 2, note('cancelled'));
  queuePath(first, 22, 20, 'land', 2, note('new'));
  queuePath(third, 23, 20, 'land', 0, note('urgent'));
  cancelQueuedPath(cancelled);
  processPathQueue();
  assert.deepEqual(answers, ['urgent 23,20', 'new 22,20', 'second 21,20']);
  assert.equal(first.pathPending, false);
});

test('a frame starts no path search that might exceed the steps it has left', () => {
  layMap(Array.from({ length: SIZE }, (_, ty) => (ty === 50 ? '#'.repeat(SIZE) : '')));
  let served = 0;
  const count = () => served++;
  // A far goal gets one greedy search, which ends at the limit of 3000 steps.
  for (let i = 0; i < 6; i++) queuePath(unitAt(10 + i, 90), 50, 10, 'land', 1, count);
  processPathQueue();
  assert.equal(served, 4);
  processPathQueue();
  assert.equal(served, 6);
  // A near goal gets a second search. After that, the frame starts no search for the other unit.
  for (let i = 0; i < 2; i++) queuePath(unitAt(50 + i, 70), 50, 30, 'land', 1, count);
  processPathQueue();
  assert.equal(served, 7);
});

test('a partial path is continued until the goal is near or the limit of searches is reached', () => {
  const tank = unitAt(10, 10);
  give(tank, { state: 'moving', pathGoalX: 20, pathGoalY: 10 });
  assert.equal(pathContinue(tank), true);
  processPathQueue();
  assert.equal(tilesOf(tank.path.slice(-1)), '20,10');

  tank.partialHops = 12;
  assert.equal(pathContinue(tank), false);
  Object.assign(tank, { partialHops: 0, x: centre(19) });
  assert.equal(pathContinue(tank), false);
});

test('only a Spider Artillery walks over buildings', () => {
  layMap(Array.from({ length: SIZE }, () => `${'.'.repeat(20)}#`));
  const spider = unitAt(10, 10, 'SPIDER_ARTILLERY');
  const tank = unitAt(10, 11);
  const lengths: number[] = [];
  for (const unit of [spider, tank]) queuePath(unit, 30, 10, 'land', 1, (_, path) => lengths.push(path.length), true);
  processPathQueue();
  assert.equal(lengths[0], 20);
  assert.ok(lengths[1] !== 20);
});
