import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The hovercraft. */
export function _drawUnit_ACV(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_ACV');
  drawUnitStandIn(e, s, look);
}
