import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The self-propelled gun. */
export function _drawUnit_ARTILLERY(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_ARTILLERY');
  drawUnitStandIn(e, s, look);
}

/** The ballistic missile truck. */
export function _drawUnit_SCUD(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_SCUD');
  drawUnitStandIn(e, s, look);
}

/** The rocket truck. */
export function _drawUnit_HIMARS(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_HIMARS');
  drawUnitStandIn(e, s, look);
}
