import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { UnitType } from '../../../match/world/units';
import type { Surface2D, TurretArtOptions } from '../types';

/** A turret at rest in its own space, for wrecks and thrown turrets; a type without one is a charred lump. */
export function _drawTurretArt(ctx: Surface2D, type: UnitType, sc: SlotColor, r: number, turretIdx: number): void {
  pending('_drawTurretArt');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_TANK(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_TANK');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_HEAVY_TANK(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_HEAVY_TANK');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_APC(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_APC');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_ANTIAIR(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_ANTIAIR');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_SCOUT(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_SCOUT');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_MEGA_TANK_1(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_MEGA_TANK_1');
}

/** The turret in its own space: origin at the ring's centre. */
export function _drawTurret_MEGA_TANK_2(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_MEGA_TANK_2');
}
