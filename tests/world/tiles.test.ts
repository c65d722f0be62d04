/*
 * Checks which tiles each way of moving may enter, where a unit lands when its spot is blocked,
 * and in which order oil is found. The tests write tile kinds straight into the shared tile map,
 * so each one starts from an empty world.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { makeBuilding } from '../../src/match/world/entity';
import { T_BRIDGE, T_OIL, T_WATER } from '../../src/match/world/match-setup';
import { findNearestOil, rebuildOilCache } from '../../src/match/world/oil-spots';
import { ground } from '../../src/match/world/state';
import { isWalkable, walkableDropNear } from '../../src/match/world/tiles';
import { emptyWorld } from './fixture';

beforeEach(() => emptyWorld());

test('every unit enters only tiles that suit it', () => {
  const tiles = ground.tileMap as Uint8Array;
  [T_WATER, T_OIL, T_BRIDGE].forEach((kind, tx) => {
    tiles[tx] = kind;
  });
  makeBuilding('WALL', 4, 0, 'player');
  const walks = (moveType: 'land' | 'sea' | 'amphibious' | 'air') =>
    [0, 1, 2, 3, 4, -1].map((tx) => (isWalkable(tx, 0, moveType) ? 'x' : '.')).join('');
  // Water, oil, bridge, grass, a wall, and a place off the map.
  assert.deepEqual(
    [walks('land'), walks('sea'), walks('amphibious'), walks('air')],
    ['.xxx..', 'x.x...', 'xxxx..', 'xxxxxx'],
  );
});

test('a unit is put down at the given point, or else on the nearest ring with a free tile, left column first', () => {
  const tiles = ground.tileMap as Uint8Array;
  // The point lies in tile (10, 10), as tiles are 32 px wide. While that tile is free, the point
  // comes back unchanged, not moved to the tile's centre.
  assert.deepEqual(walkableDropNear(333, 335, 'land', 3), { x: 333, y: 335 });
  tiles.fill(T_WATER);
  assert.equal(walkableDropNear(333, 335, 'land', 3), null);
  for (const [tx, ty] of [
    [12, 8],
    [8, 12],
    [8, 11],
  ])
    tiles[ty * 160 + tx] = T_OIL;
  // All three oil tiles are on the ring two tiles from (10, 10). Column 8 comes before column 12
  // and row 11 before row 12, so (8, 11) wins.
  assert.deepEqual(walkableDropNear(333, 335, 'land', 3), { x: 8.5 * 32, y: 11.5 * 32 });
  rebuildOilCache();
  // The 2 limits the number of results, not the distance: a spot at distance 3 is listed, while
  // (12, 8), the farthest, is dropped.
  assert.deepEqual(findNearestOil(8, 9, 2), [
    { tx: 8, ty: 11, dist: 2 },
    { tx: 8, ty: 12, dist: 3 },
  ]);
});
