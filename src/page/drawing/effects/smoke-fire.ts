import type { Effect } from '../../../match/world/records/effects';
import { clock } from '../../../match/world/state';
import { disc, seg } from '../brush';
import { ctxGrad } from '../gradients';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import type { EffectPainter } from './painter';
import { addSoftDisc, DISC_R, DISC_SIDE, drawSoftDisc, type SoftDisc, stampDisc } from './soft-discs';
import { drawSoftRing, type SoftRing } from './soft-rings';

/* Smoke, flames, and the bursts of robot dogs and splitting missiles. Puffs have one baked picture for each shade. */

// ---------------------------------------------------------------- puffs

/** A disc of smoke with a paler one on its lit side. It begins at `grey` and gets lighter by `paling` over its life. */
interface PuffArt {
  grey: number;
  paling: number;
  alpha: number;
  /**
   * The paler disc: how much lighter it is, its opacity, its radius, and its shift up and right. The last two are in
   * radii of the puff.
   */
  lit?: { lighter: number; alpha: number; size: number; shift: number };
  /** Baked pictures by shade, made when first needed. */
  shades: Picture[];
}

const SMOKE: PuffArt = {
  grey: 95,
  paling: 65,
  alpha: 0.32,
  lit: { lighter: 30, alpha: 0.15, size: 0.55, shift: 0.2 },
  shades: [],
};
const BUILDING_SMOKE: PuffArt = {
  grey: 40,
  paling: 50,
  alpha: 0.4,
  lit: { lighter: 25, alpha: 0.15, size: 0.5, shift: 0.3 },
  shades: [],
};
const EXHAUST: PuffArt = { grey: 45, paling: 70, alpha: 0.72, shades: [] };
whenPicturesAreLost(() => {
  for (const { shades } of [SMOKE, BUILDING_SMOKE, EXHAUST]) shades.length = 0;
});

export const drawSmoke: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const r = (5 + 26 * p) * (ef.fxScale ?? 1);
  stampPuff(ctx, SMOKE, p, sx + ef.dx * ef.age, sy + ef.dy * ef.age, r, Math.min(1, 2.5 * ef.age) * q);
};

export const drawBuildingSmoke: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const r = (ef.smokeSize ?? 0) + 12 * p;
  stampPuff(ctx, BUILDING_SMOKE, p, sx + ef.dx * ef.age, sy + ef.dy * ef.age, r, Math.min(1, 3 * ef.age) * q);
};

/** Seconds for which a fresh puff has a dark middle. */
const DARK_SECONDS = 0.7 / 3;
const SOOT: SoftDisc = { rgb: '30,30,35' };

export const drawExhaust: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const { age } = ef;
  const x = sx + 0.5 * ef.dx * age;
  const y = sy + 0.5 * ef.dy * age;
  const r = 2 + 7 * p;
  const shown = Math.min(1, 5 * age);
  stampPuff(ctx, EXHAUST, p, x, y, r, shown * q);
  if (age >= DARK_SECONDS) return;
  drawSoftDisc(ctx, SOOT, x, y, 0.5 * r, shown * (1 - age / DARK_SECONDS) * 0.55);
};

/** How many pictures a puff goes through while it pales; the eye can't tell one from the next. */
const SHADES = 16;

function stampPuff(ctx: Surface2D, art: PuffArt, p: number, x: number, y: number, r: number, alpha: number): void {
  const shade = Math.floor(p * SHADES);
  stampDisc(ctx, (art.shades[shade] ??= bakePuff(art, shade / SHADES)), x, y, r, alpha);
}

function bakePuff({ grey, paling, alpha, lit }: PuffArt, p: number): Picture {
  const { picture, ctx } = makePicture(DISC_SIDE, DISC_SIDE);
  const g = Math.floor(grey + paling * p);
  const half = DISC_SIDE / 2;
  addSoftDisc(ctx, `${g},${g},${g}`, alpha, half, half, DISC_R);
  if (lit) {
    const l = g + lit.lighter;
    const shift = lit.shift * DISC_R;
    addSoftDisc(ctx, `${l},${l},${l}`, lit.alpha, half + shift, half - shift, lit.size * DISC_R);
  }
  return picture;
}

const DUST: SoftDisc = { rgb: '175,150,105' };

export const drawDustCloud: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const { age } = ef;
  const shown = 0.3 * Math.min(1, 5 * age) * q;
  drawSoftDisc(ctx, DUST, sx + 0.4 * ef.dx * age, sy + 0.25 * ef.dy * age, 3 + 20 * p, shown);
};

// ---------------------------------------------------------------- flames

/** How many pictures a flame goes through while it reddens. */
const FLAMES = 24;
/** Two flames that mirror each other, so that several flames in one fire don't all look the same. */
const flames: [Picture[], Picture[]] = [[], []];
whenPicturesAreLost(() => {
  for (const pictures of flames) pictures.length = 0;
});

/** The fire flickers even while the match is paused. */
export const drawFire: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const flicker = 0.3 * Math.sin(14 * clock.animTick + (ef.flickerSeed ?? 0));
  const r = (5 + 3 * ef.seed) * (0.7 + flicker) * q * (ef.fxScale ?? 1);
  if (r <= 0) return;
  const side = ef.seed < Math.PI ? 0 : 1;
  const step = Math.ceil(q * FLAMES);
  const baked = step / FLAMES;
  const picture = (flames[side][step] ??= bakeFlame(baked, side === 0 ? 1 : -1));
  // Corrects the opacity, so that the steps between pictures don't show.
  stampDisc(ctx, picture, sx + ef.dx * ef.age, sy + ef.dy * ef.age, Math.max(0.5, r), (q / baked) ** 2);
};

/** The lumps that make up a flame's ragged, pointed shape: x, y and radius of each, in radii of the flame's disc. */
const LICKS = [
  [0, 0.28, 0.62],
  [-0.4, 0.42, 0.36],
  [0.42, 0.34, 0.36],
  [-0.24, -0.16, 0.44],
  [0.2, -0.32, 0.36],
  [-0.05, -0.6, 0.3],
  [0.03, -0.86, 0.2],
] as const;

function bakeFlame(q: number, mirror: 1 | -1): Picture {
  const half = DISC_SIDE / 2;
  // The lumps become one picture first, which is then made translucent: otherwise their overlaps would show.
  const body = makePicture(DISC_SIDE, DISC_SIDE);
  const colour = `255,${Math.floor(60 + 130 * q)},0`;
  for (const [x, y, r] of LICKS) {
    addSoftDisc(body.ctx, colour, 0.75, half + mirror * x * DISC_R, half + y * DISC_R, r * DISC_R);
  }
  const { picture, ctx } = makePicture(DISC_SIDE, DISC_SIDE);
  ctx.globalAlpha = 0.9 * q * q;
  ctx.drawImage(body.picture, 0, 0);
  ctx.globalAlpha = 1;
  addSoftDisc(ctx, '255,235,100', 0.55 * q * q, half, half + 0.25 * DISC_R, 0.45 * DISC_R);
  return picture;
}

// ---------------------------------------------------------------- bursts

/** The shimmering ring widens to this radius, px. */
const DISTORTION_PX = 110;
/** The colours that the outer ring goes through, and those of the rings inside. */
const SHIMMER: readonly SoftRing[] = Array.from({ length: 8 }, (_, i) => ({
  rgb: `${Math.floor(255 - 7.5 * i)},${Math.floor(230 - 10 * i)},${Math.floor(180 + 7.5 * i)}`,
}));
const SHEEN: SoftRing = { rgb: '255,255,240' };
const ECHO: SoftRing = { rgb: '220,215,195' };

export const drawDistortion: EffectPainter = (ctx, _ef, sx, sy, p, q) => {
  const r = DISTORTION_PX * p;
  const width = 18 * (1 - 0.4 * p);
  drawSoftRing(ctx, SHIMMER[Math.floor(p * SHIMMER.length)], width, 0.35 * q * q, sx, sy, r);
  drawSoftRing(ctx, SHEEN, 0.5 * width, 0.25 * q ** 3, sx, sy, 0.88 * r);
  for (let i = 1; i <= 3; i++) {
    const inner = r - 6 * i * q;
    if (inner >= 2) drawSoftRing(ctx, ECHO, (3 - i) * q + 1, (0.08 * q * q) / i, sx, sy, inner);
  }
  if (p < 0.4) drawBloom(ctx, sx, sy, Math.round(0.6 * r), 1 - p / 0.4);
};

function drawBloom(ctx: Surface2D, sx: number, sy: number, r: number, b: number): void {
  ctx.save();
  ctx.translate(sx, sy);
  ctx.globalAlpha = 0.15 * b * b;
  const bloom = ctxGrad(ctx, `distortionBloom:${r}`, () => {
    const gradient = ctx.createRadialGradient(0, 0, 0, 0, 0, r);
    gradient.addColorStop(0, 'rgb(255,240,200)');
    gradient.addColorStop(0.6, 'rgba(255,220,150,0.3)');
    gradient.addColorStop(1, 'rgba(255,200,100,0)');
    return gradient;
  });
  disc(ctx, bloom, 0, 0, r);
  ctx.restore();
}

/** Where the warheads of a splitting missile go, in radians off its course: nuclear ones red, the others amber. */
const NUCLEAR_STREAKS = [-0.42, 0, 0.42] as const;
const PLAIN_STREAKS = [-0.95, -0.65, -0.35, 0.35, 0.65, 0.95] as const;
/** How long the flash and the streaks last, in seconds. */
const SPLIT_FLASH = 0.28;
const SPLIT_STREAKS = 0.7;
const SPLIT_WAVE: SoftRing = { rgb: '150,235,255' };

export const drawMissileSplit: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  if (ef.age < SPLIT_FLASH) drawSplitFlash(ctx, sx, sy, ef.age / SPLIT_FLASH);
  drawSoftRing(ctx, SPLIT_WAVE, 1 + 3 * q, 0.85 * q * q, sx, sy, 16 + 120 * Math.sqrt(p));
  if (ef.age < SPLIT_STREAKS) drawWarheadStreaks(ctx, ef, sx, sy, ef.age / SPLIT_STREAKS);
};

function drawSplitFlash(ctx: Surface2D, sx: number, sy: number, f: number): void {
  const r = 12 + 46 * f;
  const flash = ctx.createRadialGradient(sx, sy, 0, sx, sy, r);
  flash.addColorStop(0, '#fff');
  flash.addColorStop(0.35, 'rgba(200,245,255,0.85)');
  flash.addColorStop(1, 'rgba(40,190,240,0)');
  ctx.globalAlpha = 1 - f * f;
  disc(ctx, flash, sx, sy, r);
}

function drawWarheadStreaks(ctx: Surface2D, ef: Effect, sx: number, sy: number, f: number): void {
  const course = ef.angle ?? 0;
  const length = 18 + 80 * Math.sqrt(f);
  ctx.globalAlpha = 0.95 * (1 - f);
  ctx.lineCap = 'round';
  for (const off of NUCLEAR_STREAKS) drawStreak(ctx, 'rgb(255,70,40)', 2.6, sx, sy, course + off, length);
  for (const off of PLAIN_STREAKS) drawStreak(ctx, 'rgb(255,190,70)', 1.6, sx, sy, course + off, length);
  ctx.lineCap = 'butt';
}

function drawStreak(
  ctx: Surface2D,
  colour: string,
  width: number,
  sx: number,
  sy: number,
  angle: number,
  length: number,
): void {
  const dx = Math.cos(angle) * length;
  const dy = Math.sin(angle) * length;
  seg(ctx, colour, width, sx + 0.35 * dx, sy + 0.35 * dy, sx + dx, sy + dy);
}
