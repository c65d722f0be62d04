/*
 * Checks how a guest moves projectiles by himself between snapshots. Their records are installed
 * together with the host time at which they were taken, and `mpAdvanceProjectiles` then moves them
 * along while `mpRenderHt`, the moment that the guest shows, goes forward. From the torpedoes in
 * the snapshots, the guest also learns which rack of a helicopter has become empty.
 */
import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import { heliWeaponPoint } from '../../src/match/air/air-to-air';
import { type Aircraft, makeUnit } from '../../src/match/world/entity';
import { clock, field, frame } from '../../src/match/world/state';
import { mpAdvanceProjectiles, mpInstallFlights } from '../../src/multiplayer/guest/projectile-flight';
import { following } from '../../src/multiplayer/net';
import type { BombRecord } from '../../src/multiplayer/wire/projectiles';
import { emptyWorld } from '../world/fixture';

const NOW = 5000;
const way = { x: 100, y: 0, tx: 300, ty: 0, startX: 0, startY: 0, side: 'enemy' as const };

beforeEach(() => emptyWorld());

/** The `x` of every projectile this many seconds after the snapshot, if no newer snapshot comes. */
function seen(seconds: number): number[] {
  const moment = NOW + 1000 * seconds;
  do {
    // Time goes on in steps of at most 20 ms, since one big jump would be cut short. If the moment
    // has already passed, this line sets the clock back, and the loop still runs once.
    following.mpRenderHt = Math.min(moment, following.mpRenderHt + 20);
    mpAdvanceProjectiles();
  } while (following.mpRenderHt < moment);
  return [...field.missiles, ...field.shells, ...field.bombs].map(({ x }) => Math.round(x));
}

test('projectiles fly on between snapshots, but shells and bombs stop at their target until the host removes them', () => {
  // Half of the flight is over, so 1 s is left for the 200 from `x` 100 to the target at 300. A
  // shell is thus at 200 after 0.5 s.
  const half = { ...way, life: 1, travel: 2 };
  const missile = { ...way, vx: 100, vy: 0, angle: 0, age: 3, smokeTimer: 0, speed: 100, phase: undefined };
  const bomb = { ...half, torpedoBomb: false };
  mpInstallFlights(
    {
      missiles: [missile],
      shells: [{ ...half, arcH: 9, isGrenade: false, tankShell: true, heavyTankShell: false }],
      bombs: [
        { ...bomb, moab: false },
        { ...bomb, moab: true },
      ],
    },
    NOW,
  );
  following.mpRenderHt = NOW - 200;
  assert.deepEqual(seen(-0.1), [100, 100, 100, 100], 'nothing moves before the moment of the snapshot');
  // The MOAB's parachute brakes it, so it covers most of its way early.
  assert.deepEqual(seen(0.5), [150, 200, 200, 250]);
  assert.deepEqual(seen(0.2), [150, 200, 200, 250], 'nothing flies back');
  // The missile gets to 100 + 5 × 100, so the time after the step back wasn't counted twice.
  assert.deepEqual(seen(5), [600, 300, 300, 300]);
  following.mpRenderHt += 60_000;
  mpAdvanceProjectiles();
  // 60 s pass in a single call, but the missile moves only by 10, which is 0.1 s of flight.
  assert.equal(Math.round(field.missiles[0].x), 610, 'a missile must not fly on through a long pause');
});

test('a guest sees an empty rack on the helicopter that has dropped a torpedo', () => {
  const harpoon = makeUnit('HARPOON', 500, 500, 'enemy') as Aircraft;
  frame.frameAirUnits.push(harpoon);
  // Returns the helicopter's shot counter after a torpedo has fallen. The same torpedo in three
  // snapshots must count as one drop.
  const drop = (rack: -1 | 1, ahead = 0): number => {
    const { x, y } = heliWeaponPoint(harpoon, rack);
    const bomb: BombRecord = {
      ...way,
      startX: x,
      startY: y + ahead,
      life: 0,
      travel: 1,
      torpedoBomb: true,
      moab: false,
    };
    // Every snapshot contains the torpedo while it falls.
    for (let told = 0; told < 3; told++) mpInstallFlights({ bombs: [bomb] }, NOW);
    mpInstallFlights({}, NOW);
    clock.gameTime += 100;
    return harpoon.flight.hlShot;
  };
  // An odd count stands for rack -1 and an even one for rack 1. The second drop in a row from rack
  // 1 therefore goes from 2 to 4, past 3.
  assert.deepEqual([drop(-1), drop(1), drop(1), drop(-1)], [1, 2, 4, 5]);
  assert.equal(drop(1, 100), 5, 'a torpedo from elsewhere empties no rack');
});
