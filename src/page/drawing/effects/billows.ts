import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import { bhash } from './blast-art';
import { FAINT, stamp } from './soft-discs';

/* Rolling smoke, for clouds that are too large for plain soft discs. A few puffs are baked for each kind of smoke. */

/** Smoke of one kind: red, green and blue of its lit, middle and shaded parts. */
interface Smoke {
  lit: string;
  middle: string;
  shaded: string;
  /** Baked when first needed. */
  puffs: Picture[];
}

export const PALE_SMOKE: Smoke = { lit: '248,246,242', middle: '230,226,221', shaded: '138,133,129', puffs: [] };
export const SOOTY_SMOKE: Smoke = { lit: '126,116,106', middle: '88,79,71', shaded: '34,30,27', puffs: [] };
export const FALLOUT_SMOKE: Smoke = { lit: '150,240,90', middle: '70,190,50', shaded: '16,84,20', puffs: [] };

whenPicturesAreLost(() => {
  for (const { puffs } of [PALE_SMOKE, SOOTY_SMOKE, FALLOUT_SMOKE]) puffs.length = 0;
});

const KINDS = 5;

/**
 * Draws the puff of particle `i` around a point; neighbours get different pictures. A puff isn't baked before it can be
 * seen: a cloud's puffs appear one after the other, so the baking is spread over several frames.
 */
export function drawBillow(
  ctx: Surface2D,
  smoke: Smoke,
  i: number,
  x: number,
  y: number,
  r: number,
  alpha: number,
): void {
  if (alpha < FAINT) return;
  const kind = i % KINDS;
  stamp(ctx, (smoke.puffs[kind] ??= bakePuff(smoke, kind)), x, y, r, r, alpha);
}

/** Bakes the puffs that are still missing. */
export function bakeBillows(smoke: Smoke): void {
  for (let kind = 0; kind < KINDS; kind++) smoke.puffs[kind] ??= bakePuff(smoke, kind);
}

const SIDE = 256;
const HEADS = 22;

/** Many round heads of smoke, the lower ones in front, each lit from above; the puff thins out towards its rim. */
function bakePuff(smoke: Smoke, kind: number): Picture {
  const { picture, ctx } = makePicture(SIDE, SIDE);
  const half = SIDE / 2;
  ctx.fillStyle = `rgba(${smoke.shaded},0.6)`;
  ctx.fillRect(0, 0, SIDE, SIDE);
  for (let i = 0; i < HEADS; i++) {
    const height = (2 * i) / (HEADS - 1) - 1;
    const width = Math.sqrt(1 - height * height);
    const x = half * (1 + 0.66 * width * (2 * bhash(kind, i + 1) - 1));
    addHead(ctx, smoke, x, half * (1 + 0.6 * height), half * (0.24 + 0.3 * bhash(kind, i + 50)));
  }
  const rim = ctx.createRadialGradient(half, half, 0.45 * half, half, half, half);
  rim.addColorStop(0, '#000');
  rim.addColorStop(0.55, 'rgba(0,0,0,0.7)');
  rim.addColorStop(1, 'rgba(0,0,0,0)');
  ctx.globalCompositeOperation = 'destination-in';
  ctx.fillStyle = rim;
  ctx.fillRect(0, 0, SIDE, SIDE);
  return picture;
}

function addHead(ctx: Surface2D, { lit, middle, shaded }: Smoke, x: number, y: number, r: number): void {
  const head = ctx.createRadialGradient(x - 0.16 * r, y - 0.36 * r, 0, x, y, r);
  head.addColorStop(0, `rgba(${lit},0.85)`);
  head.addColorStop(0.35, `rgba(${middle},0.7)`);
  head.addColorStop(1, `rgba(${shaded},0)`);
  ctx.fillStyle = head;
  ctx.fillRect(x - r, y - r, 2 * r, 2 * r);
}
