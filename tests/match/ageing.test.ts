import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { ageEffects } from '../../src/match/effects/ageing';
import { allocEffect } from '../../src/match/effects/pool';
import { T_WATER, TILE } from '../../src/match/world/match-setup';
import type { Effect } from '../../src/match/world/records/effects';
import { field, ground } from '../../src/match/world/state';
import { emptyWorld } from '../world/fixture';

beforeEach(() => {
  emptyWorld();
  Object.assign(field, { effects: [], airTrails: [], wakes: [], remains: [] });
});

function lay(fields: Partial<Effect>): Effect {
  const effect = Object.assign(allocEffect(), { age: 0, maxLife: 5, x: 100, y: 100 }, fields);
  field.effects.push(effect);
  return effect;
}

test('an effect is still drawn at the end of its life; a track is not', () => {
  lay({ type: 'smoke', maxLife: 0.5 });
  field.tracks = [{ x: 0, y: 0, angle: 0, age: 59.5, utype: 'INFANTRY', seen: true }];
  ageEffects(0.5);
  assert.equal(field.effects.length, 1);
  assert.equal(field.tracks.length, 0);
  ageEffects(0.5);
  assert.equal(field.effects.length, 0);
});

test('debris bounces on land and sinks in water, except the pieces of ships', () => {
  const falling = { sz: 1, vz: -100, vx: 20, gravity: 0 };
  const onLand = lay({ type: 'debris', ...falling });
  ground.tileMap![Math.floor(100 / TILE) * ground.MAP_W + 10] = T_WATER;
  const inWater = lay({ type: 'vehTurret', ...falling, x: 10.5 * TILE });
  const ofShip = lay({ type: 'shipPart', ...falling, x: 10.5 * TILE });
  ageEffects(0.05);
  assert.deepEqual([onLand.sz, onLand.vz, onLand.vx], [0, 25, 11]);
  assert.deepEqual([ofShip.sz, ofShip.vz], [0, 25]);
  assert.deepEqual([inWater.sz, inWater.vz, inWater.vx], [0, 0, 0]);
  assert.ok(Math.abs(inWater.maxLife - 0.17) < 1e-9);
});

test('a drop of blood slows down alike at every frame rate', () => {
  const speedAfterSecond = (rate: number) => {
    field.effects = [];
    const drop = lay({ type: 'blood', vx: 100 });
    for (let i = 0; i < rate; i++) ageEffects(1 / rate);
    return drop.vx;
  };
  assert.ok(Math.abs(speedAfterSecond(60) - speedAfterSecond(144)) < 1e-6);
});
