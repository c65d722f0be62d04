import { TAU } from '../../match/world/numbers';
import type { Surface2D } from './types';

/* The basic shapes and lines of nearly all art that is drawn by code. */

type Paint = string | CanvasGradient;

/** A filled rectangle. */
export function box(ctx: Surface2D, paint: Paint, x: number, y: number, w: number, h: number): void {
  ctx.fillStyle = paint;
  ctx.fillRect(x, y, w, h);
}

/** A filled circle. */
export function disc(ctx: Surface2D, paint: Paint, x: number, y: number, r: number): void {
  ctx.fillStyle = paint;
  fillDisc(ctx, x, y, r);
}

/** Fills a circle in the current `fillStyle`. The circle stays the current path. */
export function fillDisc(ctx: Surface2D, x: number, y: number, r: number): void {
  ctx.beginPath();
  ctx.arc(x, y, Math.max(0, r), 0, TAU);
  ctx.fill();
}

/** A filled ellipse; `turn` in radians. */
export function oval(ctx: Surface2D, paint: Paint, x: number, y: number, rx: number, ry: number, turn = 0): void {
  ctx.fillStyle = paint;
  fillOval(ctx, x, y, rx, ry, turn);
}

/** Fills an ellipse in the current `fillStyle`. The ellipse stays the current path. */
export function fillOval(ctx: Surface2D, x: number, y: number, rx: number, ry: number, turn = 0): void {
  ctx.beginPath();
  ctx.ellipse(x, y, Math.max(0, rx), Math.max(0, ry), turn, 0, TAU);
  ctx.fill();
}

/** A straight stroke. */
export function seg(ctx: Surface2D, paint: Paint, width: number, x0: number, y0: number, x1: number, y1: number): void {
  ctx.strokeStyle = paint;
  ctx.lineWidth = width;
  ctx.beginPath();
  ctx.moveTo(x0, y0);
  ctx.lineTo(x1, y1);
  ctx.stroke();
}

/** A stroke through several points, given as x0, y0, x1, y1 … */
export function line(ctx: Surface2D, paint: Paint, width: number, ...points: readonly number[]): void {
  ctx.strokeStyle = paint;
  ctx.lineWidth = width;
  ctx.beginPath();
  for (let i = 0; i < points.length; i += 2) ctx.lineTo(points[i], points[i + 1]);
  ctx.stroke();
}

/** A filled polygon, which stays the current path. Its corners are given as x0, y0, x1, y1 … */
export function shape(ctx: Surface2D, paint: Paint, ...corners: readonly number[]): void {
  fillOutline(ctx, paint, corners);
}

/** Like `shape`, for corners that are already in a list. */
export function fillOutline(ctx: Surface2D, paint: Paint, corners: readonly number[]): void {
  ctx.fillStyle = paint;
  ctx.beginPath();
  for (let i = 0; i < corners.length; i += 2) ctx.lineTo(corners[i], corners[i + 1]);
  ctx.closePath();
  ctx.fill();
}

/** A stroke along the current path. */
export function outline(ctx: Surface2D, paint: Paint, width: number): void {
  ctx.strokeStyle = paint;
  ctx.lineWidth = width;
  ctx.stroke();
}

/** A text centred on (x, y), squeezed to the width `most` if it is wider. */
export function write(
  ctx: Surface2D,
  text: string,
  x: number,
  y: number,
  font: string,
  colour: string,
  most?: number,
): void {
  ctx.font = font;
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillStyle = colour;
  ctx.fillText(text, x, y, most);
  ctx.textBaseline = 'alphabetic';
}
