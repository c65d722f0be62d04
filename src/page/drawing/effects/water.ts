import { fraction } from '../../../match/world/numbers';
import { disc, oval } from '../brush';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import type { EffectPainter } from './painter';
import { addSoftDisc, drawSoftDisc, drawSoftOval, type SoftDisc, stamp } from './soft-discs';
import { drawSoftRing, type SoftRing } from './soft-rings';

/* Splashes, torpedoes in the water, and blood in the air. */

/** Splashes of at least this size have a third ring, a higher column and mist. */
const BIG_SPLASH = 1.6;

const TROUGH: SoftRing = { rgb: '15,50,90' };
const RIPPLE: SoftRing = { rgb: '190,225,255' };
const CROWN: SoftRing = { rgb: '250,253,255' };
const CHURNED: SoftDisc = { rgb: '232,245,255' };
const MIST: SoftDisc = { rgb: '225,238,250' };

/** A splash in the water: rings spread, a column rises and falls back, and drops fly. */
export const drawSplash: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const S = ef.size ?? 1;
  const big = S >= BIG_SPLASH;
  if (p < 0.4) drawSoftRing(ctx, TROUGH, 2.2 * S, 0.28 * (1 - p / 0.4), sx, sy, (4 + 10 * p) * S);
  for (let i = 0; i < (big ? 3 : 2); i++) {
    const rp = p - 0.12 * i;
    if (rp <= 0) continue;
    const alpha = 0.5 * (1 - rp) ** 1.4 * (1 - 0.22 * i);
    drawSoftRing(ctx, RIPPLE, Math.max(0.8, (1.6 - rp) * S), alpha, sx, sy, (3 + 26 * rp) * S);
  }
  drawSoftOval(ctx, CHURNED, sx, sy, (5 + 3 * p) * S, (3.4 + 2 * p) * S, 0.42 * q * q + 0.05 * q);
  if (p < 0.38) drawCrown(ctx, sx, sy, p / 0.38, S);
  drawColumn(ctx, sx, sy, p, S, big ? 34 : 24);
  drawDrops(ctx, ef.seed, sx, sy, ef.age, p, S, big ? 12 : 7);
  if (big && p > 0.15) {
    const m = (p - 0.15) / 0.85;
    const alpha = 0.22 * (1 - m) * Math.min(1, 4 * m);
    drawSoftOval(ctx, MIST, sx, sy - (8 + 14 * m) * S, (10 + 12 * m) * S, (6 + 7 * m) * S, alpha);
  }
};

function drawCrown(ctx: Surface2D, sx: number, sy: number, c: number, S: number): void {
  const width = Math.max(1, 2.2 * S * (1 - 0.5 * c));
  drawSoftRing(ctx, CROWN, width, 0.85 * (1 - c), sx, sy - 3 * c * S, (3.5 + 5 * c) * S, (2.2 + 3 * c) * S);
}

function drawColumn(ctx: Surface2D, sx: number, sy: number, p: number, S: number, peak: number): void {
  const c = Math.min(1, p / 0.58);
  const h = Math.sin(Math.PI * c) * peak * S;
  if (h > 0.5) drawSpray(ctx, sx, sy, (4.4 + 3.6 * p) * S, h, 1 - p * p);
}

let spray: Picture | null = null;
whenPicturesAreLost(() => void (spray = null));

/** Draws a column of water with its foot at (`x`, `y`); `half` is half its width. */
function drawSpray(ctx: Surface2D, x: number, y: number, half: number, height: number, alpha: number): void {
  stamp(ctx, (spray ??= bakeSpray()), x, y - 0.45 * height, half, 0.6 * height, alpha);
}

/**
 * The soft discs that form the column, from its foot up: x, y and radius. For y, 1 is half the picture's height; for
 * the others, half its width.
 */
const SPRAY = [
  [0, 0.72, 0.56],
  [-0.06, 0.5, 0.44],
  [0.05, 0.28, 0.38],
  [-0.03, 0.05, 0.38],
  [0.06, -0.18, 0.4],
  [-0.1, -0.38, 0.42],
  [0.22, -0.48, 0.32],
  [-0.34, -0.56, 0.26],
  [0.02, -0.66, 0.3],
  [0.46, -0.66, 0.2],
  [-0.16, -0.82, 0.2],
] as const;
const SPRAY_SIDE = 64;

function bakeSpray(): Picture {
  const { picture, ctx } = makePicture(SPRAY_SIDE, 2 * SPRAY_SIDE);
  const half = SPRAY_SIDE / 2;
  for (const [x, y, r] of SPRAY) addSoftDisc(ctx, '238,247,255', 0.55, half * (1 + x), 2 * half * (1 + y), half * r);
  return picture;
}

/** Each drop flies in an arc until it is back at the water. Its height is drawn shortened, as seen from above. */
function drawDrops(
  ctx: Surface2D,
  seed: number,
  sx: number,
  sy: number,
  t: number,
  p: number,
  S: number,
  count: number,
): void {
  const gravity = 180 * S;
  for (let i = 0; i < count; i++) {
    const a = seed + (2 * Math.PI * i) / count + 0.4 * Math.sin(3 * seed + i);
    const out = (18 + 22 * fraction(seed * (i + 3))) * S * t;
    const z = (55 + 45 * fraction(seed * (i + 7))) * S * t - (gravity * t * t) / 2;
    if (z < 0) continue;
    ctx.globalAlpha = 0.85 * Math.min(1, z / (6 * S)) * (1 - 0.5 * p);
    const r = (0.9 + 0.9 * fraction(seed * i)) * S * 0.9;
    disc(ctx, 'rgb(240,250,255)', sx + Math.cos(a) * out, sy + 0.5 * Math.sin(a) * out - 0.28 * z, r);
  }
}

/** A patch of foam on a torpedo's path. */
export const drawTorpedoWake: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const r = (ef.size ?? 1.5) * (1 + 1.4 * p);
  ctx.globalAlpha = 0.5 * q;
  oval(ctx, 'rgb(214,236,250)', sx, sy, 1.6 * r, 0.75 * r, ef.angle ?? 0);
  ctx.globalAlpha = 0.85 * q;
  for (let i = 0; i < 2; i++) {
    const a = ef.seed + 2.6 * i;
    disc(ctx, '#fff', sx + 0.9 * r * Math.cos(a), sy + 0.45 * r * Math.sin(a), 0.35 + 0.55 * q);
  }
};

const DEPTH: SoftDisc = { rgb: '20,52,72' };
const FLASH: SoftDisc = { rgb: '255,236,190' };

/** A torpedo's explosion under water. */
export const drawTorpedoPlume: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const S = ef.size ?? 1;
  drawSoftOval(ctx, DEPTH, sx, sy, (6 + 12 * p) * S, (4 + 8 * p) * S, 0.45 * q);
  if (p < 0.16) {
    const f = 1 - p / 0.16;
    drawSoftDisc(ctx, FLASH, sx, sy, (3 + 4 * f) * S, 0.9 * f);
  }
  drawSoftRing(ctx, RIPPLE, 1.6, 0.8 * q * q, sx, sy, (4 + 14 * p) * S, (2.5 + 9 * p) * S);

  const k = Math.sin(Math.PI * Math.min(1, 1.25 * p)) * 16 * S;
  drawSpray(ctx, sx, sy, 4.4 * S * (0.6 + 0.4 * q), k, 0.9 * q);
  const d = (2 + 9 * p) * S;
  ctx.globalAlpha = 0.9 * q;
  for (let i = 0; i < 6; i++) {
    const a = ef.seed + 1.047 * i;
    const lift = k * (0.35 + 0.1 * (i % 3));
    const r = (0.6 + 0.9 * q) * S;
    disc(ctx, 'rgb(240,250,255)', sx + d * Math.cos(a), sy + 0.5 * d * Math.sin(a) - lift, r);
  }
};

const BLOOD: SoftDisc = { rgb: '150,18,18' };
const DARK_BLOOD: SoftDisc = { rgb: '105,8,8' };

export const drawBloodMist: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const r = (ef.size ?? 12) * (0.45 + 0.75 * (1 - q * q));
  const y = sy - 6 * p;
  drawSoftDisc(ctx, BLOOD, sx, y, r, 0.38 * q);
  const x = sx + 0.35 * r * Math.cos(ef.seed);
  drawSoftDisc(ctx, DARK_BLOOD, x, y + 0.25 * r * Math.sin(ef.seed), 0.6 * r, 0.28 * q);
};

export const drawBlood: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const r = (ef.size ?? 2) * q;
  ctx.globalAlpha = 0.9 * q;
  disc(ctx, 'rgb(160,20,20)', sx, sy, r);
  disc(ctx, 'rgb(100,5,5)', sx, sy, 0.5 * r);
};
