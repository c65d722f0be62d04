import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The two-turret land cruiser. */
export function _drawUnit_MEGA_TANK(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_MEGA_TANK');
  drawUnitStandIn(e, s, look);
}
