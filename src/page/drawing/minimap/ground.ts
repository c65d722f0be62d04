import { getTerrainPalette } from '../../../match/map/map-mode';
import type { TileBox } from '../../../match/vision/fog';
import { FOG_HIDDEN, FOG_VISIBLE, T_BRIDGE, T_OIL, T_WATER, TILE } from '../../../match/world/match-setup';
import { fog, ground } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';

/*
 * The minimap's ground with its fog, kept as a picture. Each cell of the picture stands for two by two tiles. Cells are
 * painted a little too large, so that no seam shows between neighbours. Therefore their edges blend, and a repaint of
 * some cells must take care to give exactly the same pixels as a repaint of all.
 */

interface GroundPicture {
  ctx: Surface2D;
  /** Changed cells are repainted here, and their rectangles are then copied to `ctx`. */
  scratch: Surface2D;
  /** The colour that each cell was last painted in. */
  mmPainted: Uint8Array;
  /** 1 for cells that the current repaint still has to paint. */
  mmMark: Uint8Array;
}

let kept: GroundPicture | null = null;
whenPicturesAreLost(dropMinimapGround);

/** Drops a picture that was lost or has to change its size; the next drawing makes a new one. */
export function dropMinimapGround(): void {
  kept = null;
}

/** The up-to-date picture of the ground, in the given size. */
export function paintMinimapGround(width: number, height: number): Picture {
  if (!kept) {
    kept = makeGround(width, height);
    fog.mmFogDirty = true;
  }
  if (fog.mmFogDirty || fog.mmFogBox) {
    measureCells(width, height);
    mixColours();
    if (fog.mmFogDirty || !fog.mmFogBox || kept.mmPainted.length !== cells.columns * cells.rows) repaintAll(kept);
    else repaintChanges(kept, fog.mmFogBox);
    fog.mmFogDirty = false;
    fog.mmFogBox = null;
  }
  return kept.ctx.canvas;
}

function makeGround(width: number, height: number): GroundPicture {
  const none = new Uint8Array(0);
  return {
    ctx: makePicture(width, height).ctx,
    scratch: makePicture(width, height).ctx,
    mmPainted: none,
    mmMark: none,
  };
}

/** The cells of the present picture; lengths in its pixels. */
const cells = { columns: 0, rows: 0, tileW: 0, tileH: 0, w: 0, h: 0, pictureW: 0, pictureH: 0 };

function measureCells(width: number, height: number): void {
  cells.columns = Math.ceil(ground.MAP_W / 2);
  cells.rows = Math.ceil(ground.MAP_H / 2);
  cells.tileW = (TILE * width) / ground.WORLD_W;
  cells.tileH = (TILE * height) / ground.WORLD_H;
  // Rounded up, plus a pixel: otherwise, the background would show where the edges of two cells share a pixel.
  cells.w = Math.ceil(2 * cells.tileW) + 1;
  cells.h = Math.ceil(2 * cells.tileH) + 1;
  cells.pictureW = width;
  cells.pictureH = height;
}

// ---------------------------------------------------------------- colours

const BACKGROUND = '#111';
const HIDDEN = 0;
const WATER = 1;
const WATER_SEEN = 2;
const GRASS = 3;
const GRASS_SEEN = 4;
const OIL = 5;
const BRIDGE = 6;

/** Indexed by the numbers above; `mixColours` fills the four empty ones before each repaint. */
const colours = ['#050505', '', '', '', '', '#332200', '#4a4a48'];

function mixColours(): void {
  const palette = getTerrainPalette();
  colours[WATER] = palette.mmWater;
  colours[WATER_SEEN] = palette.mmWaterSeen;
  colours[GRASS] = palette.mmGrass;
  colours[GRASS_SEEN] = palette.mmGrassSeen;
}

/** The colour of a cell is that of its top-left tile. */
function mmCellCol(tx: number, ty: number): number {
  const value = fog.fogMap?.[ty * ground.MAP_W + tx] ?? FOG_HIDDEN;
  if (value === FOG_HIDDEN) return HIDDEN;
  const isSeenNow = value === FOG_VISIBLE;
  switch (getTile(tx, ty)) {
    case T_WATER:
      return isSeenNow ? WATER : WATER_SEEN;
    case T_OIL:
      return OIL;
    case T_BRIDGE:
      return BRIDGE;
    default:
      return isSeenNow ? GRASS : GRASS_SEEN;
  }
}

let brush = -1;

function paintCell(ctx: Surface2D, painted: Uint8Array, tx: number, ty: number): void {
  const colour = mmCellCol(tx, ty);
  painted[cellAt(tx, ty)] = colour;
  if (colour !== brush) {
    ctx.fillStyle = colours[colour];
    brush = colour;
  }
  ctx.fillRect(tx * cells.tileW, ty * cells.tileH, cells.w, cells.h);
}

function cellAt(tx: number, ty: number): number {
  return (ty >> 1) * cells.columns + (tx >> 1);
}

// ---------------------------------------------------------------- everything

function repaintAll(picture: GroundPicture): void {
  const { ctx } = picture;
  const count = cells.columns * cells.rows;
  if (picture.mmPainted.length !== count) {
    picture.mmPainted = new Uint8Array(count);
    picture.mmMark = new Uint8Array(count);
  }
  ctx.fillStyle = BACKGROUND;
  ctx.fillRect(0, 0, cells.pictureW, cells.pictureH);
  brush = -1;
  for (let ty = 0; ty < ground.MAP_H; ty += 2) {
    for (let tx = 0; tx < ground.MAP_W; tx += 2) paintCell(ctx, picture.mmPainted, tx, ty);
  }
}

// ---------------------------------------------------------------- changes only

/** Changed cells that are repainted together, and the whole pixels that they touch. */
interface Region extends TileBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

function newRegion(): Region {
  return { x0: 0, y0: 0, x1: 0, y1: 0, left: 0, top: 0, right: 0, bottom: 0 };
}

/**
 * Changes are gathered in squares with a side of this many tiles, so that two fights far apart don't cause a repaint of
 * all the land between them.
 */
const CHUNK = 8;

const chunks: Region[] = [];
const wholeRegion = newRegion();
const wholeOnly = [wholeRegion];

/** The tiles to search for marked cells. */
const scan: TileBox = { x0: 0, y0: 0, x1: 0, y1: 0 };

/**
 * Repaints on `scratch` all cells that reach into a region, in the same order as `repaintAll`, and copies the region's
 * pixels to `ctx`. Cells aren't clipped, since a clipped cell would blend differently at its edge.
 */
function repaintChanges(picture: GroundPicture, box: TileBox): void {
  const chunkCount = gatherChunks(picture.mmPainted, box);
  if (chunkCount === 0) return;
  const isScattered = isCheaperThanWhole(chunkCount);
  const regions = isScattered ? chunks : wholeOnly;
  const count = isScattered ? chunkCount : 1;

  const { ctx, scratch } = picture;
  Object.assign(scan, { x0: ground.MAP_W, y0: ground.MAP_H, x1: -1, y1: -1 });
  scratch.fillStyle = BACKGROUND;
  for (let i = 0; i < count; i++) {
    const region = regions[i];
    outline(region);
    scratch.fillRect(region.left, region.top, region.right - region.left, region.bottom - region.top);
    markCells(picture.mmMark, region);
  }
  paintMarked(picture);
  for (let i = 0; i < count; i++) {
    const { left, top, right, bottom } = regions[i];
    const w = right - left;
    const h = bottom - top;
    ctx.drawImage(scratch.canvas, left, top, w, h, left, top, w, h);
  }
}

/**
 * Finds the boxes around changed cells: a tight one for each chunk in `chunks`, and one around all of them in
 * `wholeRegion`. Returns the number of chunks.
 */
function gatherChunks(painted: Uint8Array, box: TileBox): number {
  let count = 0;
  for (let cy = box.y0 - (box.y0 % CHUNK); cy <= box.y1; cy += CHUNK) {
    for (let cx = box.x0 - (box.x0 % CHUNK); cx <= box.x1; cx += CHUNK) {
      const chunk = (chunks[count] ??= newRegion());
      if (!boxChanges(chunk, painted, cx, cy, box)) continue;
      if (count++ === 0) copyBox(wholeRegion, chunk);
      else growBox(wholeRegion, chunk.x0, chunk.y0, chunk.x1, chunk.y1);
    }
  }
  return count;
}

/** Finds the box around a chunk's cells that have changed their colour; false when there are none. */
function boxChanges(chunk: Region, painted: Uint8Array, cx: number, cy: number, box: TileBox): boolean {
  let found = false;
  const right = Math.min(box.x1, cx + CHUNK - 1);
  const bottom = Math.min(box.y1, cy + CHUNK - 1);
  for (let ty = Math.max(box.y0, cy); ty <= bottom; ty += 2) {
    for (let tx = Math.max(box.x0, cx); tx <= right; tx += 2) {
      if (painted[cellAt(tx, ty)] === mmCellCol(tx, ty)) continue;
      if (found) growBox(chunk, tx, ty, tx, ty);
      else {
        chunk.x0 = chunk.x1 = tx;
        chunk.y0 = chunk.y1 = ty;
      }
      found = true;
    }
  }
  return found;
}

function copyBox(to: TileBox, from: TileBox): void {
  to.x0 = from.x0;
  to.y0 = from.y0;
  to.x1 = from.x1;
  to.y1 = from.y1;
}

function growBox(box: TileBox, x0: number, y0: number, x1: number, y1: number): void {
  if (x0 < box.x0) box.x0 = x0;
  if (y0 < box.y0) box.y0 = y0;
  if (x1 > box.x1) box.x1 = x1;
  if (y1 > box.y1) box.y1 = y1;
}

function isCheaperThanWhole(chunkCount: number): boolean {
  let cost = 0;
  for (let i = 0; i < chunkCount; i++) cost += costOf(chunks[i]);
  return cost < costOf(wholeRegion);
}

/** The cost of a repaint in cells: the box, the neighbours that reach into it, and a fixed part for each region. */
function costOf({ x0, y0, x1, y1 }: TileBox): number {
  return ((x1 - x0) / 2 + 5) * ((y1 - y0) / 2 + 5) + 8;
}

function outline(region: Region): void {
  const { tileW, tileH, w, h, pictureW, pictureH } = cells;
  region.left = Math.max(0, Math.floor(region.x0 * tileW) - 1);
  region.top = Math.max(0, Math.floor(region.y0 * tileH) - 1);
  region.right = Math.min(pictureW, Math.ceil(region.x1 * tileW + w) + 1);
  region.bottom = Math.min(pictureH, Math.ceil(region.y1 * tileH + h) + 1);
}

/** Marks every cell that reaches into the region or comes within a pixel of it. */
function markCells(marks: Uint8Array, { left, top, right, bottom }: Region): void {
  const { tileW, tileH, w, h } = cells;
  const endX = Math.min(ground.MAP_W, Math.floor((right + 1) / tileW) + 2);
  const endY = Math.min(ground.MAP_H, Math.floor((bottom + 1) / tileH) + 2);
  for (let ty = firstCell((top - 1 - h) / tileH); ty < endY; ty += 2) {
    if (ty * tileH + h < top - 1 || ty * tileH > bottom + 1) continue;
    for (let tx = firstCell((left - 1 - w) / tileW); tx < endX; tx += 2) {
      if (tx * tileW + w < left - 1 || tx * tileW > right + 1) continue;
      marks[cellAt(tx, ty)] = 1;
      growBox(scan, tx, ty, tx, ty);
    }
  }
}

function firstCell(tile: number): number {
  return Math.max(0, Math.floor(tile) - 2) & ~1;
}

function paintMarked({ scratch, mmPainted, mmMark }: GroundPicture): void {
  brush = -1;
  for (let ty = scan.y0; ty <= scan.y1; ty += 2) {
    for (let tx = scan.x0; tx <= scan.x1; tx += 2) {
      const cell = cellAt(tx, ty);
      if (mmMark[cell] === 0) continue;
      mmMark[cell] = 0;
      paintCell(scratch, mmPainted, tx, ty);
    }
  }
}
