import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The carrier with its deck and island. */
export function _drawUnit_AIRCRAFT_CARRIER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_AIRCRAFT_CARRIER');
  drawUnitStandIn(e, s, look);
}
