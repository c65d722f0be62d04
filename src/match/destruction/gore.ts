import { spawnEffect } from '../effects/pool';
import { cosmeticRandom } from '../world/random';
import type { Effect, GoreLimbType, InfantryDeathOutcome } from '../world/records/effects';
import { field } from '../world/state';
import { addRemains } from './remains';
import { CORPSE_LIMB, GIB_MANIFEST, GORE_MASS, GORE_TRAIL_MAX_EFFECTS, GORE_VZ_MAX, REMAINS_LIFE } from './tuning';

/** The pieces that one soldier's death throws. What his body lies without is among them, limb for limb. */
export function goreManifest(r: InfantryDeathOutcome): GoreLimbType[] {
  if (r.corpse === 'gibbed') {
    return Array.from({ length: r.parts }, (_, i) => GIB_MANIFEST[i % GIB_MANIFEST.length]);
  }
  const pieces: GoreLimbType[] = [];
  if (r.lost & CORPSE_LIMB.HEAD) pieces.push('head');
  if (r.lost & CORPSE_LIMB.ARM_L) pieces.push('arm');
  if (r.lost & CORPSE_LIMB.ARM_R) pieces.push('arm');
  if (r.lost & CORPSE_LIMB.LEG_L) pieces.push('leg');
  if (r.lost & CORPSE_LIMB.LEG_R) pieces.push('leg');
  if (pieces.length < r.parts) pieces.push('gear');
  while (pieces.length < r.parts) pieces.push('chunk');
  return pieces.slice(0, r.parts);
}

/** What throws a piece when nothing else does, px/s. */
const LEAST_IMPULSE = 30;

/** Sends a piece on its way. */
export function launchGore(gf: Effect, kind: GoreLimbType, r: InfantryDeathOutcome, colorIdx: number): void {
  const mass = GORE_MASS[kind] ?? 1;
  const angle = Math.atan2(r.iy, r.ix) + (cosmeticRandom() - 0.5) * (r.spread || Math.PI * 2);
  const impulse = Math.max(LEAST_IMPULSE, r.impulse);
  const speed = impulse * (0.55 + 0.75 * cosmeticRandom()) * mass;
  gf.vx = Math.cos(angle) * speed;
  gf.vy = Math.sin(angle) * speed;
  gf.limbType = kind;
  gf.teamColorIdx = colorIdx;
  const lift = (70 + impulse * (0.7 + 0.9 * cosmeticRandom())) * (0.65 + 0.35 * mass);
  gf.vz = Math.min(GORE_VZ_MAX, lift);
  const spin = 5 + 9 * cosmeticRandom() + 0.05 * impulse;
  gf.spinRate = cosmeticRandom() < 0.5 ? spin : -spin;
}

// ---------------------------------------------------------------- in the air

/** A piece that comes down no faster than this stays where it is, px/s. */
const RESTS_BELOW = 45;
const SPIN_AFTER_LANDING = 0.35;

/** Above so many px a piece drips, once in so many seconds. */
const DRIPS_ABOVE = 3;
const DRIP_INTERVAL = 0.07;

/** One frame of a flying piece, before the ground bounces it: a height below 0 is a landing. */
export function goreFlight(ef: Effect, dt: number): void {
  if (ef.wet) return;
  const limbType = ef.limbType as GoreLimbType;
  const lands = ef.sz < 0;
  if (!ef.goreRest) ef.goreRot = (ef.goreRot ?? 0) + (ef.spinRate ?? 0) * dt;
  if (lands) {
    ef.spinRate = (ef.spinRate ?? 0) * SPIN_AFTER_LANDING;
    if (Math.abs(ef.vz) < RESTS_BELOW) comeToRest(ef, limbType);
  }
  const isCrowded = field.effects.length >= GORE_TRAIL_MAX_EFFECTS;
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

/** From here on it is no effect any more but something that lies on the field. */
function comeToRest(piece: Effect, limbType: GoreLimbType): void {
  piece.goreRest = true;
  piece.vx = 0;
  piece.vy = 0;
  piece.vz = 0;
  piece.spinRate = 0;
  const lying = addRemains({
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
  if (lying) piece.maxLife = piece.age;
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
