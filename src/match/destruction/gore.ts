import { eitherWay } from '../effects/chance';
import { cosmeticRandom } from '../world/random';
import type { Effect, GoreLimbType, InfantryDeathOutcome } from '../world/records/effects';
import { CORPSE_LIMB } from './infantry';

/**
 * The pieces of a soldier's body. Those that are easiest to recognise come first, so that even a few pieces look like a
 * person.
 */
const GIB_MANIFEST: readonly GoreLimbType[] = [
  'head',
  'torso',
  'leg',
  'arm',
  'pelvis',
  'leg',
  'arm',
  'helmet',
  'gear',
  'chunk',
];

/** Factors for the speed of thrown pieces, higher for light ones; 1 for those not listed. */
const GORE_MASS: { readonly [piece in GoreLimbType]?: number } = {
  head: 1.25,
  helmet: 1.4,
  arm: 1.1,
  leg: 0.9,
  torso: 0.55,
  pelvis: 0.6,
  gear: 1,
  chunk: 1.3,
};

/** Highest upward speed of a piece, px/s. */
const GORE_VZ_MAX = 300;

/** The pieces that one soldier's death throws, among them the limbs that his body has lost. */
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

/** The least impulse of a thrown piece, px/s. */
const LEAST_IMPULSE = 30;

/** Gives a piece its kind, its colour and its motion. */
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
  gf.spinRate = eitherWay(5 + 9 * cosmeticRandom() + 0.05 * impulse);
}
