import { box } from '../brush';
import type { Surface2D } from '../types';

/* What the turrets are built from, in their own space: barrels point toward -y, light falls on the left. */

export const STEEL_DARK = '#474d55';
export const GUNMETAL = '#565d66';
export const MUZZLE = '#2a2e33';
export const SLOT = '#666d76';

/**
 * Draws a gun tube that sticks out of the turret at `y` and is `length` long at rest. Recoil pushes `slide` of it back
 * into the turret. Returns the y of the tip, for the parts that are mounted there.
 */
export function drawTube(ctx: Surface2D, x: number, y: number, length: number, width: number, slide: number): number {
  const left = x - width / 2;
  const tip = y - length + slide;
  const shown = length - slide;
  box(ctx, '#7b838c', left, tip, width, shown);
  box(ctx, 'rgba(255,255,255,0.30)', left, tip, 0.3 * width, shown);
  box(ctx, 'rgba(0,0,0,0.28)', left + 0.72 * width, tip, 0.28 * width, shown);
  return tip;
}

/** A band around a tube. It sticks out by `over` on each side of the tube. */
export function drawSleeve(
  ctx: Surface2D,
  paint: string,
  x: number,
  y: number,
  width: number,
  over: number,
  length: number,
): void {
  const left = x - width / 2 - over;
  box(ctx, paint, left, y, width + 2 * over, length);
  box(ctx, 'rgba(255,255,255,0.16)', left, y, 0.3 * width, length);
}

/** A highlight along the left of something round. */
export function lightArc(ctx: Surface2D, r: number): void {
  ctx.strokeStyle = 'rgba(255,255,255,0.25)';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  ctx.arc(0, 0, r, 0.75 * Math.PI, 1.35 * Math.PI);
  ctx.stroke();
}
