import { effectBudget } from '../../../match/effects/bursts';
import type { Effect } from '../../../match/world/records/effects';
import { field, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { BLAST, type BlastKind, type BlastShape, bhash, blastPrims } from './blast-art';
import { drawFire } from './fireballs';
import { scaleKeptPictures } from './kept-pictures';
import { stamp } from './soft-discs';

/*
 * An explosion is one record. Each lump, puff and spark is computed from the record's seed and the particle's own
 * number. All soft shapes are drawn from pictures that are baked once.
 */

/** When the largest lump is smaller than this on the screen, px, only the fire is drawn. */
const TINY = 9;

/** An explosion centred on a point of the view. */
export function drawBlast(ef: Effect, sx: number, sy: number, kind: BlastKind): void {
  const { ctx } = surface;
  const scale = ef.fxScale ?? 1;
  const shape = BLAST[kind];
  const isTiny = shape.br1 * (view.camZoom || 1) * scale < TINY;
  if (scale === 1) {
    drawLayers(ctx, ef, sx, sy, shape, isTiny);
  } else {
    ctx.save();
    ctx.translate(sx, sy);
    ctx.scale(scale, scale);
    scaleKeptPictures(scale);
    drawLayers(ctx, ef, 0, 0, shape, isTiny);
    scaleKeptPictures(1 / scale);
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
  if (!isTiny) {
    if (shape.dust) drawDustRing(ctx, x, y, age, shape);
    drawSmoke(ctx, x, y, age, seed, shape, Math.max(1, Math.floor(shape.puffs * budget)), ending);
  }
  ctx.globalCompositeOperation = 'lighter';
  drawFire(ctx, x, y, age, seed, shape);
  if (!isTiny) drawSparks(ctx, x, y, age, seed, shape, Math.floor(shape.sparks * budget), ending);
}

/** Leftover smoke and sparks fade over this many seconds at the end of an explosion. */
const ENDING = 0.3;

const DUST_SECONDS = 0.85;

function drawDustRing(ctx: Surface2D, x: number, y: number, age: number, { ring }: Readonly<BlastShape>): void {
  const f = age / DUST_SECONDS;
  if (f >= 1) return;
  const r = ring * 1.5 * (0.25 + 1.15 * f);
  stamp(ctx, blastPrims().dust, x, y, r, 0.3 * r, (1 - f) ** 2 * 0.55);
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
    const f = t / (1.1 + bhash(seed, i + 40));
    if (t <= 0 || f >= 1) continue;
    const angle = Math.PI * 2 * bhash(seed, i + 50);
    const start = 0.6 * pr1 * bhash(seed, i + 60);
    const px = x + Math.cos(angle) * (start + t * (3 + 13 * bhash(seed, i + 70)));
    const py = y + 0.7 * start * Math.sin(angle) - t * (10 + 16 * bhash(seed, i + 80));
    const r = 0.5 * pr0 + (2 * pr1 - 0.5 * pr0) * f ** 0.55;
    const shown = Math.min(1, 5 * t) * ending;
    const soot = (1 - f) * (0.55 + 0.45 * bhash(seed, i + 90));
    const veil = (1 - f) ** 2;
    stamp(ctx, sootAndVeil(veil / soot), px, py, r, r, shown * soot);
  }
}

/** The opacities of a puff's soot and of the pale veil over it. */
const SOOT = 0.5;
const VEIL = 0.3;

/**
 * Soot and veil are drawn as one picture, because large soft pictures take most of an explosion's drawing time. The
 * veil fades faster than the soot, so their ratio changes. It is rounded to one of this many steps, and each step has
 * its own picture.
 */
const VEIL_STEPS = 16;
const veiled: Picture[] = [];
whenPicturesAreLost(() => void (veiled.length = 0));
/** The greatest strength of the veil, as a multiple of the soot's. */
const VEIL_MOST = 1 / 0.55;

function sootAndVeil(share: number): Picture {
  const step = Math.round((share / VEIL_MOST) * VEIL_STEPS);
  return (veiled[step] ??= bakeVeiled((step / VEIL_STEPS) * VEIL_MOST));
}

function bakeVeiled(share: number): Picture {
  const { cool, smoke } = blastPrims();
  const half = cool.width / 2;
  const { picture, ctx } = makePicture(cool.width, cool.width);
  stamp(ctx, cool, half, half, half, half, SOOT);
  stamp(ctx, smoke, half, half, half, half, VEIL * share);
  return picture;
}

/** Sparks of the same heat are drawn in one stroke, the coolest first. */
const HEATS = [
  { colour: 'rgb(255,142,34)', width: 0.7 + 1.6 / 6 },
  { colour: 'rgb(255,187,67)', width: 0.7 + 1.6 / 2 },
  { colour: 'rgb(255,232,134)', width: 0.7 + (1.6 * 5) / 6 },
] as const;

/** Seconds of flight that a spark's streak covers. */
const STREAK_SECONDS = 0.03;
const SPARK_ALPHA = 0.85;
/**
 * Up to zoom 1, streaks narrower than this are drawn 1 px wide, at a quarter of the cost. Their opacity makes up for
 * the difference in width.
 */
const NEARLY_A_PIXEL = 1.6;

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
  for (let heat = 0; heat < HEATS.length; heat++) {
    let any = false;
    for (let i = 0; i < count; i++) {
      const f = age / (0.35 + 0.6 * bhash(seed, i + 100));
      if (f >= 1 || Math.floor(Math.max(0, 1 - 1.6 * f) * 2.999) !== heat) continue;
      const angle = Math.PI * 2 * bhash(seed, i + 110);
      const speed = sp0 + (sp1 - sp0) * bhash(seed, i + 120);
      const fall = (150 + 110 * bhash(seed, i + 130)) / 2;
      const vx = speed * Math.cos(angle);
      const vy = 0.75 * speed * Math.sin(angle) - 10 - 50 * bhash(seed, i + 140);
      if (!any) ctx.beginPath();
      any = true;
      ctx.moveTo(x + vx * from, y + vy * from + fall * from * from);
      ctx.lineTo(x + vx * age, y + vy * age + fall * age * age);
    }
    if (!any) continue;
    const { colour, width } = HEATS[heat];
    const drawnWidth = view.camZoom <= 1 && width < NEARLY_A_PIXEL ? 1 : width;
    ctx.globalAlpha = Math.min(1, (SPARK_ALPHA * width) / drawnWidth) * ending;
    ctx.strokeStyle = colour;
    ctx.lineWidth = drawnWidth;
    ctx.stroke();
  }
}
