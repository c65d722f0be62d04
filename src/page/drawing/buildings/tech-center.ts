import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The tech centre. */
export function _drawBuilding_TECH_CENTER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_TECH_CENTER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
