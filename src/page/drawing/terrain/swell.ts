import { FOG_HIDDEN, TILE } from '../../../match/world/match-setup';
import { clamp01, eased } from '../../../match/world/numbers';
import { clock, fog, ground, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { surface } from '../surface';
import type { AnimTileIndex, Surface2D } from '../types';
import { clipToShown } from './tile-mask';

/*
 * The swell: bands of light and shade that roll over the water. They are computed on a coarse grid, which is drawn over
 * the view as one smoothed picture, so that no band ends at the edge of a tile.
 */

/** Cells of the grid per tile, across and down. */
const ACROSS = 4;
const DOWN = 8;
const CELL_H = TILE / DOWN;

/** Game seconds until the bands are computed again. They move by a fifth of a pixel in that time. */
const REFRESH = 0.1;
/** How many tiles below its own row a band can reach. */
const BAND_REACH = 2;

/** The swell's greatest opacity, and the height, from 0 to 1, above which a wave becomes visible. */
const STRENGTH = 0.08;
const CALM = 0.15;

const LIGHT = 150 | (200 << 8) | (230 << 16);
const SHADE = 0 | (10 << 8) | (20 << 16);

/** The grid as last computed. It covers the tiles from (x0, y0) to (x1, y1), without column `x1` and row `y1`. */
const newSheet = () => ({
  ctx: null as Surface2D | null,
  image: null as ImageData | null,
  pixels: new Uint32Array(0),
  heights: new Float32Array(0),
  index: null as AnimTileIndex | null,
  time: 0,
  x0: 0,
  y0: 0,
  x1: 0,
  y1: 0,
  hasWater: false,
  columns: 0,
  shows: new Uint8Array(0),
});

/**
 * The view has one grid. The small blocks of ground that are painted one by one share another, so that they don't
 * overwrite the view's.
 */
const sheets = { view: newSheet(), block: newSheet() };
let sheet = sheets.view;
whenPicturesAreLost(() => {
  for (const lost of Object.values(sheets)) Object.assign(lost, { ctx: null, image: null, index: null });
});

/** How wet the ground is, with `ACROSS` × `ACROSS` samples per tile: 0 at the shore, 255 further out on the water. */
export function measureWetness(waterDist: Float32Array | null): Uint8Array {
  const { MAP_W, MAP_H } = ground;
  const width = MAP_W * ACROSS;
  const wet = new Uint8Array(width * MAP_H * ACROSS);
  if (!waterDist) return wet;
  for (let y = 0; y < MAP_H * ACROSS; y++) {
    const fy = (y + 0.5) / ACROSS - 0.5;
    const iy = Math.min(Math.max(Math.floor(fy), 0), MAP_H - 2);
    const wy = clamp01(fy - iy);
    for (let x = 0; x < width; x++) {
      const fx = (x + 0.5) / ACROSS - 0.5;
      const ix = Math.min(Math.max(Math.floor(fx), 0), MAP_W - 2);
      const wx = clamp01(fx - ix);
      const i = iy * MAP_W + ix;
      const above = waterDist[i] + (waterDist[i + 1] - waterDist[i]) * wx;
      const below = waterDist[i + MAP_W] + (waterDist[i + MAP_W + 1] - waterDist[i + MAP_W]) * wx;
      wet[y * width + x] = 255 * eased((above + (below - above) * wy - 0.65) / 0.6);
    }
  }
  return wet;
}

/** Lays the swell over the tiles from (startX, startY) to (endX, endY), without column `endX` and row `endY`. */
export function drawSwell(
  index: AnimTileIndex,
  startX: number,
  startY: number,
  endX: number,
  endY: number,
  of: keyof typeof sheets,
): void {
  sheet = sheets[of];
  const isCurrent =
    sheet.index === index &&
    Math.abs(clock.gameTime - sheet.time) < REFRESH &&
    startX >= sheet.x0 &&
    startY >= sheet.y0 &&
    endX <= sheet.x1 &&
    endY <= sheet.y1;
  if (!isCurrent) raiseSwell(index, startX, startY, endX, endY);
  if (!sheet.hasWater) return;
  const { ctx } = surface;
  ctx.save();
  // A block is so small that the clip would cost more than it saves.
  if (of === 'view') clipToShown(ctx, sheet);
  ctx.globalAlpha = 1;
  ctx.drawImage(
    sheet.ctx!.canvas,
    (startX - sheet.x0) * ACROSS,
    (startY - sheet.y0) * DOWN,
    (endX - startX) * ACROSS,
    (endY - startY) * DOWN,
    startX * TILE - view.camX,
    startY * TILE - view.camY,
    (endX - startX) * TILE,
    (endY - startY) * TILE,
  );
  ctx.restore();
}

function raiseSwell(index: AnimTileIndex, startX: number, startY: number, endX: number, endY: number): void {
  sheet.index = index;
  sheet.time = clock.gameTime;
  sheet.x0 = startX;
  sheet.y0 = Math.max(0, startY - BAND_REACH);
  sheet.x1 = endX;
  sheet.y1 = endY;
  const width = (sheet.x1 - sheet.x0) * ACROSS;
  const height = (sheet.y1 - sheet.y0) * DOWN;
  if (!sheet.image || sheet.image.width < width || sheet.image.height < height) resizeSheet(width, height);
  sheet.columns = sheet.x1 - sheet.x0;
  sheet.heights.fill(0);
  sheet.shows.fill(0);
  sheet.hasWater = false;
  for (let ty = sheet.y0; ty < sheet.y1; ty++) {
    for (let at = index.rowStart[ty]; at < index.rowStart[ty + 1]; at++) {
      const tx = index.tx[at];
      if (tx < sheet.x0 || tx >= sheet.x1 || fog.fogMap?.[ty * ground.MAP_W + tx] === FOG_HIDDEN) continue;
      sheet.hasWater = true;
      sheet.shows[(ty - sheet.y0) * sheet.columns + tx - sheet.x0] = 1;
      for (let i = 0; i < ACROSS; i++) raiseColumn(tx + (i + 0.5) / ACROSS, ty, (tx - sheet.x0) * ACROSS + i, width);
    }
  }
  if (sheet.hasWater) paintSheet(index.wet, width, height);
}

/**
 * The sheet never shrinks: blocks at the map's edge are smaller, and a change of size takes longer than the painting.
 */
function resizeSheet(leastWidth: number, leastHeight: number): void {
  const width = Math.max(leastWidth, sheet.image?.width ?? 0);
  const height = Math.max(leastHeight, sheet.image?.height ?? 0);
  if (sheet.ctx) {
    sheet.ctx.canvas.width = width;
    sheet.ctx.canvas.height = height;
  } else {
    sheet.ctx = makePicture(width, height).ctx;
  }
  sheet.image = sheet.ctx.createImageData(width, height);
  sheet.pixels = new Uint32Array(sheet.image.data.buffer);
  sheet.heights = new Float32Array(width * height);
  sheet.shows = new Uint8Array((width / ACROSS) * (height / DOWN));
}

/** Adds the bands, at most two, that cross a column of the grid in the row of tiles `ty`. `x` is in tiles. */
function raiseColumn(x: number, ty: number, column: number, width: number): void {
  const t = clock.gameTime;
  const s = Math.sin(x * 0.42 + ty * 0.26 + 0.18 * t);
  if (Math.abs(s) <= CALM) return;
  const rise = (s - Math.sign(s) * CALM) / (1 - CALM);
  const top = (0.5 * Math.sin(x * 0.8 + ty * 1.3 + 0.12 * t) + 0.5) * TILE;
  const thickness = 10 + 5 * Math.sin(x * 1.1 + ty * 0.7);
  const row = (ty - sheet.y0) * DOWN;
  raiseBand(column, width, row, top, top + thickness, rise);
  if (top > 8) raiseBand(column, width, row, top + 16, top + 24, rise * Math.min(1, (top - 8) / 4));
}

/** Adds a band from `top` to `bottom`, in pixels below the grid's row `row`, with soft edges. */
function raiseBand(column: number, width: number, row: number, top: number, bottom: number, rise: number): void {
  const last = Math.floor(bottom / CELL_H);
  for (let cell = Math.floor(top / CELL_H); cell <= last; cell++) {
    const covered = Math.min(bottom, (cell + 1) * CELL_H) - Math.max(top, cell * CELL_H);
    const at = (row + cell) * width + column;
    if (at < sheet.heights.length) sheet.heights[at] += (rise * covered) / CELL_H;
  }
}

function paintSheet(wet: Uint8Array, width: number, height: number): void {
  const wetWidth = ground.MAP_W * ACROSS;
  const { heights, pixels } = sheet;
  const stride = sheet.image!.width;
  for (let y = 0; y < height; y++) {
    const wetRow = (sheet.y0 * ACROSS + Math.floor((y * ACROSS) / DOWN)) * wetWidth + sheet.x0 * ACROSS;
    for (let x = 0; x < width; x++) {
      const rise = heights[y * width + x];
      const alpha = Math.min(1, Math.abs(rise)) * STRENGTH * wet[wetRow + x] + 0.5;
      pixels[y * stride + x] = (rise > 0 ? LIGHT : SHADE) | (alpha << 24);
    }
  }
  sheet.ctx!.putImageData(sheet.image!, 0, 0, 0, 0, width, height);
}
