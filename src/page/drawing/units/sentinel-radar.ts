import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The interceptor truck. */
export function _drawUnit_SENTINEL(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SENTINEL');
  drawUnitStandIn(e, s, look);
}

/** The radar truck. */
export function _drawUnit_MOBILE_RADAR(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_MOBILE_RADAR');
  drawUnitStandIn(e, s, look);
}
