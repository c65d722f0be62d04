import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { Surface2D, TurretArtOptions, UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The arc tank. */
export function _drawUnit_TESLA_TANK(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_TESLA_TANK');
  drawUnitStandIn(e, s, look);
}

/** The beam tank. */
export function _drawUnit_PRISM_TANK(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_PRISM_TANK');
  drawUnitStandIn(e, s, look);
}

/** The arc turret in turret space: origin at the ring's centre, barrel toward -y. */
export function _drawTurret_TESLA_TANK(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_TESLA_TANK');
}

/** The beam turret in turret space: origin at the ring's centre, barrel toward -y. */
export function _drawTurret_PRISM_TANK(
  ctx: Surface2D,
  col: string,
  lcol: string,
  acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  pending('_drawTurret_PRISM_TANK');
}
