import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The scouting quadrotor. */
export function _drawUnit_SPY_DRONE(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SPY_DRONE');
  drawUnitStandIn(e, s, look);
}

/** The small attack quadrotor; it looks the same in every heading. */
export function _drawUnit_MINI_DRONE(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_MINI_DRONE');
  drawUnitStandIn(e, s, look);
}

/** The airborne drone carrier. */
export function _drawUnit_DRONE_CARRIER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_DRONE_CARRIER');
  drawUnitStandIn(e, s, look);
}
