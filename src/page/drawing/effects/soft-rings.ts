import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import { stamp } from './soft-discs';

/*
 * Waves of pressure and water have soft edges, as smoke has. A growing ring becomes thinner relative to its radius, so
 * a picture is baked for each step of this.
 */

/** A ring of one colour. */
export interface SoftRing {
  /** Red, green and blue, with commas between. */
  readonly rgb: string;
  /** By thickness, baked when first drawn. */
  pictures?: Picture[];
}

const baked = new Set<SoftRing>();
whenPicturesAreLost(() => {
  for (const art of baked) art.pictures = undefined;
});

const SIDE = 128;
/**
 * The outer radius of a ring is at most this many widths. A larger ring is drawn thicker, or it would look like thin
 * wire.
 */
const THINNEST = 7;
/** Pictures per halving of the thickness. */
const STEPS = 2;

/** Draws a ring like a stroke of `width` that fades to both sides. A ring drawn thicker than `width` is fainter. */
export function drawSoftRing(
  ctx: Surface2D,
  art: SoftRing,
  width: number,
  alpha: number,
  x: number,
  y: number,
  rx: number,
  ry = rx,
): void {
  if (rx <= 0 || width <= 0) return;
  const step = Math.floor(STEPS * Math.log2(Math.min(THINNEST, (rx + width) / width)));
  const share = Math.min(MOST_SHARE, 2 ** (-step / STEPS));
  const grown = 1 / (1 - share);
  const drawnWidth = rx * grown * share;
  const picture = (picturesOf(art)[step] ??= bakeRing(art.rgb, share));
  stamp(ctx, picture, x, y, rx * grown, ry * grown, Math.min(1, alpha * Math.sqrt(width / drawnWidth)), true);
}

function picturesOf(art: SoftRing): Picture[] {
  baked.add(art);
  return (art.pictures ??= []);
}

/** The largest `share` for `bakeRing`: a thicker ring would look like a disc. */
const MOST_SHARE = 0.6;

/** A ring's opacity from its inner edge through its middle to its outer edge. */
const PROFILE = [0, 0.15, 0.5, 0.85, 1, 0.85, 0.5, 0.15, 0] as const;

/** `share` is half the ring's thickness, as a share of half the picture's side. */
function bakeRing(rgb: string, share: number): Picture {
  const { picture, ctx } = makePicture(SIDE, SIDE);
  const half = SIDE / 2;
  const paint = ctx.createRadialGradient(half, half, 0, half, half, half);
  for (let i = 0; i < PROFILE.length; i++) {
    const at = 1 - share + share * ((2 * i) / (PROFILE.length - 1) - 1);
    if (at >= 0) paint.addColorStop(Math.min(1, at), `rgba(${rgb},${PROFILE[i]})`);
  }
  ctx.fillStyle = paint;
  ctx.fillRect(0, 0, SIDE, SIDE);
  return picture;
}
