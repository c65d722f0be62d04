import { fogChangedTiles, type TileBox, widenBox } from '../../../match/vision/fog';
import { FOG_HIDDEN, FOG_SEEN, TILE } from '../../../match/world/match-setup';
import { clock, fog, ground, shock, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { grid } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { clipToShown } from './tile-mask';

// ---------------------------------------------------------------- what has changed

/** Prepares a new match: all of its fog has to be computed. */
export function initFogCanvas(): void {
  fog.fogBlurDirty = true;
  fog.fogBlurBox = null;
  fog.fogFullRepaint = true;
}

const freshBlurBox: TileBox = { x0: 0, y0: 0, x1: 0, y1: 0 };

/** Notes what the last fog pass changed; `drawFog` finds out whether the view shows any of it. */
export function updateFogCanvas(): void {
  const { at, count } = fogChangedTiles;
  fogChangedTiles.count = 0;
  if (fog.fogFullRepaint) {
    fog.fogFullRepaint = false;
    fog.fogBlurDirty = true;
    return;
  }
  const { MAP_W, MAP_H } = ground;
  let x0 = MAP_W;
  let y0 = MAP_H;
  let x1 = -1;
  let y1 = -1;
  for (let i = 0; i < count; i++) {
    const ty = Math.floor(at[i] / MAP_W);
    const tx = at[i] - ty * MAP_W;
    if (tx < x0) x0 = tx;
    if (tx > x1) x1 = tx;
    if (ty < y0) y0 = ty;
    if (ty > y1) y1 = ty;
  }
  if (x1 >= 0) fog.fogBlurBox = widenBox(fog.fogBlurBox, freshBlurBox, x0, y0, x1, y1);
}

// ---------------------------------------------------------------- the shade over the view

/** How many tiles around the view are shaded, too, so that a moving camera seldom needs a new shade. */
const MARGIN = 4;

/**
 * The shade of the fog as it was last computed. It covers the tiles from (x0, y0) to (x1, y1), without column `x1` and
 * row `y1`, and has `samples` × `samples` pixels for each. The soft edges are computed here, because the canvas's own
 * blur would take as long as ten frames.
 */
const sheet = {
  ctx: null as Surface2D | null,
  image: null as ImageData | null,
  pixels: new Uint32Array(0),
  samples: 0,
  x0: 0,
  y0: 0,
  x1: 0,
  y1: 0,
  columns: 0,
  shows: new Uint8Array(0),
};
whenPicturesAreLost(() => void Object.assign(sheet, { ctx: null, image: null, samples: 0 }));

/** Whether there is fog to draw. */
export function hasFog(): boolean {
  return fog.fogMap !== null && !fog.noFog;
}

/** Draws the fog over the view. Its shade is computed again only when it would look different. */
export function drawFog(): void {
  if (!hasFog()) return;
  const hasChanged = takeChanges() || fog.fogBlurDirty;
  if (!coversView() || (hasChanged && !clock.gamePaused)) shadeView(fog.fogMap!);
  layFog();
}

/** Whether changed tiles affect the shade. If none do, the changes are forgotten, since the shade is still right. */
function takeChanges(): boolean {
  const box = fog.fogBlurBox;
  if (!box) return false;
  const { x0, y0, x1, y1 } = sheet;
  const reaches = box.x1 >= x0 - REACH && box.x0 < x1 + REACH && box.y1 >= y0 - REACH && box.y0 < y1 + REACH;
  if (!reaches) fog.fogBlurBox = null;
  return reaches;
}

function coversView(): boolean {
  const { camX, camY, viewW, viewH, camZoom } = view;
  const rim = shakenRim();
  return (
    sheet.samples === samplesAt(camZoom) &&
    camX - rim >= sheet.x0 * TILE &&
    camY - rim >= sheet.y0 * TILE &&
    camX + viewW / camZoom + rim <= sheet.x1 * TILE &&
    camY + viewH / camZoom + rim <= sheet.y1 * TILE
  );
}

/** How much ground beyond the view a shake brings into the picture, in px. */
function shakenRim(): number {
  const { viewW, viewH, camZoom } = view;
  const shift = Math.max(Math.abs(shock.shakeX), Math.abs(shock.shakeY));
  return shift + (grid.lean * Math.max(viewW, viewH)) / (2 * camZoom);
}

/** From far away a tile is only a few pixels wide and needs fewer samples. */
function samplesAt(zoom: number): number {
  return zoom > 0.5 ? 8 : zoom > 0.25 ? 4 : 2;
}

function shadeView(fogMap: Uint8Array): void {
  const { camX, camY, viewW, viewH, camZoom } = view;
  const samples = samplesAt(camZoom);
  sheet.samples = samples;
  const margin = MARGIN + Math.ceil(shakenRim() / TILE);
  sheet.x0 = Math.floor(camX / TILE) - margin;
  sheet.y0 = Math.floor(camY / TILE) - margin;
  sheet.x1 = Math.ceil((camX + viewW / camZoom) / TILE) + margin;
  sheet.y1 = Math.ceil((camY + viewH / camZoom) / TILE) + margin;
  const columns = sheet.x1 - sheet.x0;
  const rows = sheet.y1 - sheet.y0;
  if (sheet.image?.width !== columns * samples || sheet.image.height !== rows * samples) {
    resizeSheet(columns * samples, rows * samples);
  }
  sheet.shows.fill(0);
  const shares = (SHARES[samples] ??= measureShares(samples));
  for (let ty = 0; ty < rows; ty++) {
    for (let phase = 0; phase < samples; phase++) {
      blendRows(fogMap, sheet.y0 + ty + firstTap(phase, samples), shares, phase * TAPS);
      shadeRow((ty * samples + phase) * columns * samples, columns, samples, shares, ty * columns);
    }
  }
  sheet.ctx!.putImageData(sheet.image!, 0, 0);
  fog.fogBlurDirty = false;
  fog.fogBlurBox = null;
}

function resizeSheet(width: number, height: number): void {
  sheet.ctx ??= makePicture(width, height).ctx;
  sheet.ctx.canvas.width = width;
  sheet.ctx.canvas.height = height;
  sheet.image = sheet.ctx.createImageData(width, height);
  sheet.pixels = new Uint32Array(sheet.image.data.buffer);
  sheet.columns = width / sheet.samples;
  sheet.shows = new Uint8Array(sheet.columns * (height / sheet.samples));
  dark = new Float32Array(width / sheet.samples + TAPS);
  veiled = new Float32Array(dark.length);
}

/** Draws the shade as it is, within the current clip. The bridges use this to put the fog over their decks, too. */
export function layFog(): void {
  if (!sheet.ctx) return;
  const { ctx } = surface;
  const { x0, y0, x1, y1 } = sheet;
  ctx.save();
  keepToMap(ctx);
  clipToShown(ctx, sheet);
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'low';
  const x = x0 * TILE - view.camX;
  const y = y0 * TILE - view.camY;
  ctx.drawImage(sheet.ctx.canvas, x, y, (x1 - x0) * TILE, (y1 - y0) * TILE);
  ctx.restore();
}

/** Clips to the map, so that nothing laid over the ground shows past its edge. */
export function keepToMap(ctx: Surface2D): void {
  ctx.beginPath();
  ctx.rect(-view.camX, -view.camY, ground.WORLD_W, ground.WORLD_H);
  ctx.clip();
}

// ---------------------------------------------------------------- soft edges

/** How soft the fog's edge is: the standard deviation of its blur, in tiles. */
const SOFTNESS = 6 / TILE;

/** How many tiles across are blended into a sample, and how far away the farthest of them can be, in tiles. */
const TAPS = 4;
const REACH = 2;

/** The weights of the tiles around each sample, by the number of samples per tile. */
const SHARES: Record<number, Float32Array> = {};

/** The first tile that has a share in a sample, counted from the sample's own tile. */
function firstTap(phase: number, samples: number): number {
  return phase < samples / 2 ? -REACH : 1 - REACH;
}

/**
 * Computes how much each tile counts in a sample. The fog changes evenly from one tile to the next, and the blur
 * softens the beginning and the end of each change.
 */
function measureShares(samples: number): Float32Array {
  const shares = new Float32Array(samples * TAPS);
  for (let phase = 0; phase < samples; phase++) {
    let sum = 0;
    for (let tap = 0; tap < TAPS; tap++) {
      const away = firstTap(phase, samples) + tap + 0.5 - (phase + 0.5) / samples;
      let share = 0;
      for (let d = -3; d <= 3; d += 0.125) {
        share += Math.exp((-d * d) / 2) * Math.max(0, 1 - Math.abs(away + d * SOFTNESS));
      }
      shares[phase * TAPS + tap] = share;
      sum += share;
    }
    for (let tap = 0; tap < TAPS; tap++) shares[phase * TAPS + tap] /= sum;
  }
  return shares;
}

/**
 * For each column of tiles, where the current row of samples crosses it: the share that is hidden, and the share that
 * is only remembered.
 */
let dark = new Float32Array(0);
let veiled = new Float32Array(0);

/** Blends `TAPS` rows of tiles from `firstRow` on. Past the map's edge, its outermost tiles are repeated. */
function blendRows(fogMap: Uint8Array, firstRow: number, shares: Float32Array, at: number): void {
  const { MAP_W, MAP_H } = ground;
  dark.fill(0);
  veiled.fill(0);
  for (let tap = 0; tap < TAPS; tap++) {
    const share = shares[at + tap];
    const row = Math.min(Math.max(firstRow + tap, 0), MAP_H - 1) * MAP_W;
    for (let i = 0; i < dark.length; i++) {
      const sight = fogMap[row + Math.min(Math.max(sheet.x0 - REACH + i, 0), MAP_W - 1)];
      if (sight === FOG_HIDDEN) dark[i] += share;
      else if (sight === FOG_SEEN) veiled[i] += share;
    }
  }
}

/** Remembered ground lies under a dark blue veil, hidden ground under black. */
const VEIL_ALPHA = 110;
const VEIL_GREEN = 4;
const VEIL_BLUE = 16;

function shadeRow(start: number, columns: number, samples: number, shares: Float32Array, tile: number): void {
  const { pixels } = sheet;
  for (let tx = 0; tx < columns; tx++) {
    for (let phase = 0; phase < samples; phase++) {
      const first = tx + REACH + firstTap(phase, samples);
      let black = 0;
      let veil = 0;
      for (let tap = 0; tap < TAPS; tap++) {
        const share = shares[phase * TAPS + tap];
        black += share * dark[first + tap];
        veil += share * veiled[first + tap];
      }
      const alpha = 255 * black + VEIL_ALPHA * veil;
      if (alpha >= 0.5) sheet.shows[tile + tx] = 1;
      const tint = alpha > 0 ? (VEIL_ALPHA * veil) / alpha : 0;
      pixels[start + tx * samples + phase] =
        ((alpha + 0.5) << 24) | ((VEIL_BLUE * tint + 0.5) << 16) | ((VEIL_GREEN * tint + 0.5) << 8);
    }
  }
}
