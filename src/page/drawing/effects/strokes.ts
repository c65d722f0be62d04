import type { Surface2D } from '../types';

/* Strokes for effects, in addition to those in `brush.ts`, which all art shares. */

/** A stroked circle. */
export function ring(
  ctx: Surface2D,
  colour: string,
  width: number,
  alpha: number,
  x: number,
  y: number,
  r: number,
): void {
  ctx.globalAlpha = alpha;
  ctx.strokeStyle = colour;
  ctx.lineWidth = width;
  ctx.beginPath();
  ctx.arc(x, y, r, 0, Math.PI * 2);
  ctx.stroke();
}

/**
 * Adds a dot to the current path. Stroke the path with round caps: that takes a seventh of the time that filled circles
 * take. The dot has a tiny length because a surface may skip lines of length 0.
 */
export function addDot(ctx: Surface2D, x: number, y: number): void {
  ctx.moveTo(x, y);
  ctx.lineTo(x + 0.01, y);
}
