import { WAKE_GEO } from '../../../match/effects/marks';
import { FOG_HIDDEN, FOG_SEEN } from '../../../match/world/match-setup';
import type { WakeParticle } from '../../../match/world/records/effects';
import { field, view } from '../../../match/world/state';
import { subTorpedoWaterAt } from '../../../match/world/tiles';
import { UDEF, type UnitType } from '../../../match/world/units';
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
  if (field.wakes.length === 0) return;
  const { ctx } = surface;
  captureTransform(ctx);
  rippleCount = 0;
  runCount = 0;
  for (const particle of field.wakes) gather(particle);
  for (let i = 0; i < runCount; i++) {
    const { ripples } = runs[i];
    ripples.sort(byAge);
    drawBed(ctx, ripples);
    for (const ripple of ripples) drawFoam(ctx, ripple);
    resetTransform(ctx);
    drawCrest(ctx, ripples, -1);
    drawCrest(ctx, ripples, 1);
  }
  resetTransform(ctx);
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
