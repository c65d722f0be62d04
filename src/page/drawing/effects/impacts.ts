import type { Effect } from '../../../match/world/records/effects';
import { view } from '../../../match/world/state';
import { box, seg } from '../brush';
import { _artRand } from '../shared';
import type { Surface2D } from '../types';
import type { EffectPainter } from './painter';
import { drawSoftDisc, type SoftDisc } from './soft-discs';
import { ring } from './strokes';

/* Shots that arrive: puffs, sparks and the pressure ring of a blast. */

const MIST: SoftDisc = { rgb: '180,40,40' };
const WOUND: SoftDisc = { rgb: '220,80,60' };
const FLECK: SoftDisc = { rgb: '140,60,50' };

export const drawSniperImpact: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const grown = 1 + 3 * p;
  const shown = 0.7 * q * q;
  drawSoftDisc(ctx, MIST, sx, sy, 4 * grown, 0.6 * shown);
  const noise = artNoise(ef, 0);
  const x = sx + 2 * (noise() - 0.5);
  drawSoftDisc(ctx, WOUND, x, sy + 2 * (noise() - 0.5), 2 * grown, 0.5 * shown);
  if (p >= 0.5) return;
  for (let i = 0; i < 3; i++) {
    const angle = 7 * ef.seed + 2.1 * i;
    const far = 5 * grown * p;
    drawSoftDisc(ctx, FLECK, sx + Math.cos(angle) * far, sy + Math.sin(angle) * far, 1.5 * q, 0.4 * shown);
  }
};

/** The same for the same sixtieth of a second of the effect's life. */
function artNoise(ef: Effect, index: number): () => number {
  return _artRand(Math.floor(ef.seed * 1e9) + index, Math.floor(60 * ef.age));
}

const CLOTH: SoftDisc = { rgb: '176,160,132' };

/** A rifle bullet strikes a soldier: cloth and dust, back toward the shooter. */
export const drawRifleHit: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const back = ef.angle ?? ef.seed;
  const skew = ef.seed / (Math.PI * 2) - 0.5;
  for (let i = 0; i < 3; i++) {
    const angle = back + 0.9 * (i - 1) + 0.6 * skew;
    const far = p * (2.2 + 1.3 * i);
    const y = sy + Math.sin(angle) * far - 2.5 * p;
    drawSoftDisc(ctx, CLOTH, sx + Math.cos(angle) * far, y, 0.8 + p * (1.8 + 0.4 * i), 0.55 * q);
  }
  if (p < 0.25) {
    ctx.globalAlpha = 1 - p / 0.25;
    box(ctx, 'rgb(255,238,200)', sx - 0.6, sy - 0.6, 1.2, 1.2);
  }
  ctx.globalAlpha = 1;
};

const STRIKE: SoftDisc = { rgb: '255,230,160' };
const RIFLE_STREAKS = ['rgb(255,200,90)', 'rgb(255,170,90)', 'rgb(255,140,90)'] as const;

/** A rifle bullet strikes anything harder. */
export const drawRifleSpark: EffectPainter = (ctx, ef, sx, sy, p, q) => {
  const back = ef.angle ?? ef.seed;
  const skew = ef.seed / (Math.PI * 2) - 0.5;
  ctx.globalCompositeOperation = 'lighter';
  if (p < 0.3) {
    const f = 1 - p / 0.3;
    drawSoftDisc(ctx, STRIKE, sx, sy, 1.6 * f + 0.4, f);
  }
  ctx.globalAlpha = q;
  ctx.lineCap = 'round';
  const drop = 4 * p * p;
  for (let i = 0; i < 3; i++) {
    const angle = back + 0.75 * (i - 1) + 0.8 * skew;
    const outer = p * (7 + 2.5 * i);
    const inner = Math.max(0, outer - 2.6);
    const dx = Math.cos(angle);
    const dy = Math.sin(angle);
    seg(ctx, RIFLE_STREAKS[i], 0.7, sx + dx * inner, sy + dy * inner + drop, sx + dx * outer, sy + dy * outer + drop);
  }
  ctx.lineCap = 'butt';
  ctx.globalCompositeOperation = 'source-over';
  ctx.globalAlpha = 1;
};

// ---------------------------------------------------------------- a burst of hot sparks

/** px/s² down, and how far below the burst the ground lies. */
const SPARK_GRAVITY = 120;
const SPARK_DROP = 30;
/** Seconds of flight that a grain is drawn out to, and those that its fainter tail covers behind it. */
const GRAIN_SECONDS = 0.028;
const TAIL_SECONDS = 0.026;
const TAIL_ALPHA = 0.2;
const GRAIN_ALPHA = 1.35;
const GLOW_ALPHA = 0.42;
/** A thin line of this opacity can't be seen on the ground, and tails cost as much as the grains. */
const FAINT = 0.04;

/**
 * All twelve are equally hot, so what they have in common is one path: a fight strikes these by the dozen. Each is a
 * bright grain, drawn out along its flight, in a fainter glow; at two or three pixels a square can't be told from a
 * disc, which costs several times as much.
 */
export const drawSpark: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const { particles, age } = ef;
  if (!particles) return;
  const scale = ef.fxScale ?? 1;
  const fall = (SPARK_GRAVITY * scale) / 2;
  const floor = sy + SPARK_DROP * scale;
  const shown = q * q;
  const grainStart = Math.max(0, age - GRAIN_SECONDS);
  if (grainStart > 0 && TAIL_ALPHA * shown > FAINT) {
    ctx.globalAlpha = TAIL_ALPHA * shown;
    strokeFlights(ctx, ef, sx, sy, fall, floor, Math.max(0, grainStart - TAIL_SECONDS), grainStart, 0.9);
  }
  const width = 2 * (1.2 + 0.8 * heatAt(age));
  if (GLOW_ALPHA * shown > FAINT) {
    ctx.globalAlpha = GLOW_ALPHA * shown;
    drawGlow(ctx, ef, sx, sy, fall, floor, SQUARE_AS_DISC * width);
  }
  // A line of one pixel is drawn without working out its outline first; it is as much brighter as it is thinner.
  const grainWidth = 0.45 * width;
  const drawnWidth = view.camZoom > 1 ? grainWidth : 1;
  ctx.globalAlpha = Math.min(1, (GRAIN_ALPHA * shown * grainWidth) / drawnWidth);
  strokeFlights(ctx, ef, sx, sy, fall, floor, grainStart, age, drawnWidth);
  if (age < 0.6 * ef.maxLife) drawLandings(ctx, ef, sx, sy, q, fall, floor);
};

/** The way of every grain between two moments of its flight. */
function strokeFlights(
  ctx: Surface2D,
  ef: Effect,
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
  for (const { vx, vy } of ef.particles!) {
    ctx.moveTo(sx + vx * from, aboveFloor(sy + vy * from + fall * from * from, floor));
    ctx.lineTo(sx + vx * to, aboveFloor(sy + vy * to + fall * to * to, floor));
  }
  ctx.stroke();
}

/** A grain that meets the ground leaps up again, slower. */
function aboveFloor(y: number, floor: number): number {
  return y > floor ? floor - 0.3 * (y - floor) : y;
}

/** The side of a square that covers as much as a disc of width 1. */
const SQUARE_AS_DISC = Math.sqrt(Math.PI) / 2;

function drawGlow(ctx: Surface2D, ef: Effect, sx: number, sy: number, fall: number, floor: number, side: number): void {
  const { age } = ef;
  ctx.fillStyle = heatColour(age);
  for (const { vx, vy } of ef.particles!) {
    const y = aboveFloor(sy + vy * age + fall * age * age, floor);
    ctx.fillRect(sx + vx * age - side / 2, y - side / 2, side, side);
  }
}

function drawLandings(
  ctx: Surface2D,
  ef: Effect,
  sx: number,
  sy: number,
  q: number,
  fall: number,
  floor: number,
): void {
  const { age, particles } = ef;
  ctx.globalAlpha = 0.4 * q;
  ctx.fillStyle = 'rgb(255,200,60)';
  for (let i = 0; i < particles!.length; i++) {
    const particle = particles![i]!;
    if (sy + particle.vy * age + fall * age * age > floor) particle.bounced = true;
    if (!particle.bounced) continue;
    const x = sx + particle.vx * age + 3 * ((i % 3) - 1);
    ctx.fillRect(x - 0.5, floor - 3 * artNoise(ef, i)() - 0.5, 1, 1);
  }
}

/** 1 for a spark just struck, 0 for one gone cold. */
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

// ---------------------------------------------------------------- pressure

export const drawShockwave: EffectPainter = (ctx, _ef, sx, sy, p, q) => {
  ring(ctx, 'rgb(255,245,200)', 3 * q, 0.65 * q * q, sx, sy, 90 * p);
  ring(ctx, 'rgb(210,185,130)', 10 * q, 0.2 * q * q, sx, sy, 67.5 * p);
};
