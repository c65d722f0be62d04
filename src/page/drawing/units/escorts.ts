import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The air-defence cruiser. */
export function _drawUnit_AEGIS(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_AEGIS');
  drawUnitStandIn(e, s, look);
}

/** The destroyer. */
export function _drawUnit_DESTROYER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_DESTROYER');
  drawUnitStandIn(e, s, look);
}

/** The patrol boat. */
export function _drawUnit_PT_BOAT(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_PT_BOAT');
  drawUnitStandIn(e, s, look);
}
