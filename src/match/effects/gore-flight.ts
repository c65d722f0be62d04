import type { Effect, GoreLimbType } from '../world/records/effects';
import { hasRoomForTrails, spawnEffect } from './pool';
import { leaveLying, REMAINS_LIFE } from './remains';

/** A piece stays where it lands if it falls more slowly than this, px/s. */
const RESTS_BELOW = 45;
const SPIN_AFTER_LANDING = 0.35;

/** A piece higher than this, px, drips once in this many seconds. */
const DRIPS_ABOVE = 3;
const DRIP_INTERVAL = 0.07;

/**
 * Turns a flying piece of a body for one frame, and handles its landing and its blood. This runs before the bounce, so
 * a height below 0 means that the piece has landed.
 */
export function goreFlight(ef: Effect, dt: number): void {
  if (ef.wet) return;
  const limbType = ef.limbType as GoreLimbType;
  const lands = ef.sz < 0;
  if (!ef.goreRest) ef.goreRot = (ef.goreRot ?? 0) + (ef.spinRate ?? 0) * dt;
  if (lands) {
    ef.spinRate = (ef.spinRate ?? 0) * SPIN_AFTER_LANDING;
    if (Math.abs(ef.vz) < RESTS_BELOW) comeToRest(ef, limbType);
  }
  const isCrowded = !hasRoomForTrails();
  if (limbType.startsWith('bw:')) {
    if (lands && !ef.splatted) strikeSparks(ef, isCrowded);
    return;
  }
  if (isCrowded || limbType === 'gear' || limbType === 'helmet') return;
  if (lands) {
    if (!ef.splatted && limbType !== 'chunk') splat(ef, limbType);
  } else if (ef.sz > DRIPS_ABOVE) {
    drip(ef, dt);
  }
}

function comeToRest(piece: Effect, limbType: GoreLimbType): void {
  piece.goreRest = true;
  leaveLying(piece, {
    kind: 'part',
    x: piece.x,
    y: piece.y,
    limbType,
    rot: piece.goreRot ?? 0,
    flip: piece.limbFlip ?? 1,
    ci: piece.teamColorIdx ?? 0,
    seed: piece.seed,
    age: piece.age,
    life: REMAINS_LIFE,
  });
}

/** A machine's piece doesn't bleed. */
function strikeSparks(piece: Effect, isCrowded: boolean): void {
  piece.splatted = true;
  if (isCrowded) return;
  for (let i = 0; i < 3; i++) spawnEffect('spark', piece.x, piece.y);
}

function splat(piece: Effect, limbType: GoreLimbType): void {
  piece.splatted = true;
  const mark = spawnEffect('bloodsplat', piece.x, piece.y);
  if (mark) mark.size = limbType === 'torso' || limbType === 'pelvis' ? 0.8 : 0.5;
}

function drip(piece: Effect, dt: number): void {
  piece.sparkTimer += dt;
  if (piece.sparkTimer <= DRIP_INTERVAL) return;
  piece.sparkTimer = 0;
  const droplet = spawnEffect('blood', piece.x, piece.y - 0.3 * piece.sz);
  if (!droplet) return;
  droplet.vx = 0.15 * piece.vx;
  droplet.vy = 0.15 * piece.vy;
  droplet.size = (droplet.size ?? 1) * 0.6;
}
