import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { bastionMuzzles } from '../../src/match/combat/rifles';
import { makeUnit } from '../../src/match/world/entity';
import { T_BRIDGE } from '../../src/match/world/match-setup';
import { clock, field, ground } from '../../src/match/world/state';
import { bastionFootfall } from '../../src/page/drawing/rigs/bastion/footprints';
import { bwAt } from '../../src/page/drawing/rigs/bastion/frames';
import { BW, bwPose, stanceOf } from '../../src/page/drawing/rigs/bastion/pose';
import { LOD_ANIM_PERIOD } from '../../src/page/drawing/stride';
import { emptyWorld } from '../world/fixture';

beforeEach(() => emptyWorld());

test('the walker is drawn with its barrels where its shots start', () => {
  const walker = makeUnit('BASTION', 1000, 1000, 'player');
  Object.assign(walker, { facingAngle: 0, state: 'attacking' });
  const joints = bwPose(stanceOf(walker, 0, false).pose);
  const drawn = (['gunL', 'gunR'] as const).map((gun) => {
    const [right, ahead, up] = bwAt(joints[gun], BW.muzzle).map((length) => length * BW.scale);
    return { x: 1000 + ahead, y: 1000 + 0.65 * right - up };
  });
  bastionMuzzles(walker).forEach((muzzle, i) => {
    assert.ok(Math.hypot(muzzle.x - drawn[i].x, muzzle.y - drawn[i].y) < 0.6, JSON.stringify([muzzle, drawn[i]]));
  });
});

test('a walking Bastion leaves left and right footprints in turn, but none when it sets off or on a bridge', () => {
  const walker = makeUnit('BASTION', 1000, 1000, 'player');
  walker.facingAngle = 0;
  const walk = (steps: number) => {
    for (let i = 0; i < steps * 20; i++) {
      clock.gameTime += LOD_ANIM_PERIOD / 40;
      bastionFootfall(walker);
    }
  };
  clock.gameTime = 0.01;
  walk(4);
  const sides = field.tracks.map(({ y }) => Math.sign(y - 1000));
  assert.deepEqual(sides, [1, -1, 1, -1]);
  clock.gameTime += 3.3 * LOD_ANIM_PERIOD;
  bastionFootfall(walker);
  assert.equal(field.tracks.length, 4);
  ground.tileMap!.fill(T_BRIDGE);
  walk(4);
  assert.equal(field.tracks.length, 4);
});
