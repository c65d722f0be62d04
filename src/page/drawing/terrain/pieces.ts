import { TILE } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import type { GroundPiece } from '../types';
import { colourRow, type GroundDyes, mixColours, mixDyes } from './colours';
import { decorateRow } from './details';
import type { GroundFields } from './fields';
import type { Area, Sheet, Stamper } from './stamps';

/*
 * The ground of a large map is too large for a graphics card to take in one picture, and making that picture would halt
 * everything for a second. So the ground is painted in square pieces, and several cores can work at the same time.
 */

/**
 * The side of a piece, which is a whole number of tiles, and how far it reaches under its right and lower neighbours;
 * both in px.
 */
const SIZE = 1024;
const OVERLAP = 4;

/** Where the pieces of the present map lie. */
export function cutGround(): Area[] {
  const { WORLD_W, WORLD_H } = ground;
  const areas: Area[] = [];
  for (let y = 0; y < WORLD_H; y += SIZE) {
    for (let x = 0; x < WORLD_W; x += SIZE) {
      areas.push({ x, y, w: Math.min(SIZE + OVERLAP, WORLD_W - x), h: Math.min(SIZE + OVERLAP, WORLD_H - y) });
    }
  }
  return areas;
}

/** A sheet with room for any of the pieces. */
export function makeSheet(): Sheet {
  const image = new ImageData(SIZE + OVERLAP, SIZE + OVERLAP);
  return { x: 0, y: 0, w: 0, h: 0, image, pixels: new Uint32Array(image.data.buffer), stride: image.width };
}

/** What `paintPiece` needs for painting one piece after the other on the stamper's sheet. */
export interface Painter {
  stamper: Stamper;
  dyes: GroundDyes;
}

export function makePainter(stamper: Stamper, fields: GroundFields): Painter {
  return { stamper, dyes: mixDyes(fields, stamper.palette) };
}

/** Paints a piece, with a pause after each row of tiles. */
export function* paintPiece({ stamper, dyes }: Painter, area: Area): Generator<void, GroundPiece> {
  const { sheet } = stamper;
  const { x, y, w, h } = Object.assign(sheet, area);
  const colours = mixColours(dyes, area);
  for (let row = y; row < y + h; row++) {
    colourRow(colours, sheet, row);
    if (row % TILE === 0) yield;
  }
  const end = Math.min(Math.ceil((y + h) / TILE) + 1, ground.MAP_H);
  for (let ty = Math.max(y / TILE - 1, 0); ty < end; ty++) {
    decorateRow(stamper, dyes.fields, ty);
    yield;
  }
  const full = makeBitmap(w, h, (ctx) => ctx.putImageData(sheet.image, 0, 0));
  return { x, y, w, h, full, half: makeBitmap(w / 2, h / 2, (ctx) => ctx.drawImage(full, 0, 0, w / 2, h / 2)) };
}

/**
 * The picture to show at `scale` screen pixels per world pixel. Up to 0.5, the half-size picture has all the detail
 * that can be seen.
 */
export function pictureOf({ full, half }: GroundPiece, scale: number): ImageBitmap {
  return scale <= 0.5 ? half : full;
}

/** Whether the picture from `pictureOf` is shown at its own size, without scaling. */
export function isGroundExact(scale: number): boolean {
  return scale === 1 || scale === 0.5;
}

/** Unlike a canvas, a bitmap holds its pixels only once and can't lose them. */
export function makeBitmap(w: number, h: number, draw: (ctx: OffscreenCanvasRenderingContext2D) => void): ImageBitmap {
  const ctx = new OffscreenCanvas(w, h).getContext('2d', { alpha: false, willReadFrequently: true });
  if (!ctx) throw new Error('This browser can’t make a drawing surface.');
  draw(ctx);
  return ctx.canvas.transferToImageBitmap();
}
