import { TILE } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import type { GroundPiece } from '../types';
import { rowStart, type Strip } from './stamps';

/*
 * The ground of a large map is more than a graphics card takes in one picture, and to make one of it halts everything
 * for a second. So it is cut into squares, each as soon as its rows are painted.
 */

/** A piece's edge in world pixels, without what it lies under its neighbours to the right and below. */
const SIZE = 1024;
const OVERLAP = 4;

/** What the strip holds besides a row of pieces: a row of tiles for the overlap, and two that are being painted. */
const AHEAD = 3 * TILE;

export interface Cutter {
  strip: Strip;
  /** The pieces above this row of pixels are cut. */
  cutTo: number;
  /** A piece's pixels on their way from the strip into its picture. */
  image: ImageData;
}

export function makeCutter(): Cutter {
  const width = ground.WORLD_W;
  const height = SIZE + AHEAD;
  return {
    strip: { pixels: new Uint32Array(width * height), width, height, from: 0, to: 0 },
    cutTo: 0,
    image: new ImageData(SIZE + OVERLAP, SIZE + OVERLAP),
  };
}

/** Cuts the pieces that have become complete now that everything above `paintedTo` is painted, one by one. */
export function* cutPieces(cutter: Cutter, paintedTo: number): Generator<GroundPiece, void> {
  const { WORLD_W, WORLD_H } = ground;
  while (cutter.cutTo < WORLD_H && Math.min(WORLD_H, cutter.cutTo + SIZE + OVERLAP) <= paintedTo) {
    for (let x = 0; x < WORLD_W; x += SIZE) yield cutPiece(cutter, x, cutter.cutTo);
    cutter.cutTo += SIZE;
  }
}

function cutPiece({ strip, image }: Cutter, x: number, y: number): GroundPiece {
  const w = Math.min(SIZE + OVERLAP, ground.WORLD_W - x);
  const h = Math.min(SIZE + OVERLAP, ground.WORLD_H - y);
  const pixels = new Uint32Array(image.data.buffer);
  for (let row = 0; row < h; row++) {
    const start = rowStart(strip, y + row) + x;
    pixels.set(strip.pixels.subarray(start, start + w), row * image.width);
  }
  return { x, y, w, h, full: makeBitmap(w, h, (ctx) => ctx.putImageData(image, 0, 0)), half: null };
}

/** Small things would flicker while the view zooms out if most of their pixels were skipped: here each has a share. */
export function halve({ w, h, full }: GroundPiece): ImageBitmap {
  return makeBitmap(w / 2, h / 2, (ctx) => ctx.drawImage(full, 0, 0, w / 2, h / 2));
}

/** A bitmap holds its pixels once and can't lose them, which a surface does and may. */
function makeBitmap(w: number, h: number, draw: (ctx: OffscreenCanvasRenderingContext2D) => void): ImageBitmap {
  const ctx = new OffscreenCanvas(w, h).getContext('2d', { alpha: false, willReadFrequently: true });
  if (!ctx) throw new Error('This browser can’t make a drawing surface.');
  draw(ctx);
  return ctx.canvas.transferToImageBitmap();
}
