import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The swing-wing stealth bomber. */
export function _drawUnit_STEALTH_BOMBER(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_STEALTH_BOMBER');
  drawUnitStandIn(e, s, look);
}

/** The early-warning aircraft with its dome. */
export function _drawUnit_AWACS(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_AWACS');
  drawUnitStandIn(e, s, look);
}
