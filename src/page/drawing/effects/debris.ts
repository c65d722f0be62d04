import type { Effect } from '../../../match/world/records/effects';
import { box, disc, oval, shape } from '../brush';
import { drawGore } from '../infantry/gore';
import { drawVehFlying } from '../remains/fragments';
import type { Surface2D } from '../types';
import { fxDebStr } from './colour-texts';
import type { EffectPainter } from './painter';

/** How one kind of flying piece shows its height. */
export interface Flight {
  /** How far up the screen the piece is drawn, as a share of its height above the ground. */
  lift: number;
  /** Opacity above the height `airAbove`, px, and below it. */
  air: number;
  low: number;
  airAbove: number;
  /** The shadow shows from this height on, at this opacity. */
  shadowAbove: number;
  shadow: number;
}

const SMALL: Flight = { lift: 0.28, air: 0.95, low: 0.5, airAbove: 3, shadowAbove: 8, shadow: 0.15 };
const CHUNK: Flight = { lift: 0.28, air: 0.9, low: 0.4, airAbove: 3, shadowAbove: 8, shadow: 0.12 };

/**
 * Draws a flying piece, lifted by its height and turned, and its shadow on the ground. `paint` draws the piece around
 * the origin.
 */
export function drawPiece(
  ctx: Surface2D,
  ef: Effect,
  sx: number,
  sy: number,
  q: number,
  flight: Flight,
  turn: number,
  shadowRx: number,
  shadowRy: number,
  paint: (ctx: Surface2D, ef: Effect) => void,
): void {
  const { sz } = ef;
  ctx.globalAlpha = q * (sz > flight.airAbove ? flight.air : flight.low);
  ctx.save();
  ctx.translate(sx, sy - flight.lift * sz);
  ctx.rotate(turn);
  paint(ctx, ef);
  ctx.restore();
  if (sz <= flight.shadowAbove) return;
  ctx.globalAlpha = flight.shadow * q;
  oval(ctx, '#000', sx, sy, shadowRx, shadowRy);
}

export const drawDebris: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const size = ef.size ?? 3;
  drawPiece(ctx, ef, sx, sy, q, SMALL, 9 * ef.age + ef.seed, 0.8 * size, 0.3 * size, paintDebris);
};

/** The seed decides the colour, from dark brown to yellow. */
function paintDebris(ctx: Surface2D, { seed, size = 3 }: Effect): void {
  const red = Math.floor(100 + 60 * seed);
  const green = Math.floor(45 + 35 * seed);
  const greens = (fxDebStr[red] ??= []);
  box(ctx, (greens[green] ??= `rgb(${red},${green},12)`), -size / 2, -size / 2, size, size);
}

export const drawPartDebris: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const w = ef.partW ?? 4;
  drawPiece(ctx, ef, sx, sy, q, SMALL, 7 * ef.age + ef.seed, 0.8 * w, 0.3 * w, paintPart);
};

function paintPart(ctx: Surface2D, { partShape, partW = 4, partH = 6, partColor = '#888' }: Effect): void {
  if (partShape === 'circle') disc(ctx, partColor, 0, 0, partW);
  else box(ctx, partColor, -partW / 2, -partH / 2, partW, partH);
}

export const drawBuildingChunk: EffectPainter = (ctx, ef, sx, sy, _p, q) => {
  const w = ef.chunkW ?? 8;
  drawPiece(ctx, ef, sx, sy, q, CHUNK, 5 * ef.age + ef.seed, 0.6 * w, 0.2 * w, paintChunk);
};

/** A piece of wall, a beam or a corner of the roof. */
function paintChunk(ctx: Surface2D, { chunkType = 0, chunkW: w = 8, chunkH: h = 6 }: Effect): void {
  if (chunkType < 0.33) {
    box(ctx, '#556', -w / 2, -h / 2, w, h);
    box(ctx, '#334', -1, -1, 2, 2);
  } else if (chunkType < 0.66) box(ctx, '#443322', -0.15 * w, -h / 2, 0.3 * w, h);
  else shape(ctx, '#2a3040', 0, -h / 2, -w / 2, h / 2, w / 2, h / 2);
}

/** A piece that has landed is drawn by `drawRemains` instead. */
export const drawFlyingGore: EffectPainter = (ctx, ef, sx, sy) => {
  if (!ef.goreRest) drawGore(ctx, ef, sx, sy);
};

export const drawFlyingVehiclePart: EffectPainter = (ctx, ef, sx, sy) => {
  if (!ef.partRest) drawVehFlying(ctx, ef, sx, sy);
};
