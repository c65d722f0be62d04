import { WAKE_GEO } from '../../../match/effects/marks';
import { FOG_HIDDEN, FOG_SEEN } from '../../../match/world/match-setup';
import type { WakeParticle } from '../../../match/world/records/effects';
import { view } from '../../../match/world/state';
import { subTorpedoWaterAt } from '../../../match/world/tiles';
import { UDEF } from '../../../match/world/units';
import type { Surface2D } from '../types';
import { REMEMBERED, sightAt } from './sight';

/**
 * How far a ship's waves spread to each side for every pixel that the ship moves: the angle is the same for all ships.
 */
export const OPENING = Math.tan((19.47 * Math.PI) / 180);

const FAINTEST = 0.05;

/** A visible particle, with everything needed to draw it. The records are reused for every wake. */
export interface Ripple {
  particle: WakeParticle;
  /** Relative to the camera. */
  x: number;
  y: number;
  /** The part of the particle's life that is over, and the part that is left, as shares. */
  p: number;
  fade: number;
  /** Strength: 1 at cruising speed in plain sight. */
  k: number;
  beam: number;
  spacing: number;
  /** Unit vector at right angles to the heading. */
  nx: number;
  ny: number;
  /** Half the width of the churned water. */
  half: number;
  /** How far the wave's crest has moved away from the ship's course. */
  crest: number;
}

const pool: Ripple[] = [];
const ripples: Ripple[] = [];

/**
 * A ship's visible particles, oldest first. They are sorted here, because the list loses its order when particles are
 * removed.
 */
export function ripplesOf(particles: readonly WakeParticle[]): readonly Ripple[] {
  ripples.length = 0;
  for (const particle of particles) {
    const ripple = (pool[ripples.length] ??= {} as Ripple);
    if (describe(particle, ripple)) ripples.push(ripple);
  }
  return ripples.sort(byAge);
}

function byAge(a: Ripple, b: Ripple): number {
  return b.particle.age - a.particle.age;
}

/** Fills in `ripple`; false when nothing of the particle can be seen. */
function describe(particle: WakeParticle, ripple: Ripple): boolean {
  const { maxAge, beam, spawnDist } = WAKE_GEO[particle.utype]!;
  const p = particle.age / maxAge;
  if (!(p >= 0 && p < 1) || !subTorpedoWaterAt(particle.x, particle.y)) return false;
  const sight = sightAt(particle.x, particle.y);
  if (sight === FOG_HIDDEN || (sight === FOG_SEEN && particle.seen === false)) return false;
  const k = Math.min(1, particle.spd / (0.85 * UDEF[particle.utype].speed)) * (sight === FOG_SEEN ? REMEMBERED : 1);
  if (!(k >= FAINTEST)) return false;

  ripple.particle = particle;
  ripple.x = particle.x - view.camX;
  ripple.y = particle.y - view.camY;
  ripple.p = p;
  ripple.fade = 1 - p;
  ripple.k = k;
  ripple.beam = beam;
  ripple.spacing = spawnDist;
  ripple.nx = -Math.sin(particle.angle);
  ripple.ny = Math.cos(particle.angle);
  ripple.half = beam * 0.6 * (0.55 + p);
  ripple.crest = Math.min(2 * beam, 0.5 * beam + particle.spd * particle.age * OPENING);
  return true;
}

/*
 * Many small shapes take several times as long as a few large ones. Neighbouring stretches of a wake look nearly alike,
 * so they share a path: up to this many in the churned water, in the foam and in the crests.
 */
const IN_BED = 3;
const IN_FOAM = 2;
const IN_CREST = 2;

/** The index of the last ripple that follows `from` without a gap and is at most `most` ripples away. */
function endOfRun(ripples: readonly Ripple[], from: number, most: number): number {
  let to = from;
  while (to - from < most && to + 1 < ripples.length && !isBroken(ripples[to], ripples[to + 1])) to++;
  return to;
}

/** Whether two ripples lie too far apart for one wake: the ship dived or was moved between them. */
function isBroken(a: Ripple, b: Ripple): boolean {
  const reach = 4 * b.spacing;
  return (a.x - b.x) ** 2 + (a.y - b.y) ** 2 > reach * reach;
}

/** Draws the churned water, beginning with the ripple before `first`. */
export function drawBed(ctx: Surface2D, ripples: readonly Ripple[], first: number): void {
  ctx.fillStyle = 'rgb(60,140,160)';
  for (let from = Math.max(0, first - 1), to = 0; from < ripples.length - 1; from = Math.max(to, from + 1)) {
    to = endOfRun(ripples, from, IN_BED);
    if (to === from) continue;
    const { fade, k } = ripples[(from + to + 1) >> 1];
    ctx.globalAlpha = 0.14 * fade ** 1.2 * k;
    ctx.beginPath();
    for (let i = from; i <= to; i++) lineBeside(ctx, ripples[i], ripples[i].half);
    for (let i = to; i >= from; i--) lineBeside(ctx, ripples[i], -ripples[i].half);
    ctx.fill();
  }
}

function lineBeside(ctx: Surface2D, { x, y, nx, ny }: Ripple, out: number): void {
  ctx.lineTo(x + nx * out, y + ny * out);
}

/** Draws the foam from the ripple `first` on: clumps that spread and thin out, and bubbles on fresh ripples. */
export function drawFoam(ctx: Surface2D, ripples: readonly Ripple[], first: number): void {
  ctx.fillStyle = 'rgb(238,248,255)';
  for (let from = first; from < ripples.length; from += IN_FOAM) {
    const to = Math.min(from + IN_FOAM, ripples.length);
    const { fade, k } = ripples[to - 1];
    ctx.globalAlpha = (0.36 * fade ** 2.2 + 0.02) * k;
    // The clumps of one ripple overlap and have to show through each other, so they don't share a path.
    for (let j = 0; j < 4; j++) {
      ctx.beginPath();
      for (let i = from; i < to; i++) addClump(ctx, ripples[i], j);
      ctx.fill();
    }
  }
  ctx.strokeStyle = '#fff';
  ctx.lineWidth = 0.6;
  for (let i = first; i < ripples.length; i++) if (ripples[i].p < 0.3) drawBubbles(ctx, ripples[i]);
}

function addClump(ctx: Surface2D, { particle, x, y, p, beam, spacing, nx, ny }: Ripple, j: number): void {
  const s = particle.seed || 0.37;
  const s0 = (s * (13 + 7 * j)) % 1;
  const s1 = (s * (29 + 11 * j)) % 1;
  const across = (s0 - 0.5) * 2 * (0.22 * beam + 0.45 * p * beam);
  const along = (s1 - 0.5) * spacing;
  const radius = beam * (0.055 + 0.05 * s1) * (1 + 1.3 * p);
  const cx = x + along * ny + across * nx;
  const cy = y - along * nx + across * ny;
  ctx.moveTo(cx + 1.5 * radius * ny, cy - 1.5 * radius * nx);
  ctx.ellipse(cx, cy, 1.5 * radius, radius, particle.angle, 0, 2 * Math.PI);
}

function drawBubbles(ctx: Surface2D, { particle, x, y, p, k, beam, spacing, nx, ny }: Ripple): void {
  const s = particle.seed || 0.37;
  ctx.globalAlpha = 0.5 * (1 - p / 0.3) * k;
  ctx.beginPath();
  for (let j = 0; j < 2; j++) {
    const s2 = (s * (41 + 17 * j)) % 1;
    const along = (s2 - 0.5) * spacing;
    const across = (((5 * s + j) % 1) - 0.5) * 0.5 * beam;
    const cx = x + along * ny + across * nx;
    const cy = y - along * nx + across * ny;
    ctx.moveTo(cx + 0.7 + s2, cy);
    ctx.arc(cx, cy, 0.7 + s2, 0, 2 * Math.PI);
  }
  ctx.stroke();
}

const FAINTEST_CREST = 0.015;

/** The waves that open to either side. */
export function drawCrests(ctx: Surface2D, ripples: readonly Ripple[]): void {
  ctx.strokeStyle = 'rgb(215,236,255)';
  for (let from = 0, to = 0; from < ripples.length - 1; from = Math.max(to, from + 1)) {
    to = endOfRun(ripples, from, IN_CREST);
    const { fade, p, k, beam } = ripples[to];
    const alpha = 0.24 * fade ** 2.6 * k;
    if (to === from || alpha < FAINTEST_CREST) continue;
    ctx.globalAlpha = alpha;
    ctx.lineWidth = Math.max(0.8, 0.06 * beam) * (1 + p);
    strokeCrest(ctx, ripples, from, to, -1);
    strokeCrest(ctx, ripples, from, to, 1);
  }
}

function strokeCrest(ctx: Surface2D, ripples: readonly Ripple[], from: number, to: number, side: -1 | 1): void {
  ctx.beginPath();
  let lastX = 0;
  let lastY = 0;
  for (let i = from; i <= to; i++) {
    const { x, y, nx, ny, half, crest } = ripples[i];
    const out = (crest + Math.sin(0.9 * i) * half * 0.12) * side;
    const atX = x + nx * out;
    const atY = y + ny * out;
    // On the inside of a sharp turn the crest would run backward, in a zigzag.
    const isFolded = (atX - lastX) * ny < (atY - lastY) * nx;
    // The crest ends at the shore.
    if (i === from || isFolded || !subTorpedoWaterAt(atX + view.camX, atY + view.camY)) ctx.moveTo(atX, atY);
    else ctx.lineTo(atX, atY);
    lastX = atX;
    lastY = atY;
  }
  ctx.stroke();
}
