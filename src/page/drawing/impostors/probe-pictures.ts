import type { Entity } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { type Look, lodRenderToCanvas, wear } from '../entity-picture';
import { spareTime } from '../pictures/spare-time';

/** Measuring a type takes tens of pictures, so only one type is measured in each frame. */
const LOD_PROBES_PER_FRAME = 1;

const budget = { frame: Number.NaN, left: 0 };

/** Claims one of the measurements allowed in this frame; false when none is left. */
export function lodProbeBudget(): boolean {
  if (spareTime.isNow) return false;
  if (budget.frame !== clock.animTick) {
    budget.frame = clock.animTick;
    budget.left = LOD_PROBES_PER_FRAME;
  }
  if (budget.left <= 0) return false;
  budget.left--;
  return true;
}

/** One number per pixel; null when there is no picture. */
export type Pixels = Uint32Array | null;

/** How far the art has reached from its middle since this was last set to 0, in world pixels. */
export const painted = { reach: 0 };

/** The pixels of the entity's art, drawn with the fields of `look` in place of its own. */
export function takeProbe(e: Entity, look: Look): Pixels {
  const picture = lodRenderToCanvas(e, 0, () => wear(e, look), 1, true, null);
  if (!picture) return null;
  try {
    const { data } = picture.getContext('2d')!.getImageData(0, 0, picture.width, picture.height);
    const pixels = new Uint32Array(data.buffer);
    painted.reach = Math.max(painted.reach, reachOf(pixels, picture.width));
    return pixels;
  } catch {
    return null;
  } finally {
    picture.width = picture.height = 0;
  }
}

function reachOf(pixels: Uint32Array, side: number): number {
  const middle = (side - 1) / 2;
  let farthest = 0;
  for (let i = 0; i < pixels.length; i++) {
    if (pixels[i] === 0) continue;
    const dx = (i % side) - middle;
    const dy = Math.floor(i / side) - middle;
    farthest = Math.max(farthest, dx * dx + dy * dy);
  }
  return Math.sqrt(farthest);
}

/** Whether two pictures differ; false when one is missing. */
export function differ(a: Pixels, b: Pixels): boolean {
  if (!a || !b || a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return true;
  return false;
}

/** Whether the first look differs from any of the others. */
export function looksDiffer(e: Entity, first: Look, others: readonly Look[]): boolean {
  const picture = takeProbe(e, first);
  return others.some((look) => differ(picture, takeProbe(e, look)));
}

/**
 * Moments at which art is compared, in seconds. They are unevenly spaced, so that a regular pulse isn't always caught
 * at the same point.
 */
const MOMENTS = [10, 10.13, 10.41, 10.87, 11.6] as const;

/** Whether the art moves by itself. */
export function isAnimated(e: Entity, look: Look): boolean {
  const [first, ...others] = MOMENTS.map((moment) => ({ ...look, lodProbeTime: moment }));
  return looksDiffer(e, first, others);
}

/** Share of the painted pixels that may come out differently at the edges of a turned shape. */
const ROUGH_EDGES = 0.1;

/** A colour difference above this, out of 255, can be seen. */
const VISIBLE = 32;

/** Whether the second picture is the first one after a quarter turn clockwise. */
export function isQuarterTurn(a: Pixels, b: Pixels): boolean {
  if (!a || !b || a.length !== b.length) return false;
  const side = Math.sqrt(a.length);
  let painted = 0;
  let off = 0;
  for (let y = 0; y < side; y++) {
    for (let x = 0; x < side; x++) {
      const p = a[y * side + x];
      const q = b[x * side + side - 1 - y];
      if (p >>> 24 || q >>> 24) painted++;
      if (p !== q && isVisiblyOff(p, q)) off++;
    }
  }
  return off <= painted * ROUGH_EDGES;
}

/** Whether two pixels look different on the ground: the more transparent a pixel is, the less its colour counts. */
function isVisiblyOff(p: number, q: number): boolean {
  const alphaP = p >>> 24;
  const alphaQ = q >>> 24;
  if (Math.abs(alphaP - alphaQ) > VISIBLE) return true;
  for (let shift = 0; shift < 24; shift += 8) {
    const difference = ((p >>> shift) & 255) * alphaP - ((q >>> shift) & 255) * alphaQ;
    if (Math.abs(difference) > VISIBLE * 255) return true;
  }
  return false;
}
