import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The main battle tank. */
export function _drawUnit_TANK(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_TANK');
  drawUnitStandIn(e, s, look);
}

/** The heavy tank. */
export function _drawUnit_HEAVY_TANK(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_HEAVY_TANK');
  drawUnitStandIn(e, s, look);
}
