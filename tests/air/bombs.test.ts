import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { bomberStick, bombImpact, moabTrack, spawnBomb, spawnTorpedoBomb } from '../../src/match/strikes/bombs';
import { makeUnit } from '../../src/match/world/entity';
import { T_GRASS, T_WATER } from '../../src/match/world/match-setup';
import { field } from '../../src/match/world/state';
import { play, startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

test("a bomber's bombs fall one after the other, in a line along its course", () => {
  const bomber = makeUnit('BOMBER', 900, 1000, 'player');
  bomber.facingAngle = 0;
  spawnBomb(900, 1000, 1000, 1000, 'player', 130, 80, bomber.id);
  bomberStick(bomber, 3);
  assert.deepEqual(
    field.bombs.map((bomb) => [bomb.tx, bomb.ty, Math.round(bomb.travel * 100)]),
    [
      [978, 1000, 42],
      [1000, 1000, 49],
      [1022, 1000, 56],
    ],
  );
  play(0.5);
  assert.equal(field.bombs.length, 1);
  play(0.1);
  assert.equal(field.bombs.length, 0);
});

test('a bomb does less damage away from its centre, half of it to friends, and none to aircraft', () => {
  const hurtAt = (px: number, side: 'player' | 'player2', type: 'MEGA_TANK' | 'FIGHTER' = 'MEGA_TANK') => {
    startFlyingDay();
    const unit = makeUnit(type, 1000 + px, 1000, side);
    play(1 / 60);
    unit.x = 1000 + px;
    const { hp } = unit;
    bombImpact({ tx: 1000, ty: 1000, dmg: 130, aoeR: 80, side: 'player' });
    return hp - unit.hp;
  };
  assert.deepEqual(
    [hurtAt(0, 'player2'), hurtAt(20, 'player2'), hurtAt(80, 'player2'), hurtAt(81, 'player2')],
    [130, 109, 46, 0],
  );
  assert.deepEqual([hurtAt(0, 'player'), hurtAt(20, 'player')], [65, 55]);
  assert.equal(hurtAt(0, 'player2', 'FIGHTER'), 0);
});

test('a MOAB covers most of its distance in the first half of its fall', () => {
  assert.deepEqual(
    [-1, 0, 0.1, 0.5, 1, 2].map((t) => Math.round(moabTrack(t) * 100)),
    [0, 0, 36, 90, 100, 100],
  );
});

test('a dropped torpedo hunts in the water and is a dud on land', () => {
  for (const [tile, torpedoes] of [
    [T_WATER, 1],
    [T_GRASS, 0],
  ] as const) {
    startFlyingDay(tile);
    spawnTorpedoBomb(2000, 2000, 2030, 2000, 'player', 110, 25, null);
    play(0.5);
    assert.equal(field.bombs.length, 0);
    assert.equal(field.missiles.length, torpedoes);
  }
});
