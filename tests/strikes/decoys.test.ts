import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { chaffLeft, flareDecoy, flaresLeft } from '../../src/match/strikes/decoys';
import { makeMissile } from '../../src/match/strikes/missile';
import type { Unit } from '../../src/match/world/entity';
import { T_GRASS } from '../../src/match/world/match-setup';
import type { Missile } from '../../src/match/world/records/strikes';
import { clock, field, sides } from '../../src/match/world/state';
import { lost } from '../combat/field';
import { dummy, HERE, openRange, wait } from './range';

beforeEach(() => {
  openRange(T_GRASS);
  sides.techResearch.enemy.aircraftFlares = 1;
});

/** An anti-air missile `west` px to the west of `HERE`, chasing `plane`. */
function chaser(plane: Unit, west: number, fields: Partial<Missile> = {}): Missile {
  const m = makeMissile({
    x: HERE.x - west,
    y: HERE.y,
    side: 'player',
    damage: 100,
    aoe: 20,
    speed: 200,
    fighterMissile: true,
    targetId: plane.id,
    ...fields,
  });
  field.missiles.push(m);
  return m;
}

test('jets carry decoys, fighters only after research, and helicopters carry none', () => {
  const stocks = () => {
    const planes = (['FIGHTER', 'AWACS', 'RAPIER', 'HELICOPTER'] as const).map((type) => dummy(type, 'enemy', 0));
    return planes.map((plane) => [flaresLeft(plane), chaffLeft(plane)]);
  };
  assert.deepEqual(stocks(), [
    [4, 0],
    [10, 0],
    [4, 6],
    [0, 0],
  ]);
  sides.techResearch.enemy.aircraftFlares = 0;
  assert.deepEqual(stocks(), [
    [0, 0],
    [10, 0],
    [4, 6],
    [0, 0],
  ]);
});

test('a flare works for half a second, and has one chance to fool each missile near the aircraft', () => {
  const plane = dummy('FIGHTER', 'enemy', 0);
  assert.equal(flareDecoy(chaser(plane, 161), plane), false);
  assert.equal(flaresLeft(plane), 4);
  const missiles = Array.from({ length: 400 }, () => chaser(plane, 150));
  const fooled = missiles.filter((m) => flareDecoy(m, plane)).length;
  assert.equal(flaresLeft(plane), 3);
  assert.ok(fooled > 160 && fooled < 240, `${fooled} of 400`);
  const others = missiles.filter((m) => !m.flareDecoyed);
  assert.ok(!others.some((m) => flareDecoy(m, plane)));
  clock.gameTime += 0.5;
  assert.ok(others.some((m) => flareDecoy(m, plane)));
  assert.equal(flaresLeft(plane), 2);
});

test('a Rapier uses only chaff against radar missiles, and only flares against heat-seeking ones', () => {
  const plane = dummy('RAPIER', 'enemy', 0);
  flareDecoy(chaser(plane, 100, { seeker: 'radar' }), plane);
  assert.deepEqual([flaresLeft(plane), chaffLeft(plane)], [4, 5]);
  flareDecoy(chaser(plane, 100, { seeker: 'ir' }), plane);
  assert.deepEqual([flaresLeft(plane), chaffLeft(plane)], [3, 5]);
  plane.chaffUsed = 6;
  clock.gameTime += 1;
  const radar = Array.from({ length: 20 }, () => chaser(plane, 100, { seeker: 'radar' }));
  assert.ok(!radar.some((m) => flareDecoy(m, plane)));
  assert.equal(flaresLeft(plane), 3);
});

test('a fooled missile bursts behind the plane and harms nobody', () => {
  const plane = dummy('FIGHTER', 'enemy', 0);
  const below = dummy('TANK', 'enemy', -110);
  chaser(plane, 400, { flareChance: 1 });
  wait(4);
  assert.deepEqual([field.missiles.length, lost(plane), lost(below)], [0, 0, 0]);
  chaser(plane, 400, { flareChance: 1e-9 });
  wait(4);
  assert.deepEqual([field.missiles.length, lost(plane)], [0, 100]);
});
