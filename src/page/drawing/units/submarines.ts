import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The missile submarine. */
export function _drawUnit_ZEUS_SUB(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_ZEUS_SUB');
  drawUnitStandIn(e, s, look);
}

/** The attack submarine. */
export function _drawUnit_SUBMARINE(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SUBMARINE');
  drawUnitStandIn(e, s, look);
}
