import type { TerrainPalette } from '../../../match/world/match-setup';
import type { Surface2D } from '../types';

/**
 * Draws one small thing that stands at (0, 0), such as a bush or a stone. Things of one kind differ only by their
 * `look`, 0 to 255. So each look is drawn once and then copied to every place where it is needed.
 */
export type GroundArt = (ctx: Surface2D, look: number, palette: Readonly<TerrainPalette>) => void;

/** A drawn thing: its pixels, and where they lie relative to the point at which the thing stands. */
interface Stamp {
  left: number;
  top: number;
  width: number;
  height: number;
  rgba: Uint8ClampedArray;
}

/** A rectangle in world pixels. */
export interface Area {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** The piece of ground that is being painted. Whatever reaches over its edges is cut off there. */
export interface Sheet extends Area {
  image: ImageData;
  /** The data of `image`, one number per pixel. */
  pixels: Uint32Array;
  /** How many entries of `pixels` one row of the image has. */
  stride: number;
}

export interface Stamper {
  sheet: Sheet;
  palette: Readonly<TerrainPalette>;
  /** The canvas on which things are drawn before they are copied. */
  bench: Surface2D;
  stamps: Map<GroundArt, (Stamp | null)[]>;
}

/** How far a thing may reach from the point at which it stands, in pixels. */
const REACH = 18;
const CELL = REACH * 2;

/**
 * How many looks are drawn before their pixels are read back, and how many of them stand in a row. Fewer looks at a
 * time would take longer, because reading back is slower than drawing.
 */
const BATCH = 64;
const ACROSS = 8;
const BENCH = ACROSS * CELL;

export function makeStamper(sheet: Sheet, palette: Readonly<TerrainPalette>): Stamper {
  // Keeps the bench in normal memory: its pixels are read back often, which is slow from a graphics card.
  const bench = new OffscreenCanvas(BENCH, BENCH).getContext('2d', { willReadFrequently: true });
  // The cast is safe: the art uses only what an offscreen canvas has, too.
  return { sheet, palette, bench: bench as unknown as Surface2D, stamps: new Map() };
}

/** Draws all looks of a thing ahead of its first use. */
export function drawAhead(stamper: Stamper, art: GroundArt): void {
  for (let look = 0; look < 256; look += BATCH) lookOf(stamper, art, look);
}

/** Copies a thing onto the ground. `x` and `y` must be whole numbers. */
export function stamp(stamper: Stamper, art: GroundArt, look: number, x: number, y: number): void {
  const made = lookOf(stamper, art, look);
  if (made) copy(stamper.sheet, made, x + made.left, y + made.top);
}

function lookOf(stamper: Stamper, art: GroundArt, look: number): Stamp | null {
  let looks = stamper.stamps.get(art);
  if (!looks) stamper.stamps.set(art, (looks = []));
  if (looks[look] === undefined) drawLooks(stamper, art, look - (look % BATCH), looks);
  return looks[look]!;
}

function drawLooks({ bench, palette }: Stamper, art: GroundArt, first: number, looks: (Stamp | null)[]): void {
  bench.clearRect(0, 0, BENCH, BENCH);
  for (let i = 0; i < BATCH; i++) {
    bench.save();
    bench.translate((i % ACROSS) * CELL, Math.floor(i / ACROSS) * CELL);
    bench.beginPath();
    bench.rect(0, 0, CELL, CELL);
    bench.clip();
    bench.translate(REACH, REACH);
    art(bench, first + i, palette);
    bench.restore();
  }
  const { data } = bench.getImageData(0, 0, BENCH, BENCH);
  for (let i = 0; i < BATCH; i++) looks[first + i] = crop(data, (i % ACROSS) * CELL, Math.floor(i / ACROSS) * CELL);
}

/** Cuts out what is drawn in the bench's cell at (cellX, cellY); null when the cell is empty. */
function crop(rgba: Uint8ClampedArray, cellX: number, cellY: number): Stamp | null {
  let left = CELL;
  let right = -1;
  let top = CELL;
  let bottom = -1;
  for (let y = 0; y < CELL; y++) {
    for (let x = 0; x < CELL; x++) {
      if (rgba[((cellY + y) * BENCH + cellX + x) * 4 + 3] === 0) continue;
      left = Math.min(left, x);
      right = Math.max(right, x);
      top = Math.min(top, y);
      bottom = Math.max(bottom, y);
    }
  }
  if (right < 0) return null;
  const width = right - left + 1;
  const height = bottom - top + 1;
  const cropped = new Uint8ClampedArray(width * height * 4);
  for (let y = 0; y < height; y++) {
    const start = ((cellY + top + y) * BENCH + cellX + left) * 4;
    cropped.set(rgba.subarray(start, start + width * 4), y * width * 4);
  }
  return { left: left - REACH, top: top - REACH, width, height, rgba: cropped };
}

function copy(sheet: Sheet, { width, height, rgba }: Stamp, x: number, y: number): void {
  const firstColumn = Math.max(0, sheet.x - x);
  const lastColumn = Math.min(width, sheet.x + sheet.w - x);
  const firstRow = Math.max(0, sheet.y - y);
  const lastRow = Math.min(height, sheet.y + sheet.h - y);
  for (let row = firstRow; row < lastRow; row++) {
    const target = rowStart(sheet, y + row) + x - sheet.x;
    for (let column = firstColumn; column < lastColumn; column++) {
      const source = (row * width + column) * 4;
      const alpha = rgba[source + 3];
      if (alpha === 0) continue;
      const at = target + column;
      sheet.pixels[at] = mix(sheet.pixels[at], rgba[source], rgba[source + 1], rgba[source + 2], alpha / 255);
    }
  }
}

/** The index in `sheet.pixels` at which the world's pixel row `y` begins. */
export function rowStart(sheet: Sheet, y: number): number {
  return (y - sheet.y) * sheet.stride;
}

/** Tints a rectangle of the ground. */
export function tint(
  sheet: Sheet,
  x: number,
  y: number,
  w: number,
  h: number,
  rgb: readonly number[],
  a: number,
): void {
  const left = Math.max(x, sheet.x) - sheet.x;
  const right = Math.min(x + w, sheet.x + sheet.w) - sheet.x;
  const bottom = Math.min(y + h, sheet.y + sheet.h);
  for (let row = Math.max(y, sheet.y); row < bottom; row++) {
    const start = rowStart(sheet, row);
    for (let at = start + left; at < start + right; at++) {
      sheet.pixels[at] = mix(sheet.pixels[at], rgb[0], rgb[1], rgb[2], a);
    }
  }
}

function mix(under: number, r: number, g: number, b: number, alpha: number): number {
  const ur = under & 255;
  const ug = (under >> 8) & 255;
  const ub = (under >> 16) & 255;
  return (
    (0xff000000 |
      (ur + (r - ur) * alpha + 0.5) |
      ((ug + (g - ug) * alpha + 0.5) << 8) |
      ((ub + (b - ub) * alpha + 0.5) << 16)) >>>
    0
  );
}
