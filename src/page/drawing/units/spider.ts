import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The walking siege gun. */
export function _drawUnit_SPIDER_ARTILLERY(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SPIDER_ARTILLERY');
  drawUnitStandIn(e, s, look);
}
