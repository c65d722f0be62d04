import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The one-way attack drone. */
export function _drawUnit_SHADOW_DRONE(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SHADOW_DRONE');
  drawUnitStandIn(e, s, look);
}

/** The orbital weapon. */
export function _drawUnit_DEATHRAY(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_DEATHRAY');
  drawUnitStandIn(e, s, look);
}
