import type { Effect, SparkParticle } from '../../../match/world/records/effects';
import { view } from '../../../match/world/state';
import { artRand } from '../art-noise';
import type { Surface2D } from '../types';
import { askForPicture, drawKept, keepPicture, keptDensity, keptPicture, SCALES } from './kept-pictures';
import type { EffectPainter } from './painter';

/* Bursts of hot sparks. A fight has hundreds at once, so most of them share the pictures of a few models. */

/** A spark effect, or one of the models whose pictures the effects share. */
type Burst = Pick<Effect, 'particles' | 'seed' | 'age' | 'fxScale'>;

/** How many bursts are models for all others, and how many moments of each are kept as pictures. */
const MODELS = 16;
const MOMENTS = 30;
/** Seconds that a burst lasts. */
const LIFE = 0.5;

/** The models, taken from the first bursts, and the one being drawn. */
const models: SparkParticle[][] = [];
const model: Burst = { particles: undefined, seed: 0, age: 0, fxScale: undefined };

export const drawSpark: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  if (!ef.particles) return;
  if (ef.fxScale !== undefined) {
    drawBurst(ctx, ef, sx, sy, q);
    return;
  }
  const moment = Math.min(MOMENTS - 1, Math.floor(p * MOMENTS));
  model.seed = Math.floor((ef.seed / (2 * Math.PI)) * MODELS);
  model.particles = models[model.seed] ??= ef.particles.map((particle) => ({ ...particle }));
  model.age = (moment / MOMENTS) * LIFE;
  drawModel(ctx, sx, sy, moment);
};

/** The greatest speeds at which grains leave, px/s, and the margin for their glow, px. */
const OUTWARDS = 90;
const UPWARDS = 140;
const DOWNWARDS = 70;
const MARGIN = 4;

function drawModel(ctx: Surface2D, x: number, y: number, moment: number): void {
  const { seed, age } = model;
  const scale = Math.round(keptDensity() * SCALES);
  const id = (scale * MODELS + seed) * MOMENTS + moment;
  const fallen = (SPARK_GRAVITY / 2) * age * age;
  const top = fallen - UPWARDS * age - MARGIN;
  const bottom = Math.min(SPARK_DROP, fallen + DOWNWARDS * age) + MARGIN;
  const reach = OUTWARDS * age + MARGIN;
  let picture = keptPicture(models, id);
  if (!picture && askForPicture(models, id, (2 * reach * scale) / SCALES, ((bottom - top) * scale) / SCALES)) {
    picture = keepModel(id, scale / SCALES, reach, top, bottom, moment);
  }
  if (!picture) {
    drawBurst(ctx, model, x, y, 1 - moment / MOMENTS);
    return;
  }
  ctx.globalAlpha = 1;
  drawKept(ctx, picture, x, y + (top + bottom) / 2);
}

function keepModel(
  id: number,
  scale: number,
  reach: number,
  top: number,
  bottom: number,
  moment: number,
): ImageBitmap | undefined {
  return keepPicture(models, id, 2 * reach * scale, (bottom - top) * scale, (ctx) => {
    ctx.scale(scale, scale);
    drawBurst(ctx, model, reach, -top, 1 - moment / MOMENTS);
  });
}

// ---------------------------------------------------------------- grain by grain

/** Gravity in px/s², and how far below the burst the ground lies, in px. */
const SPARK_GRAVITY = 120;
const SPARK_DROP = 30;
/** Seconds of flight that a grain's streak covers, and that the fainter tail behind the streak covers. */
const GRAIN_SECONDS = 0.028;
const TAIL_SECONDS = 0.026;
const TAIL_ALPHA = 0.2;
const GRAIN_ALPHA = 1.35;
const GLOW_ALPHA = 0.42;
/** Fainter tails and glows aren't drawn: they can't be seen, and tails take as long to draw as the grains. */
const FAINT = 0.04;

/**
 * All grains of a burst are equally hot, so they are drawn together as one path, which is fast. Each grain is a bright
 * streak in a fainter glow.
 */
function drawBurst(ctx: Surface2D, burst: Burst, sx: number, sy: number, q: number): void {
  const { age } = burst;
  const scale = burst.fxScale ?? 1;
  const fall = (SPARK_GRAVITY * scale) / 2;
  const floor = sy + SPARK_DROP * scale;
  const grainStart = Math.max(0, age - GRAIN_SECONDS);
  if (grainStart > 0 && TAIL_ALPHA * q > FAINT) {
    ctx.globalAlpha = TAIL_ALPHA * q;
    strokeFlights(ctx, burst, sx, sy, fall, floor, Math.max(0, grainStart - TAIL_SECONDS), grainStart, 0.9);
  }
  const width = 2 * (1.2 + 0.8 * heatAt(age));
  if (GLOW_ALPHA * q > FAINT) {
    ctx.globalAlpha = GLOW_ALPHA * q;
    drawGlow(ctx, burst, sx, sy, fall, floor, width / 2);
  }
  // A line one pixel wide is much faster to draw. Its opacity makes up for the difference in width.
  const grainWidth = 0.45 * width;
  const drawnWidth = view.camZoom > 1 ? grainWidth : 1;
  ctx.globalAlpha = Math.min(1, (GRAIN_ALPHA * q * grainWidth) / drawnWidth);
  strokeFlights(ctx, burst, sx, sy, fall, floor, grainStart, age, drawnWidth);
  if (q > 0.4) drawLandings(ctx, burst, sx, sy, q, fall, floor);
}

/** Draws the path of every grain between two moments of its flight. */
function strokeFlights(
  ctx: Surface2D,
  burst: Burst,
  sx: number,
  sy: number,
  fall: number,
  floor: number,
  from: number,
  to: number,
  width: number,
): void {
  ctx.strokeStyle = heatColour(from);
  ctx.lineWidth = width;
  ctx.beginPath();
  for (const { vx, vy } of burst.particles!) {
    ctx.moveTo(sx + vx * from, aboveFloor(sy + vy * from + fall * from * from, floor));
    ctx.lineTo(sx + vx * to, aboveFloor(sy + vy * to + fall * to * to, floor));
  }
  ctx.stroke();
}

/** A grain that hits the ground bounces up again, slower than before. */
function aboveFloor(y: number, floor: number): number {
  return y > floor ? floor - 0.3 * (y - floor) : y;
}

function drawGlow(ctx: Surface2D, burst: Burst, sx: number, sy: number, fall: number, floor: number, r: number): void {
  const { age } = burst;
  ctx.fillStyle = heatColour(age);
  ctx.beginPath();
  for (const { vx, vy } of burst.particles!) {
    const x = sx + vx * age;
    const y = aboveFloor(sy + vy * age + fall * age * age, floor);
    ctx.moveTo(x + r, y);
    ctx.arc(x, y, r, 0, 2 * Math.PI);
  }
  ctx.fill();
}

function drawLandings(
  ctx: Surface2D,
  burst: Burst,
  sx: number,
  sy: number,
  q: number,
  fall: number,
  floor: number,
): void {
  const { age, particles } = burst;
  ctx.globalAlpha = 0.4 * q;
  ctx.fillStyle = 'rgb(255,200,60)';
  for (let i = 0; i < particles!.length; i++) {
    const { vx, vy } = particles![i];
    if (sy + vy * age + fall * age * age <= floor) continue;
    const x = sx + vx * age + 3 * ((i % 3) - 1);
    ctx.fillRect(x - 0.5, floor - 3 * artRand(Math.floor(burst.seed * 1e9) + i, Math.floor(60 * age))() - 0.5, 1, 1);
  }
}

/** 1 for a new spark, 0 for a cold one. */
function heatAt(age: number): number {
  return Math.max(0, Math.min(1, 1 - 1.8 * age));
}

/** The colours of cooling metal by their green level. */
const heatColours: string[] = [];

function heatColour(age: number): string {
  const heat = heatAt(age);
  const green = Math.floor(255 * heat * heat);
  return (heatColours[green] ??= `rgb(255,${green},${Math.floor(80 * heat ** 3)})`);
}
