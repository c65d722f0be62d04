import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** A rabbit, alive or dead. */
export function _drawUnit_RABBIT(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_RABBIT');
  drawUnitStandIn(e, s, look);
}

/** A sheep, alive or dead. */
export function _drawUnit_SHEEP(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SHEEP');
  drawUnitStandIn(e, s, look);
}

/** A deer, alive or dead. */
export function _drawUnit_DEER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_DEER');
  drawUnitStandIn(e, s, look);
}
