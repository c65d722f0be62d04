import type { Effect } from '../../../match/world/records/effects';
import type { Surface2D } from '../types';
import type { EffectPainter } from './painter';
import { drawSoftDisc, type SoftDisc } from './soft-discs';

/* Flares and chaff. Every position is computed from the effect's age, so nothing has to be moved or stored. */

// ---------------------------------------------------------------- flares

/** How fast the air slows a pellet, per second, and how far the pellet has fallen after one second, px. */
const FLARE_DRAG = 1.4;
const FLARE_SAG = 9;
/** The smoke covers this many seconds of a pellet's path. */
const SMOKE_SECONDS = 1.2;

const HALOS: readonly { art: SoftDisc; r: number; alpha: number }[] = [
  { art: { rgb: '255,110,20' }, r: 19, alpha: 0.1 },
  { art: { rgb: '255,150,40' }, r: 13, alpha: 0.16 },
  { art: { rgb: '255,200,100' }, r: 8, alpha: 0.35 },
];
const EMBER: SoftDisc = { rgb: '255,240,200' };
const WHITE: SoftDisc = { rgb: '255,255,255' };

export const drawFlare: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const { age } = ef;
  const x = flareX(ef, sx, age);
  const y = flareY(ef, sy, age);
  drawFlareSmoke(ctx, ef, sx, sy, q);
  const burn = p < 0.7 ? 1 : (1 - p) / 0.3;
  const flicker = 0.8 + 0.2 * Math.sin(42 * age + ef.seed);
  ctx.globalCompositeOperation = 'lighter';
  for (const { art, r, alpha } of HALOS) drawSoftDisc(ctx, art, x, y, r * flicker, alpha * burn * flicker);
  drawSoftDisc(ctx, EMBER, x, y, 4.5, 0.85 * burn);
  ctx.globalCompositeOperation = 'source-over';
  drawSoftDisc(ctx, WHITE, x, y, 3, burn);
};

function flareX(ef: Effect, sx: number, t: number): number {
  return sx + (ef.vx * (1 - Math.exp(-FLARE_DRAG * t))) / FLARE_DRAG;
}

function flareY(ef: Effect, sy: number, t: number): number {
  return sy + (ef.vy * (1 - Math.exp(-FLARE_DRAG * t))) / FLARE_DRAG + FLARE_SAG * t * t;
}

/** Enough puffs to make one ribbon, which widens and thins out behind the pellet. */
const PUFFS = 10;
const SMOKE: SoftDisc = { rgb: '225,225,230' };

function drawFlareSmoke(ctx: Surface2D, ef: Effect, sx: number, sy: number, q: number): void {
  const lasts = Math.min(ef.age, SMOKE_SECONDS);
  for (let i = 0; i < PUFFS; i++) {
    const old = (i + 0.5) / PUFFS;
    const t = ef.age - lasts * old;
    drawSoftDisc(ctx, SMOKE, flareX(ef, sx, t), flareY(ef, sy, t), 2.4 + 2.4 * old, 0.45 * q * (1 - old));
  }
}

// ---------------------------------------------------------------- chaff

const CHAFF_DRAG = 1.6;
const CHAFF_SAG = 6;
const GLINTS = 24;
/** Steps of brightness that a strip of chaff goes through while it turns. */
const TWINKLES = 32;

const HAZE: SoftDisc = { rgb: '190,196,205' };

export const drawChaff: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const t = Math.max(0, ef.age);
  const drift = (1 - Math.exp(-CHAFF_DRAG * t)) / CHAFF_DRAG;
  const x = sx + ef.vx * drift;
  const y = sy + ef.vy * drift + CHAFF_SAG * t * t;
  const spread = 34 * (1 - Math.exp(-2.4 * t));
  drawSoftDisc(ctx, HAZE, x, y, 0.8 * spread + 3, 0.1 * q);
  chaffNoise = (ef.seed * 9301 + 49297) % 233280;
  for (let i = 0; i < GLINTS; i++) {
    const angle = 2 * Math.PI * nextChaffNoise();
    const far = Math.sqrt(nextChaffNoise()) * spread;
    const phase = 2 * Math.PI * nextChaffNoise();
    const fall = 8 * t * nextChaffNoise();
    const twinkle = 0.5 + 0.5 * Math.sin(26 * t + phase);
    ctx.globalAlpha = (0.45 + 0.55 * twinkle) * q;
    ctx.fillStyle = chaffColour(Math.round(twinkle * TWINKLES));
    ctx.fillRect(x + Math.cos(angle) * far - 0.9, y + Math.sin(angle) * far + fall - 0.9, 1.8, 1.8);
  }
};

/** The noise starts from the cloud's seed in every frame, so that each strip stays where it is. */
let chaffNoise = 0;

function nextChaffNoise(): number {
  chaffNoise = (chaffNoise * 9301 + 49297) % 233280;
  return chaffNoise / 233280;
}

const chaffColours: string[] = [];

function chaffColour(step: number): string {
  const w = step / TWINKLES;
  return (chaffColours[step] ??=
    `rgb(${Math.floor(205 + 50 * w)},${Math.floor(210 + 45 * w)},${Math.floor(220 + 35 * w)})`);
}
