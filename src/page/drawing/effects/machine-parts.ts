import { SLOT_COLORS } from '../../../match/world/match-setup';
import type { Effect } from '../../../match/world/records/effects';
import { artRand } from '../art-noise';
import { box, disc, line, oval, seg, shape } from '../brush';
import { DOG, dogHipPod, dogRR } from '../infantry/robot-dog';
import { drawAirPartArt } from '../remains/aircraft-parts';
import { drawShipPartArt } from '../remains/ship-parts';
import type { Surface2D } from '../types';
import { drawPiece, type Flight } from './debris';
import type { EffectPainter } from './painter';

const RED_WIRE = '#d44';
const BLUE_WIRE = '#48f';

const DOG_FLIGHT: Flight = { lift: 0.28, air: 0.95, low: 0.6, airAbove: 3, shadowAbove: 5, shadow: 0.12 };
const SPIDER: Flight = { lift: 0.3, air: 0.95, low: 0.6, airAbove: 4, shadowAbove: 6, shadow: 0.12 };
const ROTOR: Flight = { lift: 0.28, air: 0.95, low: 0.85, airAbove: 3, shadowAbove: 3, shadow: 0.12 };
const PART: Flight = { lift: 0.28, air: 0.95, low: 0.85, airAbove: 3, shadowAbove: 5, shadow: 0.13 };

const spin = (ef: Effect, rate: number): number => (ef.spinRate ?? rate) * ef.age + ef.seed;

/** A spark at a broken end; it jumps sixty times a second. */
function drawBreakSpark(ctx: Surface2D, ef: Effect, r: number, x: number, y: number, w: number, h: number): void {
  const rand = artRand(Math.floor(ef.seed * 1e9), Math.floor(ef.age * 60));
  const dx = w * rand();
  disc(ctx, 'rgba(255,220,80,0.9)', x + dx, y + h * rand(), r);
}

// ---------------------------------------------------------------- robot dog and spider

export const drawDogLimb: EffectPainter = (ctx, ef, sx, sy, _p, q) =>
  drawPiece(ctx, ef, sx, sy, q, DOG_FLIGHT, spin(ef, 8), 4, 1.5, paintDogLimb);

function paintDogLimb(ctx: Surface2D, ef: Effect): void {
  ctx.scale(ef.limbFlip ?? 1, 1);
  const limb = ef.limbType ?? 'leg_front';
  if (limb === 'leg_front' || limb === 'leg_rear') paintDogLeg(ctx, limb === 'leg_rear');
  else if (limb === 'head') paintDogHead(ctx, ef);
  else if (limb === 'body') paintDogBody(ctx, ef);
}

function paintDogLeg(ctx: Surface2D, isRear: boolean): void {
  ctx.lineCap = 'round';
  ctx.lineJoin = 'round';
  line(ctx, '#2a2d32', DOG.limb + 0.5, 0, -1, -2.2, 4.4, 1.2, 10.2);
  line(ctx, '#767c85', DOG.limb, 0, -1, -2.2, 4.4, 1.2, 10.2);
  disc(ctx, '#5c636b', -2.2, 4.4, DOG.knee);
  oval(ctx, '#22252a', 1.2, 10.2, 0.95, 0.6);
  if (isRear) dogHipPod(ctx, 0, -1.4, 0.85 * DOG.hip, true);
  seg(ctx, RED_WIRE, 0.6, -1.4, -1.8, 0.6, -3.6);
  seg(ctx, BLUE_WIRE, 0.5, 1.2, -1.6, -0.8, -4.4);
}

function paintDogHead(ctx: Surface2D, ef: Effect): void {
  const { round, faceLen } = DOG;
  ctx.fillStyle = '#2b2f35';
  dogRR(ctx, -4.5, -3, 5.5, 5.4, 0.8 * round);
  ctx.fill();
  shape(ctx, '#20242a', 1, -2.6, 1 + faceLen, -1.4, 1 + faceLen, 1.2, 1, 2.4);
  const eye = `rgba(255,50,30,${Math.sin(15 * ef.age) > 0 ? 0.8 : 0.3})`;
  box(ctx, eye, 1 + 0.42 * faceLen, -0.6, 0.5 * faceLen, 1.6);
  line(ctx, 'rgba(0,0,0,0.5)', 0.7, -4.5, -3, -3.2, -1, -4.5, 1.2);
  line(ctx, RED_WIRE, 0.5, -4.2, 2.4, -6.2, 4.2, -5.2, 6);
}

function paintDogBody(ctx: Surface2D, ef: Effect): void {
  ctx.fillStyle = '#2b2f35';
  dogRR(ctx, -6, -3, 12, 6, DOG.round);
  ctx.fill();
  box(ctx, 'rgba(0,0,0,0.5)', -4, -3, 8, 2.2);
  for (let x = -3.6; x < 3; x += 2.1) seg(ctx, 'rgba(0,0,0,0.3)', 0.35, x, -0.2, x, 2.2);
  seg(ctx, 'rgba(255,255,255,0.14)', 0.5, -4, -2.7, 4, -2.7);
  line(ctx, 'rgba(0,0,0,0.5)', 0.8, -2, -3, 1, 0, -1, 3);
  line(ctx, RED_WIRE, 0.5, 6, 0, 8, 2, 7, 4);
  seg(ctx, BLUE_WIRE, 0.5, 6, 1, 9, -1);
  if (Math.sin(20 * ef.age + ef.seed) > 0.5) drawBreakSpark(ctx, ef, 1, 6, -2, 2, 4);
}

export const drawSpiderLeg: EffectPainter = (ctx, ef, sx, sy, _p, q) =>
  drawPiece(ctx, ef, sx, sy, q, SPIDER, spin(ef, 6), 6, 2, paintSpiderLeg);

/** The leg turns about its broken end. */
function paintSpiderLeg(ctx: Surface2D, ef: Effect): void {
  seg(ctx, '#4a4a4a', 3.5, 0, 0, 6, 14);
  disc(ctx, '#555', 6, 14, 2);
  seg(ctx, '#5a5a5a', 2.8, 6, 14, 2, 28);
  box(ctx, '#666', 0, 27, 4, 2);
  seg(ctx, RED_WIRE, 0.7, -1, 0, -3, -3);
  seg(ctx, BLUE_WIRE, 0.5, 1, 0, 3, -4);
  if (Math.sin(18 * ef.age + ef.seed) > 0.4) drawBreakSpark(ctx, ef, 1.5, -2, -2, 4, 3);
}

// ---------------------------------------------------------------- aircraft and ships

/** A rotor torn off: the blades go on turning, the hub doesn't. */
export const drawRotorDebris: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const L = ef.rotorLen ?? 12;
  drawPiece(ctx, ef, sx, sy, q, ROTOR, 0, 0.6 * L, 0.2 * L, paintRotor);
};

function paintRotor(ctx: Surface2D, ef: Effect): void {
  const n = Math.max(2, ef.rotorBlades ?? 3);
  const L = ef.rotorLen ?? 12;
  const c = Math.max(1.4, 0.13 * L);
  const turn = (ef.rotorAngle ?? 0) + (ef.rotorSpin ?? 10) * ef.age;
  for (let b = 0; b < n; b++) {
    ctx.save();
    ctx.rotate(turn + (2 * Math.PI * b) / n);
    shape(ctx, '#4a4a4a', 1.6, -0.5 * c, 0.92 * L, -0.26 * c, L, 0, 0.92 * L, 0.26 * c, 1.6, 0.5 * c);
    const edge = [1.6, -0.5 * c, 0.92 * L, -0.26 * c, 0.92 * L, -0.08 * c, 1.6, -0.18 * c];
    shape(ctx, 'rgba(255,255,255,0.16)', ...edge);
    box(ctx, 'rgba(0,0,0,0.22)', 1.6, 0.16 * c, 0.85 * L, 0.2 * c);
    ctx.restore();
  }
  ctx.rotate(ef.seed);
  shape(ctx, '#2f2f2f', -1.8, 0, 1.8, 0, 1.2, 5.4, -0.4, 4.2, -1.5, 5);
  disc(ctx, '#3a3a3a', 0, 0, 2.6);
  disc(ctx, '#5c5c5c', -0.5, -0.6, 1.3);
  seg(ctx, RED_WIRE, 0.6, 0.8, 3.4, 3.2, 5.6);
}

/** The colours of the side that the aircraft or ship belonged to. */
const colourOf = (ef: Effect) => SLOT_COLORS[ef.teamColorIdx ?? 0] ?? SLOT_COLORS[0];

export const drawAircraftPart: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const scale = ef.acScale ?? 1;
  drawPiece(ctx, ef, sx, sy, q, PART, spin(ef, 4), 6 * scale, 2.2 * scale, paintAircraftPart);
};

function paintAircraftPart(ctx: Surface2D, ef: Effect): void {
  const scale = ef.acScale ?? 1;
  if (scale !== 1) ctx.scale(scale, scale);
  if (ef.acType) drawAirPartArt(ctx, ef.acPartId ?? '', ef.acType, colourOf(ef));
}

export const drawShipPart: EffectPainter = (ctx, ef, sx, sy, _p, q) =>
  drawPiece(ctx, ef, sx, sy, q, PART, spin(ef, 4), 6, 2.2, paintShipPart);

function paintShipPart(ctx: Surface2D, ef: Effect): void {
  if (ef.shipType) drawShipPartArt(ctx, ef.shipPartId ?? '', colourOf(ef));
}
