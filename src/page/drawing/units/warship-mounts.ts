import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import { disc } from '../brush';
import type { Surface2D, TurretArtOptions } from '../types';

/** The hole of a lost mount in the ship's own frame. */
export function _drawShearedRing(ctx: Surface2D, x: number, y: number, r: number, burning: boolean): void {
  ctx.save();
  disc(ctx, '#0c0a09', x, y, r);
  ctx.strokeStyle = 'rgba(150,110,70,0.5)';
  ctx.lineWidth = 1.4;
  ctx.beginPath();
  ctx.arc(x, y, r - 0.7, 0, Math.PI * 2);
  ctx.stroke();
  if (burning) {
    disc(ctx, 'rgba(196,86,20,0.38)', x, y, 0.48 * r);
    disc(ctx, 'rgba(255,190,90,0.42)', x, y, 0.2 * r);
  }
  ctx.restore();
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_BATTLESHIP(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_BATTLESHIP');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_BATTLESHIP_2(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_BATTLESHIP_2');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_DREADNOUGHT(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_DREADNOUGHT');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_DREADNOUGHT_2(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_DREADNOUGHT_2');
}
