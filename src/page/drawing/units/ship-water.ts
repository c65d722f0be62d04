import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';

/** Bow wave and wash of a moving hull, drawn under it. */
export function _drawShipWater(e: Unit, s: Point): void {
  pending('_drawShipWater');
}
