import type { Effect } from '../../../match/world/records/effects';
import { effectBudget } from '../../../match/world/rules';
import { field, view } from '../../../match/world/state';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { stampSoft } from './soft-discs';

/*
 * An explosion is one record. Each lump, puff and spark follows from the record's seed and the particle's own number,
 * and every soft shape is the stamp of a picture baked once.
 */

/** Lengths in px, times in seconds, speeds in px/s; a 0 and a 1 end a range. */
interface BlastShape {
  /** Radius of the flash, which also says how long it lasts. */
  fr: number;
  /** The light thrown on the ground. */
  glow: number;
  /** Lumps of the fireball, their sizes and lives. */
  blobs: number;
  br0: number;
  br1: number;
  lf0: number;
  lf1: number;
  sparks: number;
  sp0: number;
  sp1: number;
  /** Where the shock ring ends. */
  ring: number;
  /** A ring of dust runs over the ground. */
  dust: boolean;
  puffs: number;
  pr0: number;
  pr1: number;
}

type BlastKind = 'explosion' | 'bigexplosion';

export const _BLAST: Readonly<Record<BlastKind, Readonly<BlastShape>>> = {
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

/** A lump this small on the screen, in its pixels, shows none of the finer layers. */
const TINY = 9;

/** An explosion centred on a point of the view. */
export function _drawBlast(ef: Effect, sx: number, sy: number, kind: BlastKind): void {
  const { ctx } = surface;
  const scale = ef.fxScale ?? 1;
  const shape = _BLAST[kind];
  const isTiny = shape.br1 * (view.camZoom || 1) * scale < TINY;
  if (scale === 1) {
    drawLayers(ctx, ef, sx, sy, shape, isTiny);
  } else {
    ctx.save();
    ctx.translate(sx, sy);
    ctx.scale(scale, scale);
    drawLayers(ctx, ef, 0, 0, shape, isTiny);
    ctx.restore();
  }
  ctx.globalCompositeOperation = 'source-over';
  ctx.globalAlpha = 1;
}

function drawLayers(
  ctx: Surface2D,
  ef: Effect,
  x: number,
  y: number,
  shape: Readonly<BlastShape>,
  isTiny: boolean,
): void {
  const { age, seed } = ef;
  const budget = effectBudget(field.effects.length);
  const ending = Math.min(1, (ef.maxLife - age) / ENDING);
  drawShockRing(ctx, x, y, age, shape);
  if (!isTiny) {
    if (shape.dust) drawDustRing(ctx, x, y, age, shape);
    drawSmoke(ctx, x, y, age, seed, shape, Math.max(1, Math.floor(shape.puffs * budget)), ending);
  }
  ctx.globalCompositeOperation = 'lighter';
  drawFlash(ctx, x, y, age, shape);
  drawFireball(ctx, x, y, age, seed, shape);
  if (!isTiny) drawSparks(ctx, x, y, age, seed, shape, Math.floor(shape.sparks * budget), ending);
}

/** Smoke and sparks that are still there when the explosion's life ends fade over its last seconds. */
const ENDING = 0.3;

const RING_SECONDS = 0.3;

function drawShockRing(ctx: Surface2D, x: number, y: number, age: number, { ring }: Readonly<BlastShape>): void {
  const f = age / RING_SECONDS;
  if (f >= 1) return;
  const r = ring * f ** 0.55;
  ctx.globalAlpha = (1 - f) ** 2 * 0.5;
  ctx.strokeStyle = 'rgb(255,236,200)';
  ctx.lineWidth = Math.max(0.7, 3.2 * (1 - f));
  ctx.beginPath();
  ctx.ellipse(x, y, r, 0.82 * r, 0, 0, Math.PI * 2);
  ctx.stroke();
}

const DUST_SECONDS = 0.85;

function drawDustRing(ctx: Surface2D, x: number, y: number, age: number, { ring }: Readonly<BlastShape>): void {
  const f = age / DUST_SECONDS;
  if (f >= 1) return;
  const r = ring * 1.5 * (0.25 + 1.15 * f);
  stamp(ctx, _blastPrims().dust, x, y, r, 0.3 * r, (1 - f) ** 2 * 0.55);
}

/** The puffs are released one after the other, drift outwards and rise. */
function drawSmoke(
  ctx: Surface2D,
  x: number,
  y: number,
  age: number,
  seed: number,
  { pr0, pr1 }: Readonly<BlastShape>,
  count: number,
  ending: number,
): void {
  for (let i = 0; i < count; i++) {
    const t = age - 0.04 - 0.055 * i;
    const f = t / (1.1 + _bhash(seed, i + 40));
    if (t <= 0 || f >= 1) continue;
    const angle = Math.PI * 2 * _bhash(seed, i + 50);
    const start = 0.6 * pr1 * _bhash(seed, i + 60);
    const px = x + Math.cos(angle) * (start + t * (3 + 13 * _bhash(seed, i + 70)));
    const py = y + 0.7 * start * Math.sin(angle) - t * (10 + 16 * _bhash(seed, i + 80));
    const r = 0.5 * pr0 + (2 * pr1 - 0.5 * pr0) * f ** 0.55;
    const shown = Math.min(1, 5 * t) * ending;
    const soot = (1 - f) * (0.55 + 0.45 * _bhash(seed, i + 90));
    const veil = (1 - f) ** 2;
    stamp(ctx, sootAndVeil(veil / soot), px, py, r, r, shown * soot);
  }
}

/** The opacities of a puff's soot and of the pale veil over it. */
const SOOT = 0.5;
const VEIL = 0.3;

/**
 * The two as one picture, because great soft stamps are what an explosion costs. The veil thins out faster than the
 * soot: there is a picture for each share between, close enough that their change doesn't show.
 */
const VEIL_STEPS = 32;
const veiled: Picture[] = [];
/** The veil is at most so many times as strong as the soot. */
const VEIL_MOST = 1 / 0.55;

function sootAndVeil(share: number): Picture {
  const step = Math.round((share / VEIL_MOST) * VEIL_STEPS);
  return (veiled[step] ??= bakeVeiled((step / VEIL_STEPS) * VEIL_MOST));
}

function bakeVeiled(share: number): Picture {
  const { cool, smoke } = _blastPrims();
  const half = cool.width / 2;
  const { picture, ctx } = makePicture(cool.width, cool.width);
  stamp(ctx, cool, half, half, half, half, SOOT);
  stamp(ctx, smoke, half, half, half, half, VEIL * share);
  return picture;
}

/** A flash lasts 0.06 s at a radius of 13 px; its light on the ground 4.5 times as long. */
const FLASH_SECONDS_PER_PX = 0.06 / 13;
const GLOW_LASTS = 4.5;

function drawFlash(ctx: Surface2D, x: number, y: number, age: number, { fr, glow }: Readonly<BlastShape>): void {
  const f = age / (FLASH_SECONDS_PER_PX * fr);
  if (f < 1) {
    const r = fr * (1 + 0.8 * f);
    stamp(ctx, _blastPrims().hot, x, y, r, r, (1 - f) ** 2);
  }
  const g = f / GLOW_LASTS;
  if (g < 1) {
    const r = glow * (0.5 + 0.7 * g);
    stamp(ctx, _blastPrims().glow, x, y, r, r, (1 - g) ** 2 * 0.75);
  }
}

/**
 * Lumps around the first one, which sits in the middle. Each goes from white-hot over orange to soot; the opacities
 * stay low enough that four lumps over each other don't burn out into one white disc.
 */
function drawFireball(
  ctx: Surface2D,
  x: number,
  y: number,
  age: number,
  seed: number,
  { blobs, br0, br1, lf0, lf1 }: Readonly<BlastShape>,
): void {
  const prims = _blastPrims();
  for (let i = 0; i < blobs; i++) {
    const t = i === 0 ? age : age - 0.015 - 0.115 * _bhash(seed, i);
    const f = t / (lf0 + (lf1 - lf0) * _bhash(seed, i + 10));
    if (t <= 0 || f >= 1) continue;
    const angle = (Math.PI * 2 * i) / blobs + _bhash(seed, i + 20) - 0.5;
    const off = i === 0 ? 0 : (0.45 + 0.6 * _bhash(seed, i + 30)) * br1;
    const size = (br0 + (br1 - br0) * _bhash(seed, i + 11)) * (i === 0 ? 0.85 : 1);
    const r = size * (0.3 + 0.7 * f ** 0.45);
    const lx = x + off * Math.cos(angle);
    const ly = y + 0.8 * off * Math.sin(angle) - t * (2 + 12 * _bhash(seed, i + 12));
    const squashed = r * (0.62 + 0.38 * _bhash(seed, i + 14));
    const isWide = _bhash(seed, i + 13) < 0.5;
    const rx = isWide ? r : squashed;
    const ry = isWide ? squashed : r;
    const hot = 1 - 4.2 * f;
    const warm = 1 - 2.4 * Math.abs(f - 0.3);
    const cool = (f - 0.35) / 0.65;
    if (hot > 0) stamp(ctx, prims.hot, lx, ly, rx, ry, hot * 0.6);
    if (warm > 0) stamp(ctx, prims.warm, lx, ly, rx, ry, warm * 0.72);
    if (cool > 0) {
      ctx.globalCompositeOperation = 'source-over';
      stamp(ctx, prims.cool, lx, ly, rx, ry, cool * (1 - f) * 0.62);
      ctx.globalCompositeOperation = 'lighter';
    }
  }
}

/** Sparks of one heat are one stroke, the coolest first. */
const HEATS = [
  { colour: 'rgb(255,142,34)', width: 0.7 + 1.6 / 6 },
  { colour: 'rgb(255,187,67)', width: 0.7 + 1.6 / 2 },
  { colour: 'rgb(255,232,134)', width: 0.7 + (1.6 * 5) / 6 },
] as const;

/** Seconds of flight that a spark's streak covers. */
const STREAK_SECONDS = 0.03;

function drawSparks(
  ctx: Surface2D,
  x: number,
  y: number,
  age: number,
  seed: number,
  { sp0, sp1 }: Readonly<BlastShape>,
  count: number,
  ending: number,
): void {
  const from = Math.max(0, age - STREAK_SECONDS);
  ctx.globalAlpha = 0.85 * ending;
  for (let heat = 0; heat < HEATS.length; heat++) {
    let any = false;
    for (let i = 0; i < count; i++) {
      const f = age / (0.35 + 0.6 * _bhash(seed, i + 100));
      if (f >= 1 || Math.floor(Math.max(0, 1 - 1.6 * f) * 2.999) !== heat) continue;
      const angle = Math.PI * 2 * _bhash(seed, i + 110);
      const speed = sp0 + (sp1 - sp0) * _bhash(seed, i + 120);
      const fall = (150 + 110 * _bhash(seed, i + 130)) / 2;
      const vx = speed * Math.cos(angle);
      const vy = 0.75 * speed * Math.sin(angle) - 10 - 50 * _bhash(seed, i + 140);
      if (!any) ctx.beginPath();
      any = true;
      ctx.moveTo(x + vx * from, y + vy * from + fall * from * from);
      ctx.lineTo(x + vx * age, y + vy * age + fall * age * age);
    }
    if (!any) continue;
    ctx.strokeStyle = HEATS[heat].colour;
    ctx.lineWidth = HEATS[heat].width;
    ctx.stroke();
  }
}

/** No screen shows so little. */
export const FAINT = 0.01;

/** Draws a whole picture about a point; half its width and half its height say how large. */
export function stamp(
  ctx: Surface2D,
  picture: Picture,
  x: number,
  y: number,
  rx: number,
  ry: number,
  alpha: number,
): void {
  if (alpha >= FAINT) stampSoft(ctx, picture, x, y, rx, ry, alpha);
}

/** A number in [0, 1), always the same for the same two. */
export function _bhash(s: number, i: number): number {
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
  /** Near white only at its very heart: a wider one turns the fire pale, and over grass yellow-green. */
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

let _BLAST_PRIMS: Readonly<Record<PrimName, Picture>> | null = null;

/** The soft shapes, baked by the first explosion that is drawn. */
export function _blastPrims(): Readonly<Record<PrimName, Picture>> {
  return (_BLAST_PRIMS ??= {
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
