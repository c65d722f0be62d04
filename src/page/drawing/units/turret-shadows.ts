import { surface } from '../surface';
import type { Surface2D } from '../types';

/**
 * The right half of each turret's outline, barrels included, from the muzzle backward; the left half mirrors it.
 * Without a shadow on the deck, a turret looks painted on.
 */
export const TURRET_SHADOWS = {
  TANK: [1.5, -20, 1.5, -7.6, 3, -7, 6.9, -2.9, 7, 3.9, 5, 9],
  HEAVY_TANK: [2.6, -27, 2.2, -10.5, 4, -10, 9, -9, 9.2, 5.6, 6.2, 7.5, 4.4, 11],
  APC: [1, -8, 1, -3.9, 3, -2.8, 4, 0, 2.8, 2.8, 0, 4],
  ANTIAIR: [4.3, -18, 4.3, -6.8, 7, -4, 8, 0, 5.7, 5.7, 0, 8],
  TESLA_TANK: [6.8, -21, 6.8, -17.6, 5.2, -16.6, 5.2, -6, 4.2, 3.4, 0, 4.4],
  PRISM_TANK: [3.4, -21.5, 4.6, -13.4, 5.4, -4.4, 7, 0, 5, 5, 0, 7],
  MEGA_FRONT: [4.6, -22, 4.6, -9.6, 8.8, -3.8, 9, 5, 6.5, 11.6],
  MEGA_REAR: [3.9, -17.5, 3.9, -8, 7.3, -3.2, 7.5, 4.1, 5.4, 9.6],
} as const;

/** How far a turret's shadow falls to the hull's right and rear, in px. The light turns with the hull. */
export const CAST_X = 2.2;
export const CAST_Y = 1.8;

/** Draws a turret's shadow on the deck, before the turret itself is drawn. `slide` is how far the gun has recoiled. */
export function castTurretShadow(
  ctx: Surface2D,
  half: readonly number[],
  ringY: number,
  turn: number,
  slide = 0,
): void {
  if (surface.noTurret) return;
  ctx.save();
  ctx.translate(CAST_X, ringY + CAST_Y);
  ctx.rotate(turn);
  paintTurretShadow(ctx, half, slide);
  ctx.restore();
}

/** Paints the shadow around the origin, with the barrels pointing up. */
export function paintTurretShadow(ctx: Surface2D, half: readonly number[], slide: number): void {
  ctx.fillStyle = 'rgba(0,0,0,0.34)';
  ctx.beginPath();
  for (let i = 0; i < half.length; i += 2) ctx.lineTo(half[i], half[i + 1] + (i < 4 ? slide : 0));
  for (let i = half.length - 2; i >= 0; i -= 2) ctx.lineTo(-half[i], half[i + 1] + (i < 4 ? slide : 0));
  ctx.closePath();
  ctx.fill();
}
