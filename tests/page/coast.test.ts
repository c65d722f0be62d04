import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { T_GRASS, T_WATER, TILE } from '../../src/match/world/match-setup';
import { ground } from '../../src/match/world/state';
import { type GroundFields, measureGround, SUB } from '../../src/page/drawing/terrain/fields';
import { traceFoam } from '../../src/page/drawing/terrain/foam';

const SIZE = 20;

beforeEach(() => Object.assign(ground, { MAP_W: SIZE, MAP_H: SIZE, WORLD_W: SIZE * TILE, WORLD_H: SIZE * TILE }));

/** Grass where `isLand` says so, water elsewhere. */
function layLand(isLand: (tx: number, ty: number) => boolean): void {
  ground.tileMap = Uint8Array.from({ length: SIZE * SIZE }, (_, i) =>
    isLand(i % SIZE, Math.floor(i / SIZE)) ? T_GRASS : T_WATER,
  );
}

function measure(): GroundFields {
  const work = measureGround();
  let step = work.next();
  while (!step.done) step = work.next();
  return step.value;
}

test('the sea deepens evenly around an islet, and the foam is a closed ring on water tiles', () => {
  layLand((tx, ty) => tx === 10 && ty === 10);
  const { waterDist, shoreDist } = measure();
  const depths = [waterDist[10 * SIZE + 11], waterDist[11 * SIZE + 11], waterDist[11 * SIZE + 12], waterDist[0]];
  assert.deepEqual(
    depths.map((depth) => depth?.toFixed(3)),
    ['1.000', '1.414', '2.414', '8.000'],
  );

  const foam = traceFoam(shoreDist);
  const ends = new Map<string, number>();
  for (const [tile, segments] of foam) {
    assert.equal(ground.tileMap![tile], T_WATER);
    for (let i = 0; i < segments.length; i += 2) {
      const end = `${segments[i].toFixed(2)} ${segments[i + 1].toFixed(2)}`;
      ends.set(end, (ends.get(end) ?? 0) + 1);
    }
  }
  assert.ok(ends.size > 8);
  assert.ok([...ends.values()].every((count) => count === 2));
});

test('a straight coast lies exactly on the edge of its tiles, and its foam just off it', () => {
  layLand((tx) => tx < 10);
  const { shoreDist } = measure();
  const row = (SIZE / 2) * SUB * SIZE * SUB;
  assert.ok(Math.abs(shoreDist[row + 10 * SUB - 1] - 0.25) < 1e-4);
  assert.ok(Math.abs(shoreDist[row + 10 * SUB] + 0.25) < 1e-4);
  const foam = traceFoam(shoreDist);
  assert.deepEqual(
    [...foam.keys()],
    Array.from({ length: SIZE }, (_, ty) => ty * SIZE + 10),
  );
  for (const segments of foam.values()) {
    for (let i = 0; i < segments.length; i += 2) assert.ok(Math.abs(segments[i] - 10 * TILE - 2.88) < 0.01);
  }
});

test('a map without water or without land has no coast', () => {
  for (const hasLand of [true, false]) {
    layLand(() => hasLand);
    const { shoreDist, waterDist } = measure();
    assert.equal(traceFoam(shoreDist).size, 0);
    assert.equal(waterDist[0], hasLand ? 0 : 8);
  }
});
