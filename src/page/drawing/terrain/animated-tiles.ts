import { FOG_HIDDEN, T_OIL, T_WATER, TILE } from '../../../match/world/match-setup';
import { clock, fog, ground, view } from '../../../match/world/state';
import { surface } from '../surface';
import type { AnimTileIndex, Surface2D } from '../types';
import { tileByte } from './noise';
import { drawSwell, measureWetness } from './swell';

const WATER = 1;
const LAND_OIL = 2;
const SEA_OIL = 4;
const FOAM = 8;

/** Lists the tiles that the map layer animates, with all data about them that never changes. */
export function buildAnimTiles(): void {
  const { tileMap, MAP_W, MAP_H, seaOilTiles } = ground;
  const { foamSegs } = surface;
  const count = MAP_W * MAP_H;
  const index: AnimTileIndex = {
    flags: new Uint8Array(count),
    foamIx: new Int32Array(count).fill(-1),
    foam: [],
    rowStart: new Int32Array(MAP_H + 1),
    tx: new Uint16Array(0),
    wet: measureWetness(surface.waterDist),
    src: {
      tileMap,
      foamSegs: foamSegs,
      W: MAP_W,
      H: MAP_H,
      oil: seaOilTiles ?? null,
      oilSize: seaOilTiles?.size ?? 0,
    },
  };
  const columns: number[] = [];
  for (let ty = 0; ty < MAP_H; ty++) {
    index.rowStart[ty] = columns.length;
    for (let tx = 0; tx < MAP_W; tx++) {
      const i = ty * MAP_W + tx;
      const kind = tileMap?.[i];
      if (kind !== T_WATER && kind !== T_OIL) continue;
      columns.push(tx);
      index.flags[i] = kind === T_WATER ? WATER : LAND_OIL;
    }
  }
  index.rowStart[MAP_H] = columns.length;
  index.tx = Uint16Array.from(columns);
  for (const tile of seaOilTiles ?? []) if (isTile(tile, count)) index.flags[tile] |= SEA_OIL;
  for (const [tile, segments] of foamSegs ?? []) {
    if (!segments || !isTile(tile, count)) continue;
    index.foamIx[tile] = index.foam.length;
    index.foam.push(segments);
    index.flags[tile] |= FOAM;
  }
  surface.animTiles = index;
}

function isTile(index: number, count: number): boolean {
  return Number.isInteger(index) && index >= 0 && index < count;
}

/** Whether the list is missing, or was built from data that has been replaced since. */
function animTilesStale(): boolean {
  const src = surface.animTiles?.src;
  if (!src) return true;
  const { tileMap, MAP_W, MAP_H, seaOilTiles } = ground;
  return (
    src.tileMap !== tileMap ||
    src.W !== MAP_W ||
    src.H !== MAP_H ||
    src.foamSegs !== surface.foamSegs ||
    src.oil !== (seaOilTiles ?? null) ||
    src.oilSize !== (seaOilTiles?.size ?? 0)
  );
}

/** A range of tiles, without the column `endX` and the row `endY`. */
export interface TileRange {
  readonly startX: number;
  readonly startY: number;
  readonly endX: number;
  readonly endY: number;
}

/**
 * Draws the animations of the tiles. `swell` tells whether waves are drawn, too: those of the whole view, those of a
 * single block, or none.
 */
export function drawAnimatedTiles({ startX, startY, endX, endY }: TileRange, swell: 'view' | 'block' | null): void {
  if (animTilesStale()) buildAnimTiles();
  const index = surface.animTiles!;
  const { rowStart, tx } = index;
  if (swell) drawSwell(index, startX, startY, endX, endY, swell);
  for (let ty = startY; ty < endY; ty++) {
    const rowEnd = rowStart[ty + 1];
    for (let at = firstFrom(tx, rowStart[ty], rowEnd, startX); at < rowEnd && tx[at] < endX; at++) {
      drawTile(tx[at], ty);
    }
  }
  surface.ctx.globalAlpha = 1;
}

/** Whether anything moves on any of the tiles. */
export function hasAnimatedTiles({ startX, startY, endX, endY }: TileRange): boolean {
  if (animTilesStale()) buildAnimTiles();
  const { rowStart, tx } = surface.animTiles!;
  for (let ty = startY; ty < endY; ty++) {
    const rowEnd = rowStart[ty + 1];
    const at = firstFrom(tx, rowStart[ty], rowEnd, startX);
    if (at < rowEnd && tx[at] < endX) return true;
  }
  return false;
}

/** The first index between `from` and `to` whose column is at least `column`; `to` if there is none. */
function firstFrom(columns: Uint16Array, from: number, to: number, column: number): number {
  while (from < to) {
    const middle = (from + to) >> 1;
    if (columns[middle] < column) from = middle + 1;
    else to = middle;
  }
  return from;
}

/** Draws the animations of one listed tile. */
function drawTile(tx: number, ty: number): void {
  const i = ty * ground.MAP_W + tx;
  if (fog.fogMap?.[i] === FOG_HIDDEN) return;
  const { ctx, animTiles } = surface;
  const index = animTiles!;
  const flags = index.flags[i];
  const sx = tx * TILE - view.camX;
  const sy = ty * TILE - view.camY;
  if (!(flags & WATER)) {
    if (flags & LAND_OIL) drawLandOil(ctx, sx + TILE / 2, sy + TILE / 2, tx, ty);
    return;
  }
  if (flags & SEA_OIL) drawSeep(ctx, sx + TILE / 2, sy + TILE / 2, tx, ty);
  const v = tileByte(tx, ty);
  if ((v & 7) === 0) drawGlint(ctx, sx, sy, tx, ty, v);
  if (flags & FOAM) drawFoam(ctx, index.foam[index.foamIx[i]], tx, ty);
}

// ---------------------------------------------------------------- water

/** A dark patch of oil with bubbles, so that an unused oil field at sea can be seen from far away. */
function drawSeep(ctx: Surface2D, cx: number, cy: number, tx: number, ty: number): void {
  const phase = clock.gameTime * 0.5 + tx * 0.7 + ty * 1.1;
  const turn = Math.sin(0.3 * phase) * 0.4;
  ctx.globalAlpha = 0.5;
  ctx.fillStyle = '#0b1a24';
  fillEllipse(ctx, cx, cy, 0.42 * TILE, 0.3 * TILE, turn);
  ctx.globalAlpha = 0.3;
  ctx.fillStyle = '#1d3b47';
  fillEllipse(ctx, cx, cy, 0.26 * TILE, 0.18 * TILE, turn);
  ctx.fillStyle = '#2a4d5c';
  for (let b = 0; b < 3; b++) {
    const q = (0.22 * phase + 0.33 * b) % 1;
    const radius = 1.1 + 1.6 * q;
    ctx.globalAlpha = 0.55 * Math.sin(q * Math.PI);
    fillEllipse(ctx, cx + 4 * Math.cos(2.1 * b), cy + 5 - 11 * q, radius, radius, 0);
  }
}

function drawGlint(ctx: Surface2D, sx: number, sy: number, tx: number, ty: number, v: number): void {
  const g = 0.5 * Math.sin(0.5 * clock.gameTime + 0.8 * tx + 1.2 * ty) + 0.5;
  if (g <= 0.5) return;
  ctx.globalAlpha = 0.35 * (g - 0.5);
  ctx.fillStyle = '#ddeeff';
  fillEllipse(ctx, sx + (v & 28), sy + ((v >> 3) & 28), 2 + (v % 3), 1, 0);
}

const FOAM_ALPHA = 0.13;

/** The phase differs little between neighbouring tiles, so that the line of foam doesn't break while it moves. */
function drawFoam(ctx: Surface2D, segments: Float32Array, tx: number, ty: number): void {
  const f = 0.7 * clock.gameTime + 0.13 * tx + 0.09 * ty;
  const dx = 1.2 * Math.sin(f) - view.camX;
  const dy = 1.2 * Math.cos(0.9 * f) - view.camY;
  ctx.globalAlpha = surface.cachedPal?.foamAlpha ?? FOAM_ALPHA;
  ctx.strokeStyle = '#dcebf2';
  ctx.lineWidth = 2;
  ctx.beginPath();
  for (let at = 0; at < segments.length; at += 4) {
    ctx.moveTo(segments[at] + dx, segments[at + 1] + dy);
    ctx.lineTo(segments[at + 2] + dx, segments[at + 3] + dy);
  }
  ctx.stroke();
}

// ---------------------------------------------------------------- oil on land

/** A shine that changes between blue and violet, and a core that pulses at the same time on all oil fields. */
function drawLandOil(ctx: Surface2D, cx: number, cy: number, tx: number, ty: number): void {
  const m = 0.5 * Math.sin(0.9 * clock.gameTime + 0.6 * tx + 0.4 * ty) + 0.5;
  ctx.globalAlpha = 1;
  ctx.fillStyle = getOilRgba(Math.round(18 + 45 * m), Math.round(12 + 28 * m), Math.round(48 + 65 * m));
  fillEllipse(ctx, cx, cy, 9, 6, 0);
  const pulse = 0.5 * Math.sin(1.8 * clock.gameTime) + 0.5;
  ctx.fillStyle = coreColour(Math.round(80 + 40 * pulse));
  fillEllipse(ctx, cx, cy, 2.5 + 0.5 * pulse, 2.5 + 0.5 * pulse, 0);
}

const oilColours = new Map<number, string>();

/**
 * The colour of the shine on oil, as text. All three channels follow one value, so there are few such texts to keep.
 */
function getOilRgba(r: number, g: number, b: number): string {
  const key = (r << 16) | (g << 8) | b;
  let colour = oilColours.get(key);
  if (!colour) oilColours.set(key, (colour = `rgba(${r},${g},${b},0.75)`));
  return colour;
}

const core = { green: -1, colour: '' };

function coreColour(green: number): string {
  if (core.green !== green) {
    core.green = green;
    core.colour = `rgba(220,${green},0,0.9)`;
  }
  return core.colour;
}

function fillEllipse(ctx: Surface2D, x: number, y: number, rx: number, ry: number, turn: number): void {
  ctx.beginPath();
  ctx.ellipse(x, y, rx, ry, turn, 0, 2 * Math.PI);
  ctx.fill();
}
