import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture } from '../types';

/* What explosions are made of: their sizes and times, and soft shapes that are baked once and stamped at any size. */

/** Lengths in px, times in seconds, speeds in px/s. Names that end in 0 and 1 are the two ends of a range. */
export interface BlastShape {
  /** Radius of the flash; a larger flash also lasts longer. */
  fr: number;
  /** Radius of the light on the ground. */
  glow: number;
  /** The fireball's lumps: their number, and the ranges of their radii and of their lives. */
  blobs: number;
  br0: number;
  br1: number;
  lf0: number;
  lf1: number;
  sparks: number;
  sp0: number;
  sp1: number;
  /** The shock ring's final radius. */
  ring: number;
  /** Whether a ring of dust spreads over the ground. */
  dust: boolean;
  puffs: number;
  pr0: number;
  pr1: number;
}

export type BlastKind = 'explosion' | 'bigexplosion';

export const BLAST: Readonly<Record<BlastKind, Readonly<BlastShape>>> = {
  explosion: {
    fr: 13,
    glow: 44,
    blobs: 4,
    br0: 9,
    br1: 19,
    lf0: 0.3,
    lf1: 0.52,
    sparks: 12,
    sp0: 44,
    sp1: 120,
    ring: 28,
    dust: false,
    puffs: 3,
    pr0: 9,
    pr1: 20,
  },
  bigexplosion: {
    fr: 24,
    glow: 92,
    blobs: 7,
    br0: 17,
    br1: 36,
    lf0: 0.4,
    lf1: 0.72,
    sparks: 24,
    sp0: 58,
    sp1: 180,
    ring: 58,
    dust: true,
    puffs: 6,
    pr0: 15,
    pr1: 32,
  },
};

/** A number in [0, 1), always the same for the same arguments. */
export function bhash(s: number, i: number): number {
  const v = Math.sin(s * 127.1 + i * 311.7) * 43758.5453;
  return v - Math.floor(v);
}

// ---------------------------------------------------------------- the baked pictures

type PrimName = 'hot' | 'warm' | 'cool' | 'glow' | 'smoke' | 'dust';

/** A picture's side in px and its colours from the middle outwards: position, red, green, blue, opacity. */
export interface PrimArt {
  side: number;
  stops: readonly (readonly [at: number, r: number, g: number, b: number, a: number])[];
}

const PRIM_ART: Readonly<Record<PrimName, PrimArt>> = {
  /** Only the very centre is nearly white: a larger white spot would make fire pale, or yellow-green over grass. */
  hot: {
    side: 128,
    stops: [
      [0, 255, 255, 242, 1],
      [0.13, 255, 238, 176, 0.92],
      [0.38, 255, 178, 58, 0.5],
      [1, 255, 140, 30, 0],
    ],
  },
  warm: {
    side: 128,
    stops: [
      [0, 255, 180, 68, 0.95],
      [0.28, 255, 116, 28, 0.85],
      [0.62, 196, 48, 8, 0.5],
      [1, 120, 26, 0, 0],
    ],
  },
  cool: {
    side: 128,
    stops: [
      [0, 150, 52, 20, 0.7],
      [0.4, 96, 34, 14, 0.45],
      [0.75, 48, 20, 12, 0.22],
      [1, 20, 10, 8, 0],
    ],
  },
  glow: {
    side: 256,
    stops: [
      [0, 255, 206, 130, 0.55],
      [0.35, 255, 150, 60, 0.28],
      [0.7, 180, 70, 20, 0.09],
      [1, 120, 40, 10, 0],
    ],
  },
  smoke: {
    side: 128,
    stops: [
      [0, 255, 255, 255, 0.85],
      [0.45, 255, 255, 255, 0.5],
      [1, 255, 255, 255, 0],
    ],
  },
  dust: {
    side: 128,
    stops: [
      [0, 214, 198, 166, 0.7],
      [0.5, 180, 164, 134, 0.35],
      [1, 150, 136, 110, 0],
    ],
  },
};

let BLAST_PRIMS: Readonly<Record<PrimName, Picture>> | null = null;
whenPicturesAreLost(() => void (BLAST_PRIMS = null));

/** The soft shapes, baked by the first explosion that is drawn. */
export function blastPrims(): Readonly<Record<PrimName, Picture>> {
  return (BLAST_PRIMS ??= {
    hot: bakePrim(PRIM_ART.hot),
    warm: bakePrim(PRIM_ART.warm),
    cool: bakePrim(PRIM_ART.cool),
    glow: bakePrim(PRIM_ART.glow),
    smoke: bakePrim(PRIM_ART.smoke),
    dust: bakePrim(PRIM_ART.dust),
  });
}

export function bakePrim({ side, stops }: PrimArt): Picture {
  const { picture, ctx } = makePicture(side, side);
  const half = side / 2;
  const gradient = ctx.createRadialGradient(half, half, 0, half, half, half);
  for (const [at, r, g, b, a] of stops) gradient.addColorStop(at, `rgba(${r},${g},${b},${a})`);
  ctx.fillStyle = gradient;
  ctx.fillRect(0, 0, side, side);
  return picture;
}
