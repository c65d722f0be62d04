import { WAKE_GEO } from '../../../match/effects/marks';
import { FOG_HIDDEN, FOG_SEEN } from '../../../match/world/match-setup';
import { perMatch } from '../../../match/world/per-match';
import type { WakeParticle } from '../../../match/world/records/effects';
import { clock, field, view } from '../../../match/world/state';
import { subTorpedoWaterAt } from '../../../match/world/tiles';
import { UDEF, type UnitType } from '../../../match/world/units';
import { grid, snap } from '../impostors/pixel-grid';
import { whenPicturesAreLost } from '../lost-pictures';
import { clearPicture, makePicture } from '../shared';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { captureTransform, isInView, REMEMBERED, resetTransform, sightAt } from './marks';

/** How far a ship's waves open behind it, as nature has it for every ship. */
const K = Math.tan((19.47 * Math.PI) / 180);
const MARGIN = 150;
const FAINTEST = 0.05;
const CRUISE = 40;

/** A particle in view, with everything that its ribbon is made of. The records are used again every frame. */
interface Ripple {
  particle: WakeParticle;
  x: number;
  y: number;
  /** Its share of its life that is over, and the rest. */
  p: number;
  fade: number;
  /** 1 at cruising speed in plain sight. */
  k: number;
  beam: number;
  spacing: number;
  /** Across the heading. */
  nx: number;
  ny: number;
  /** Half the width of the churned water. */
  half: number;
  /** How far out the wave's crest has come. */
  crest: number;
}

interface Run {
  ship: number | UnitType;
  ripples: Ripple[];
}

const pool: Ripple[] = [];
const runs: Run[] = [];
let rippleCount = 0;
let runCount = 0;

/** The wakes of ships: churned water, foam and a crest that opens to either side. */
export function drawWakes(): void {
  rippleCount = 0;
  runCount = 0;
  for (const particle of field.wakes) gather(particle);
  for (let i = 0; i < runCount; i++) {
    if (grid.scale > 0) drawPicture(runs[i]);
    else paintWake(surface.ctx, runs[i].ripples);
  }
  if (kept.pictures.size > runCount) dropPictures();
}

function paintWake(ctx: Surface2D, ripples: Ripple[]): void {
  captureTransform(ctx);
  ripples.sort(byAge);
  drawBed(ctx, ripples);
  for (const ripple of ripples) drawFoam(ctx, ripple);
  resetTransform(ctx);
  drawCrest(ctx, ripples, -1);
  drawCrest(ctx, ripples, 1);
  ctx.globalAlpha = 1;
}

/** Oldest first; the list of particles loses its order when some are taken out. */
function byAge(a: Ripple, b: Ripple): number {
  return b.particle.age - a.particle.age;
}

function gather(particle: WakeParticle): void {
  const geometry = WAKE_GEO[particle.utype];
  if (!geometry) return;
  const p = particle.age / geometry.maxAge;
  if (!(p >= 0 && p < 1)) return;
  const x = particle.x - view.camX;
  const y = particle.y - view.camY;
  if (!isInView(x, y, MARGIN) || !subTorpedoWaterAt(particle.x, particle.y)) return;
  const sight = sightAt(particle.x, particle.y);
  if (sight === FOG_HIDDEN || (sight === FOG_SEEN && particle.seen === false)) return;
  const cruise = UDEF[particle.utype]?.speed ?? CRUISE;
  const k = Math.min(1, particle.spd / (0.85 * cruise)) * (sight === FOG_SEEN ? REMEMBERED : 1);
  if (!(k >= FAINTEST)) return;

  const beam = geometry.beam || 10;
  const ripple = (pool[rippleCount++] ??= {} as Ripple);
  ripple.particle = particle;
  ripple.x = x;
  ripple.y = y;
  ripple.p = p;
  ripple.fade = 1 - p;
  ripple.k = k;
  ripple.beam = beam;
  ripple.spacing = geometry.spawnDist || 8;
  ripple.nx = -Math.sin(particle.angle);
  ripple.ny = Math.cos(particle.angle);
  ripple.half = beam * 0.6 * (0.55 + p);
  ripple.crest = Math.min(2 * beam, 0.5 * beam + particle.spd * particle.age * K);
  runOf(particle.uid || particle.utype).ripples.push(ripple);
}

function runOf(ship: Run['ship']): Run {
  for (let i = 0; i < runCount; i++) if (runs[i].ship === ship) return runs[i];
  const run = (runs[runCount++] ??= { ship, ripples: [] });
  run.ship = ship;
  run.ripples.length = 0;
  return run;
}

// ---------------------------------------------------------------- pictures

/*
 * A fleet under way leaves thousands of clumps of foam, which stay where they are. So each ship's wake is kept in a
 * picture, and painted anew when its waves have moved on by a pixel.
 */

/** Game seconds in which a wave moves by a px. */
const STEP = 0.07;

/** How far a wake reaches to either side, in beams of its ship. */
const REACH = 2.25;

/** The wake of a ship as last painted, from the surface's corner on. */
interface WakePicture {
  pen: Surface2D;
  /** Its corner in world pixels, and its size in the screen's. */
  x: number;
  y: number;
  width: number;
  height: number;
  scale: number;
  step: number;
}

/** By ship. */
const kept = perMatch(() => ({ pictures: new Map<Run['ship'], WakePicture>() }));
whenPicturesAreLost(() => kept.pictures.clear());

function drawPicture({ ship, ripples }: Run): void {
  const { scale } = grid;
  let picture = kept.pictures.get(ship);
  if (!picture) {
    picture = { pen: makePicture(1, 1).ctx, x: 0, y: 0, width: 0, height: 0, scale, step: Number.NaN };
    kept.pictures.set(ship, picture);
  }
  // Ships take turns.
  const lead = typeof ship === 'number' ? ship * Math.SQRT1_2 : 0;
  const step = Math.floor((clock.gameTime * scale) / STEP + lead);
  if (picture.step !== step || picture.scale !== scale) {
    picture.step = step;
    picture.scale = scale;
    renew(picture, ripples);
  }
  const { pen, x, y, width, height } = picture;
  const left = snap(x - view.camX);
  const top = snap(y - view.camY);
  surface.ctx.drawImage(pen.canvas, 0, 0, width, height, left, top, width / scale, height / scale);
}

function renew(picture: WakePicture, ripples: Ripple[]): void {
  const { scale } = grid;
  const reach = REACH * ripples[0].beam;
  let left = Infinity;
  let top = Infinity;
  let right = -Infinity;
  let bottom = -Infinity;
  for (const { x, y } of ripples) {
    left = Math.min(left, x - reach);
    top = Math.min(top, y - reach);
    right = Math.max(right, x + reach);
    bottom = Math.max(bottom, y + reach);
  }
  left = snap(left);
  top = snap(top);
  picture.x = left + view.camX;
  picture.y = top + view.camY;
  picture.width = Math.ceil((right - left) * scale);
  picture.height = Math.ceil((bottom - top) * scale);
  const { pen, width, height } = picture;
  clearPicture(pen, width, height);
  pen.setTransform(scale, 0, 0, scale, -left * scale, -top * scale);
  paintWake(pen, ripples);
}

function dropPictures(): void {
  for (const ship of kept.pictures.keys()) {
    let isShown = false;
    for (let i = 0; i < runCount; i++) isShown ||= runs[i].ship === ship;
    if (!isShown) kept.pictures.delete(ship);
  }
}

// ---------------------------------------------------------------- the art

/** The ship dived or was moved between the two. */
function isBroken(a: Ripple, b: Ripple): boolean {
  const reach = 4 * b.spacing;
  return (a.x - b.x) ** 2 + (a.y - b.y) ** 2 > reach * reach;
}

function drawBed(ctx: Surface2D, ripples: readonly Ripple[]): void {
  resetTransform(ctx);
  ctx.fillStyle = 'rgb(60,140,160)';
  for (let i = 1; i < ripples.length; i++) {
    const a = ripples[i - 1];
    const b = ripples[i];
    if (isBroken(a, b)) continue;
    ctx.globalAlpha = 0.14 * b.fade ** 1.2 * b.k;
    ctx.beginPath();
    ctx.moveTo(a.x + a.nx * a.half, a.y + a.ny * a.half);
    ctx.lineTo(b.x + b.nx * b.half, b.y + b.ny * b.half);
    ctx.lineTo(b.x - b.nx * b.half, b.y - b.ny * b.half);
    ctx.lineTo(a.x - a.nx * a.half, a.y - a.ny * a.half);
    ctx.fill();
  }
}

/** Clumps of foam that spread and thin out, and bubbles while they are fresh. */
function drawFoam(ctx: Surface2D, { particle, x, y, p, fade, k, beam, spacing }: Ripple): void {
  const s = particle.seed || 0.37;
  resetTransform(ctx);
  ctx.translate(x, y);
  ctx.rotate(particle.angle);
  ctx.fillStyle = 'rgb(238,248,255)';
  ctx.globalAlpha = (0.36 * fade ** 2.2 + 0.02) * k;
  for (let j = 0; j < 4; j++) {
    const s0 = (s * (13 + 7 * j)) % 1;
    const s1 = (s * (29 + 11 * j)) % 1;
    const across = (s0 - 0.5) * 2 * (0.22 * beam + 0.45 * p * beam);
    const radius = beam * (0.055 + 0.05 * s1) * (1 + 1.3 * p);
    ctx.beginPath();
    ctx.ellipse((s1 - 0.5) * spacing, across, 1.5 * radius, radius, 0, 0, 2 * Math.PI);
    ctx.fill();
  }
  if (p >= 0.3) return;
  ctx.globalAlpha = 0.5 * (1 - p / 0.3) * k;
  ctx.strokeStyle = '#fff';
  ctx.lineWidth = 0.6;
  for (let j = 0; j < 2; j++) {
    const s2 = (s * (41 + 17 * j)) % 1;
    ctx.beginPath();
    ctx.arc((s2 - 0.5) * spacing, (((5 * s + j) % 1) - 0.5) * 0.5 * beam, 0.7 + s2, 0, 2 * Math.PI);
    ctx.stroke();
  }
}

const FAINTEST_CREST = 0.015;

function drawCrest(ctx: Surface2D, ripples: readonly Ripple[], side: -1 | 1): void {
  ctx.strokeStyle = 'rgb(215,236,255)';
  for (let i = 1; i < ripples.length; i++) {
    const a = ripples[i - 1];
    const b = ripples[i];
    const alpha = 0.24 * b.fade ** 2.6 * b.k;
    if (alpha < FAINTEST_CREST || isBroken(a, b)) continue;
    ctx.globalAlpha = alpha;
    ctx.lineWidth = Math.max(0.8, 0.06 * b.beam) * (1 + b.p);
    const outA = (a.crest + Math.sin(0.9 * (i - 1)) * a.half * 0.12) * side;
    const outB = (b.crest + Math.sin(0.9 * i) * b.half * 0.12) * side;
    const endX = b.x + b.nx * outB;
    const endY = b.y + b.ny * outB;
    // It runs out on the shore.
    if (!subTorpedoWaterAt(endX + view.camX, endY + view.camY)) continue;
    ctx.beginPath();
    ctx.moveTo(a.x + a.nx * outA, a.y + a.ny * outA);
    ctx.lineTo(endX, endY);
    ctx.stroke();
  }
}
