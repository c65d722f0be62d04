import { spread } from '../../../match/effects/chance';
import { spawnEffect } from '../../../match/effects/pool';
import { cosmeticRandom } from '../../../match/world/random';
import type { Missile } from '../../../match/world/records/strikes';
import { clock, match } from '../../../match/world/state';
import { box, disc, oval, shape } from '../brush';
import { drawSoftDisc, type SoftDisc } from '../effects/soft-discs';
import type { Surface2D } from '../types';
import { drawSiloMissileBody } from './silo-missile';

/*
 * Missiles are drawn from the side, in their own coordinates: nose toward +x, the lit top toward −y. They look the same
 * whoever fired them. Flames flicker with the missile's age, so they stand still when the match is paused.
 */

type Painter = (ctx: Surface2D, m: Missile) => void;

/** The painter of each kind of missile; the first row that fits decides. */
const BODIES: readonly (readonly [fits: (m: Missile) => boolean | undefined, paint: Painter])[] = [
  [(m) => m.torpedoMissile, drawTorpedo],
  [(m) => m.subTorpedo, drawSubTorpedoBody],
  [(m) => m.siloMissile, (_, m) => drawSiloMissileBody(m)],
  [(m) => m.infantryRocket, drawSmallRocket],
  [(m) => m.fighterMissile, drawGuidedMissile],
  [(m) => m.spiderBlack, drawBlackMissile],
  [(m) => m.vlsIntercept, drawBatteryInterceptor],
  [(m) => m.interceptor, drawShieldInterceptor],
  [(m) => m.subMissile || m.destroyerMissile || m.navalMissile || m.tacticalMissile, drawNavalMissile],
  [() => true, drawPlainMissile],
];

/** HIMARS rockets are drawn smaller, so that six of them look like one salvo. */
const HIMARS_SCALE = 0.7;

export function drawMissileBody(ctx: Surface2D, missile: Missile): void {
  if (missile.himarsRocket) ctx.scale(HIMARS_SCALE, HIMARS_SCALE);
  for (const [fits, paint] of BODIES) {
    if (!fits(missile)) continue;
    paint(ctx, missile);
    return;
  }
}

// ---------------------------------------------------------------- what missiles share

const ORANGE_RED = '#ff5a1e';
const ORANGE = '#ff8c28';
const YELLOW = '#ffd23c';
const PALE_YELLOW = '#fff3b4';
const GREY = '#7b8086';
const ENGINE_GLOW: SoftDisc = { rgb: '255,150,50' };

/** Swings between 1 − 2·depth and 1, at `rate` radians a second. */
function flicker(m: Missile, rate: number, depth: number): number {
  return 1 - depth + depth * Math.sin(rate * m.age);
}

function flame(ctx: Surface2D, colour: string, x: number, length: number, width: number, alpha: number): void {
  ctx.globalAlpha = alpha;
  oval(ctx, colour, x, 0, length, width);
  ctx.globalAlpha = 1;
}

/** A rectangle from (`x0`, `y0`) to (`x1`, `y1`). */
function block(ctx: Surface2D, colour: string, x0: number, x1: number, y0: number, y1: number): void {
  box(ctx, colour, x0, y0, x1 - x0, y1 - y0);
}

function shade(ctx: Surface2D, colour: string, alpha: number, x0: number, x1: number, y0: number, y1: number): void {
  ctx.globalAlpha = alpha;
  block(ctx, colour, x0, x1, y0, y1);
  ctx.globalAlpha = 1;
}

function nose(ctx: Surface2D, colour: string, base: number, halfWidth: number, tip: number): void {
  shape(ctx, colour, base, -halfWidth, tip, 0, base, halfWidth);
}

/** The same block on both flanks, from `y0` to `y1` off the axis. */
function blockFins(ctx: Surface2D, colour: string, x0: number, x1: number, y0: number, y1: number): void {
  block(ctx, colour, x0, x1, -y1, -y0);
  block(ctx, colour, x0, x1, y0, y1);
}

/** A pair of fins. Each is attached from `x0` to `x1`, and its tip is at `backX`, `out` px off the axis. */
function sweptFins(ctx: Surface2D, x0: number, x1: number, y: number, backX: number, out: number): void {
  shape(ctx, GREY, x0, -y, backX, -out, x1, -y);
  shape(ctx, GREY, x0, y, backX, out, x1, y);
}

function glow(ctx: Surface2D, x: number, alpha: number): void {
  // Soft light fades toward its edge, so it is drawn wide.
  drawSoftDisc(ctx, ENGINE_GLOW, x, 0, 9, alpha);
  ctx.globalAlpha = 1;
}

// ---------------------------------------------------------------- land and ship missiles

function drawPlainMissile(ctx: Surface2D, m: Missile): void {
  const k = flicker(m, 40, 0.3);
  glow(ctx, -8, 0.12);
  flame(ctx, ORANGE_RED, -10, 10 * k, 4, k);
  flame(ctx, YELLOW, -7, 6 * k, 2.5, 0.8 * k);
  flame(ctx, PALE_YELLOW, -5, 3, 1.5, 0.9);
  block(ctx, '#c9cdd1', -5, 13, -3, 3);
  nose(ctx, '#ffffff', 13, 3, 19);
  block(ctx, '#e2482a', 10, 14, -3, 3);
  sweptFins(ctx, -5, -3, 3, -10, 8);
}

/** Only ships' missiles have a green tip, which sets them apart from missiles fired on land. */
function drawNavalMissile(ctx: Surface2D, m: Missile): void {
  const scale = m.tacticalMissile ? 0.45 : m.battleshipMissile ? 0.5 : 0.7;
  ctx.scale(scale, scale);
  const k = flicker(m, 40, 0.3);
  glow(ctx, -6, 0.25);
  flame(ctx, ORANGE_RED, -7, 6 * k, 2.5, k);
  flame(ctx, YELLOW, -5, 4 * k, 1.5, 0.8 * k);
  flame(ctx, PALE_YELLOW, -4, 2, 1, 0.9);
  block(ctx, '#4b5158', -4, 10, -2.5, 2.5);
  shade(ctx, '#fff', 0.08, -4, 10, -2.5, -0.5);
  shade(ctx, '#000', 0.15, -4, 10, 0, 2.5);
  nose(ctx, m.tacticalMissile ? '#c8ccd0' : '#4fae58', 10, 2.5, 15);
  block(ctx, m.tacticalMissile ? '#8b9096' : '#28642f', 7, 10, -2.5, 2.5);
  sweptFins(ctx, -4, -2, 2.5, -8, 6);
}

function drawBlackMissile(ctx: Surface2D, m: Missile): void {
  const k = flicker(m, 45, 0.2);
  flame(ctx, ORANGE, -7, 7 * k, 2.5, k);
  flame(ctx, YELLOW, -4, 4 * k, 1.5, 0.7 * k);
  block(ctx, '#0c0c0e', -4, 9, -2, 2);
  nose(ctx, '#3a3c40', 9, 2, 13);
  block(ctx, '#7a1512', 6, 8, -2, 2);
  blockFins(ctx, '#0c0c0e', -4, -1, 2, 3.5);
}

// ---------------------------------------------------------------- rockets and anti-air missiles

function drawSmallRocket(ctx: Surface2D, m: Missile): void {
  rocketFlame(ctx, m);
  rocketBody(ctx, '#8d9298');
}

function drawGuidedMissile(ctx: Surface2D, m: Missile): void {
  const scale = m.destroyerAA ? 0.6 : m.a2aLong ? 0.8 : m.airLaunched ? 0.55 : 1;
  ctx.scale(scale, scale);
  if (m.coldLaunch) flame(ctx, '#d8dde0', -4, 3, 2, 0.3 + 0.15 * Math.sin(30 * m.age));
  else rocketFlame(ctx, m);
  rocketBody(ctx, m.a2aLong ? '#eef1f3' : '#8d9298');
}

function rocketFlame(ctx: Surface2D, m: Missile): void {
  const k = flicker(m, 50, 0.3);
  flame(ctx, ORANGE, -5, 5 * k, 2, k);
  flame(ctx, YELLOW, -3, 3 * k, 1.2, 0.8 * k);
}

function rocketBody(ctx: Surface2D, colour: string): void {
  block(ctx, colour, -3, 7, -1.5, 1.5);
  nose(ctx, '#c9cdd1', 7, 1.5, 10);
  block(ctx, '#6b6f35', 5, 7, -1.5, 1.5);
  blockFins(ctx, '#7b8086', -3, -1, 1.5, 2.5);
}

// ---------------------------------------------------------------- interceptors

/**
 * Slim and white with a blue band, so that it can't be taken for a shield's black interceptor or for an attacking
 * missile.
 */
function drawBatteryInterceptor(ctx: Surface2D, m: Missile): void {
  const k = flicker(m, 55, 0.25);
  if (m.phase === 'rising' || m.phase === undefined) {
    flame(ctx, '#dfe4e8', -6, 4.5, 3.2, 0.55);
    flame(ctx, ORANGE, -4.5, 2.6 * k, 1.3, 0.7 * k);
  } else {
    const length = m.phase === 'boost' ? 12 + Math.min(8, (m.speed ?? 0) / 120) : 7;
    flame(ctx, '#5a9bff', -3 - length / 2, (length * k) / 2 + 1, 2.4, 0.55 * k);
    flame(ctx, '#f2f8ff', -3 - length / 4, (length * k) / 4 + 0.8, 1.2, 0.9 * k);
  }
  block(ctx, '#f4f6f8', -3, 8, -1.2, 1.2);
  shade(ctx, '#000', 0.18, -3, 8, 0.3, 1.2);
  block(ctx, '#2f6fe0', 3, 4.6, -1.2, 1.2);
  nose(ctx, '#c9cdd1', 8, 1.2, 11.5);
  disc(ctx, '#22262b', 11, 0, 0.6);
  blockFins(ctx, '#d5dade', -3, -0.8, 1.2, 2.4);
  blockFins(ctx, '#d5dade', 4.5, 5.7, 1.2, 1.9);
}

function drawShieldInterceptor(ctx: Surface2D, m: Missile): void {
  ctx.scale(1.3, 1.3);
  const k = 0.6 + 0.3 * Math.sin(60 * m.age);
  flame(ctx, '#3f7dff', -5, 5 * k, 2, k);
  flame(ctx, '#b8d4ff', -3, 3 * k, 1.2, 0.7 * k);
  block(ctx, '#101216', -2, 8, -1.3, 1.3);
  nose(ctx, '#3a3e45', 8, 1.3, 11.5);
  blockFins(ctx, '#101216', -2, 0, 1.3, 2.5);
  if (match.isMultiplayer && !match.isHost) layGuestTrail(m);
}

/** Seconds of match time between two puffs of smoke, minus a margin for rounding errors. */
const PUFF_GAP = 0.05 - 1e-9;

/**
 * On the host, `flyInterceptor` creates the smoke. A guest doesn't run it, so smoke is added here while the interceptor
 * is drawn, at the pace of the match.
 */
function layGuestTrail(m: Missile): void {
  const since = clock.gameTime - (m.intSmokeT ?? -Infinity);
  if (since >= 0 && since < PUFF_GAP) return;
  m.intSmokeT = clock.gameTime;
  const x = m.x - Math.cos(m.angle) * 8 + spread(1.5);
  const y = m.y - Math.sin(m.angle) * 8 + spread(1.5);
  const puff = spawnEffect('smoke', x, y);
  if (!puff) return;
  puff.maxLife = 0.4 + cosmeticRandom() * 0.3;
  puff.dx = spread(4);
  puff.dy = spread(4) - 5;
}

// ---------------------------------------------------------------- torpedoes

function drawTorpedo(ctx: Surface2D): void {
  oval(ctx, '#16241d', 0, 0, 8, 2.5);
  nose(ctx, '#2c4236', 6, 2, 10);
  block(ctx, GREY, -9, -7, -1.5, 1.5);
}

/** Distance behind the torpedo and radius of each bubble. */
const BUBBLES = [
  [5, 1.2],
  [10, 0.9],
  [15, 0.6],
] as const;

export function drawTorpedoWake(ctx: Surface2D, m: Missile, x: number, y: number): void {
  ctx.globalAlpha = 0.28;
  for (const [behind, r] of BUBBLES) {
    disc(ctx, '#bfe4f2', x - Math.cos(m.angle) * behind + spread(1), y - Math.sin(m.angle) * behind + spread(1), r);
  }
  ctx.globalAlpha = 1;
}

/** By far the smallest missile on the map. It moves just under the surface. */
function drawSubTorpedoBody(ctx: Surface2D, m: Missile): void {
  ctx.globalAlpha = 0.35;
  oval(ctx, '#bcdce6', 0, 0, 4.5, 1.8);
  ctx.globalAlpha = 0.85;
  oval(ctx, '#12303a', 0, 0, 3.5, 0.9);
  disc(ctx, '#9aa7ad', 2.6, 0, 0.6);
  ctx.globalAlpha = 0.55;
  ctx.strokeStyle = '#f2fbff';
  ctx.lineWidth = 0.6;
  ctx.beginPath();
  ctx.moveTo(-1.5, -1.8);
  ctx.lineTo(4, 0);
  ctx.lineTo(-1.5, 1.8);
  ctx.stroke();
  ctx.globalAlpha = 0.45 + 0.35 * Math.abs(Math.sin(30 * (m.age || 0)));
  disc(ctx, '#ffffff', -4.5, 0, 0.8);
  ctx.globalAlpha = 1;
}
