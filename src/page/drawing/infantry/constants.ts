import type { Unit } from '../../../match/world/entity';
import { box } from '../brush';
import { gfxRR } from '../buildings/primitives';
import type { Surface2D } from '../types';

/** The angles of a limb's upper and lower part, in radians. */
export type Limb = readonly [upper: number, lower: number];

/**
 * How a fallen soldier lies. In these coordinates, his head is at +x and his right side at +y. Angles are written for
 * the right side and mirrored for left limbs.
 */
export interface CorpsePose {
  armR: Limb;
  armL: Limb;
  legR: Limb;
  legL: Limb;
  /** Curled up, with all limbs to one side. */
  onSide?: boolean;
  /** Face down. */
  prone?: boolean;
}

/** Colours of cloth, skin and gear, the same for the soldiers of all sides. */
export const SOL_P = {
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
export const SOL_HL = 'rgba(255,252,230,0.14)';

/** A glove centred on a point. */
export function solGlove(ctx: Surface2D, x: number, y: number): void {
  gfxRR(ctx, x - 1, y - 0.9, 2, 1.8, 0.6, SOL_P.glove);
}

/** Lights the top of a box and shades its bottom. The caller has clipped the drawing to the figure. */
export function solLight(ctx: Surface2D, x: number, y: number, w: number, h: number): void {
  box(ctx, 'rgba(255,255,255,0.13)', x, y, w, 0.42 * h);
  box(ctx, 'rgba(0,0,0,0.22)', x, y + 0.66 * h, w, 0.34 * h);
}

// ---------------------------------------------------------------- the fallen

/** Upright, limbs along the body: the start of every fall. */
export const CORPSE_STAND: CorpsePose = {
  armR: [2.95, 2.95],
  armL: [2.95, 2.95],
  legR: [3.08, 3.12],
  legL: [3.08, 3.12],
};

/**
 * How bodies lie: on the back; face down with an arm stretched forward; curled on the side; on the back with a knee up.
 */
export const CORPSE_POSE: readonly CorpsePose[] = [
  { armR: [1.85, 1.45], armL: [2.25, 2.65], legR: [2.78, 2.95], legL: [2.72, 3.3] },
  { armR: [0.45, 0.15], armL: [2.4, 1.25], legR: [2.9, 2.2], legL: [3.02, 3.12], prone: true },
  { armR: [0.95, 2.05], armL: [1.3, 2.35], legR: [2.35, 1.15], legL: [2.6, 1.55], onSide: true },
  { armR: [2.55, 4.3], armL: [1.65, 1.15], legR: [2.7, 0.35], legL: [2.96, 3.02] },
];

/** The limbs of a body in the air flail around this pose. */
export const CORPSE_FLAIL: CorpsePose = { armR: [1.2, 0.8], armL: [1.5, 1], legR: [2.5, 2.9], legL: [2.7, 3.3] };

/** Seconds that a shot soldier takes to fall. */
export const CORPSE_FALL_TIME = 0.42;

/** A random-looking number in [0, 1) that is always the same for one soldier and one `k`. */
export function corpseRnd(e: Pick<Unit, 'id'>, k: number): number {
  const v = Math.sin((e.id || 1) * 12.9898 + k * 78.233) * 43758.5453;
  return v - Math.floor(v);
}

/** Blends two poses. Most bodies lie still: their `t` is 1, and they get `b` itself. */
export function corpseLerpPose(a: CorpsePose, b: CorpsePose, t: number): CorpsePose {
  if (t >= 1) return b;
  const limb = (from: Limb, to: Limb): Limb => [from[0] + (to[0] - from[0]) * t, from[1] + (to[1] - from[1]) * t];
  const { onSide, prone } = t > 0.5 ? b : a;
  return {
    armR: limb(a.armR, b.armR),
    armL: limb(a.armL, b.armL),
    legR: limb(a.legR, b.legR),
    legL: limb(a.legL, b.legL),
    onSide,
    prone,
  };
}

/** How far a knocked-down soldier has tipped over: 0 upright, 1 flat. He tips over at once and gets up at the end. */
export function knockLean(e: Unit): number {
  const left = e.knockdown;
  if (!(left > 0)) return 0;
  const fall = Math.min(1, ((e.knockdownMax || left) - left) / 0.15);
  const rise = Math.min(1, left / 0.35);
  return Math.max(0, Math.min(fall, rise));
}
