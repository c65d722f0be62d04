import { cosmeticRandom } from '../world/random';
import type { Effect } from '../world/records/effects';
import { shapePiece } from './bursts';
import { hasRoomForTrails, spawnEffect } from './pool';
import { leaveLying, REMAINS_LIFE } from './remains';

/** A burning piece higher than this, px, throws an ember once in this many seconds. */
const EMBERS_ABOVE = 4;
const EMBER_INTERVAL = 0.12;

/** A piece stays where it lands if it falls more slowly than this, px/s. */
const RESTS_BELOW = 40;
const SPIN_AFTER_LANDING = 0.4;

/**
 * A wheel rolls while it is faster than `ROLLS_ABOVE` px/s, and loses the share `ROLLING_LOSS` of its speed each
 * second. `GROUND_BRAKE` is the share of its speed that any piece keeps when it touches the ground. `roll` divides by
 * it, so that the ground doesn't slow down the wheel.
 */
const ROLLS_ABOVE = 14;
const ROLLING_LOSS = 0.9;
const GROUND_BRAKE = 0.55;
/** Radians that a wheel turns on each px of its way. */
const WHEEL_TURN = 0.22;

const EARTH = ['#33291b', '#4a3b28'];

/**
 * Turns a flying piece of a vehicle for one frame, and handles its landing. This runs before the bounce, so a height
 * below 0 means that the piece has landed.
 */
export function vehPartFlight(ef: Effect, dt: number): void {
  if (ef.wet) return;
  if (!ef.partRest) ef.partRot = (ef.partRot ?? ef.seed) + (ef.spinRate ?? 0) * dt;
  if (ef.partHot && ef.sz > EMBERS_ABOVE && hasRoomForTrails()) trailEmbers(ef, dt);
  if (ef.sz >= 0) return;
  if (!ef.partHit) {
    ef.partHit = true;
    if (hasRoomForTrails()) throwUpEarth(ef);
  }
  if (ef.partRolls) roll(ef, dt);
  else ef.spinRate = (ef.spinRate ?? 0) * SPIN_AFTER_LANDING;
  if (Math.abs(ef.vz) < RESTS_BELOW && !ef.partRolls) comeToRest(ef);
}

function trailEmbers(piece: Effect, dt: number): void {
  piece.smokeTimer += dt;
  if (piece.smokeTimer <= EMBER_INTERVAL) return;
  piece.smokeTimer = 0;
  // Where the piece is drawn.
  spawnEffect('spark', piece.x, piece.y - 0.3 * piece.sz);
}

function throwUpEarth({ x, y }: Effect): void {
  spawnEffect('spark', x, y);
  for (const colour of EARTH) {
    const clod = spawnEffect('partdebris', x, y);
    const size = 0.8 + 0.9 * cosmeticRandom();
    if (clod) shapePiece(clod, 'circle', size, size, colour);
  }
}

function roll(wheel: Effect, dt: number): void {
  const speed = Math.hypot(wheel.vx, wheel.vy);
  if (speed <= ROLLS_ABOVE) {
    wheel.partRolls = false;
    return;
  }
  const keeps = (1 - ROLLING_LOSS * dt) / GROUND_BRAKE;
  wheel.vx *= keeps;
  wheel.vy *= keeps;
  wheel.spinRate = speed * WHEEL_TURN * ((wheel.spinRate ?? 0) < 0 ? -1 : 1);
}

function comeToRest(piece: Effect): void {
  piece.partRest = true;
  leaveLying(piece, {
    kind: 'vpart',
    fx: piece.type as 'vehPart' | 'vehTrack' | 'vehTurret',
    x: piece.x,
    y: piece.y,
    rot: piece.partRot ?? 0,
    ci: piece.teamColorIdx ?? 0,
    id: piece.vehPartId,
    scale: piece.partScale ?? 1,
    vehType: piece.vehType,
    turretIdx: piece.turretIdx,
    trackLen: piece.trackLen,
    trackW: piece.trackW,
    age: piece.age,
    life: REMAINS_LIFE,
  });
}
