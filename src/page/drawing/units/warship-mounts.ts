import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Surface2D, TurretArtOptions } from '../types';

/** The hole of a lost mount in the ship's own frame. */
export function _drawShearedRing(ctx: Surface2D, x: number, y: number, r: number, burning: boolean): void {
  pending('_drawShearedRing');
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
