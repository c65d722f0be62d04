/*
 * Checks how aircraft choose and place their weapons: which missile a Rapier takes for a distance,
 * what it then launches, how near it goes to a target, and from which side shots leave. The tests
 * call these rules directly on freshly made units and never step the match themselves. They set
 * ammunition by hand, since the choices depend on it, and read launched missiles back from the
 * shared `field`.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import {
  f6RailFire,
  heliNextSide,
  heliWeaponPoint,
  rapierBreakDist,
  rapierFire,
  rapierPickWeapon,
  rapierRestockRound,
} from '../../src/match/air/air-to-air';
import { type Aircraft, makeUnit } from '../../src/match/world/entity';
import { TILE } from '../../src/match/world/match-setup';
import { field } from '../../src/match/world/state';
import { UDEF } from '../../src/match/world/units';
import { startFlyingDay } from './flying-day';

beforeEach(() => startFlyingDay());

test('a Rapier picks a missile that suits the distance, or none if all would fall short', () => {
  const jet = makeUnit('RAPIER', 1000, 1000, 'player') as Aircraft;
  // Long-range missiles are the ammo less the heat-seekers: 8/2 leaves six, so 6 tiles gives 'L',
  // while 2/2 leaves none, so 5 tiles gives null.
  const cases: [ammo: number, heatSeekers: number, tiles: number, pick: 'S' | 'L' | null][] = [
    [8, 2, 3, 'S'],
    [8, 2, 6, 'L'],
    [8, 2, 9.1, null],
    [2, 2, 4, 'S'],
    [2, 2, 5, null],
    [3, 0, 3, 'L'],
    [0, 0, 1, null],
  ];
  for (const [ammo, heatSeekers, tiles, pick] of cases) {
    jet.ammo = ammo;
    jet.flight.a2aS = heatSeekers;
    // The distance is passed squared, so 3 tiles become `(3 * TILE) ** 2`.
    assert.equal(rapierPickWeapon(jet, UDEF.RAPIER, (tiles * TILE) ** 2), pick, `${ammo}/${heatSeekers} at ${tiles}`);
  }
});

test('a Rapier fires its last long-range missile at a far target, and restocks heat-seekers first', () => {
  const jet = makeUnit('RAPIER', 1000, 1000, 'player') as Aircraft;
  const prey = makeUnit('BOMBER', 1000 + 6 * TILE, 1000, 'player2');
  const shoot = (left: number) => {
    // This is the count after the shot: 2 left with two heat-seekers aboard means that the missile
    // being fired is the last long-range one.
    jet.ammo = left;
    rapierFire(jet, UDEF.RAPIER, prey, 100);
    const { a2aLong, damage, speed } = field.missiles[field.missiles.length - 1];
    return [a2aLong ? 'L' : 'S', damage, speed, jet.flight.rapBay?.sg];
  };
  jet.flight.a2aS = 2;
  assert.deepEqual(shoot(2), ['L', 100, 390, 1]);
  prey.x = 1000 + 3 * TILE;
  assert.deepEqual(shoot(1), ['S', 110, 408, -1]);
  // Three rounds are more than the one heat-seeker fired, yet the count must end at 2.
  for (let i = 0; i < 3; i++) rapierRestockRound(jet, UDEF.RAPIER);
  assert.equal(jet.flight.a2aS, 2);
});

test('a Rapier fights from afar, but goes close to stealth aircraft to see them', () => {
  const jet = makeUnit('RAPIER', 1000, 1000, 'player') as Aircraft;
  const stealth = makeUnit('B2', 1200, 1000, 'player2');
  assert.equal(rapierBreakDist(jet, UDEF.RAPIER, makeUnit('BOMBER', 1200, 1000, 'player2')), 192);
  assert.equal(rapierBreakDist(jet, UDEF.RAPIER, stealth), 38.4);
  jet.ammo = 2;
  assert.equal(rapierBreakDist(jet, UDEF.RAPIER, null), 38.4);
});

test('aircraft fire from their left and right sides in turn, whatever their heading', () => {
  const jet = makeUnit('FIGHTER', 0, 0, 'player') as Aircraft;
  jet.facingAngle = Math.PI / 2;
  // The jet faces south, so its left wing is in the east.
  const sides = [11, 10, 9, 8, 7].map((ammo) => {
    // The side follows the ammo count: odd counts fire from the east, even ones from the west, and
    // the mounts repeat after four shots, so 11 and 7 give the same point.
    jet.ammo = ammo;
    return Math.round(f6RailFire(jet).x * 10) / 10;
  });
  assert.deepEqual(sides, [11.2, -11.2, 7.6, -7.6, 11.2]);
  const copter = makeUnit('HELICOPTER', 0, 0, 'player') as Aircraft;
  // Nothing changes on the copter between these calls, so the turn must be kept by `heliNextSide`
  // and not be derived from ammo.
  assert.deepEqual([heliNextSide(copter), heliNextSide(copter), heliNextSide(copter)], [-1, 1, -1]);
  const gun = makeUnit('THUNDERHAWK', 0, 0, 'player');
  assert.equal(heliWeaponPoint(gun, 0, 0, 20).x, 16);
  assert.equal(heliWeaponPoint(gun, 0, 0, 200).x, 32.3);
});
