import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** Upper and lower angle of a limb, in radians. */
export type Limb = [upper: number, lower: number];

/** How a fallen soldier lies; x runs up the body with the head at +x. */
export interface CorpsePose {
  armR: Limb;
  armL: Limb;
  legR: Limb;
  legL: Limb;
  onSide?: boolean;
  prone?: boolean;
}

/** The materials that every side's soldiers share. */
export const _SOL_P = {
  cloth: '#5d6349',
  clothD: '#42472f',
  vestD: '#1f221a',
  helm: '#4e5341',
  helmD: '#2f3325',
  skin: '#c99a70',
  skinD: '#9d7449',
  nape: '#7a5936',
  boot: '#1c1e16',
  glove: '#272a1f',
  gun: '#2b2e27',
  gunL: '#565b4c',
  gunD: '#121310',
  strap: '#23261c',
};

/** The thin warm highlight on top edges. */
export const _SOL_HL = 'rgba(255,252,230,0.14)';

/** A glove centred on a point. */
export function _solGlove(ctx: Surface2D, x: number, y: number): void {
  pending('_solGlove');
}

/** Lit top and shaded bottom over a box that the caller has clipped to the figure. */
export function _solLight(ctx: Surface2D, x: number, y: number, w: number, h: number): void {
  pending('_solLight');
}

/** A number in [0, 1) that stays the same for a casualty and a key. */
export function _corpseRnd(e: Unit, k: number): number {
  const v = Math.sin((e.id || 1) * 12.9898 + k * 78.233) * 43758.5453;
  return v - Math.floor(v);
}

/** The pose between two poses. */
export function _corpseLerpPose(a: CorpsePose, b: CorpsePose, t: number): CorpsePose {
  return pending('_corpseLerpPose', t > 0.5 ? b : a);
}

/** How far over a knocked-down soldier is: 0 upright, 1 flat. */
export function _knockLean(e: Unit): number {
  const left = e.knockdown;
  if (!(left > 0)) return 0;
  const fall = Math.min(1, ((e.knockdownMax || left) - left) / 0.15);
  const rise = Math.min(1, left / 0.35);
  return Math.max(0, Math.min(fall, rise));
}
