import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The naval helicopter. */
export function _drawUnit_HARPOON(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_HARPOON');
  drawUnitStandIn(e, s, look);
}

/** The attack helicopter. */
export function _drawUnit_HELICOPTER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_HELICOPTER');
  drawUnitStandIn(e, s, look);
}

/** The heavy gunship. */
export function _drawUnit_GUNSHIP(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_GUNSHIP');
  drawUnitStandIn(e, s, look);
}

/** The tiltrotor transport. */
export function _drawUnit_THUNDERHAWK(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_THUNDERHAWK');
  drawUnitStandIn(e, s, look);
}

/** The fighter. */
export function _drawUnit_FIGHTER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_FIGHTER');
  drawUnitStandIn(e, s, look);
}

/** The air-superiority jet. */
export function _drawUnit_RAPIER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_RAPIER');
  drawUnitStandIn(e, s, look);
}

/** The heavy bomber. */
export function _drawUnit_BOMBER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_BOMBER');
  drawUnitStandIn(e, s, look);
}

/** The flying wing. */
export function _drawUnit_B2(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_B2');
  drawUnitStandIn(e, s, look);
}
