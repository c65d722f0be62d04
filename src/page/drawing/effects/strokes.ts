import type { Surface2D } from '../types';

/* What many effects are made of, beside the strokes that all art shares. */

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
 * One more dot in the current path, to be stroked with round caps: a seventh of the cost of filled circles. The dot has
 * a tiny length because a surface may skip lines of length 0.
 */
export function addDot(ctx: Surface2D, x: number, y: number): void {
  ctx.moveTo(x, y);
  ctx.lineTo(x + 0.01, y);
}
