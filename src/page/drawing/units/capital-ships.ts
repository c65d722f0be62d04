import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { UnitLook } from '../types';
import { drawUnitStandIn } from './stand-in';

/** The battleship. */
export function _drawUnit_BATTLESHIP(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_BATTLESHIP');
  drawUnitStandIn(e, s, look);
}

/** The dreadnought. */
export function _drawUnit_DREADNOUGHT(e: Unit, s: Point, look: UnitLook): void {
  pending('_drawUnit_DREADNOUGHT');
  drawUnitStandIn(e, s, look);
}
