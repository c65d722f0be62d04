import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The troop carrier. */
export function _drawUnit_APC(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_APC');
  drawUnitStandIn(e, s, look);
}

/** The anti-air vehicle. */
export function _drawUnit_ANTIAIR(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_ANTIAIR');
  drawUnitStandIn(e, s, look);
}

/** The scout car. */
export function _drawUnit_SCOUT(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SCOUT');
  drawUnitStandIn(e, s, look);
}
