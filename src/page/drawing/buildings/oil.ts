import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The offshore rig. */
export function _drawBuilding_OIL_PLATFORM(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_OIL_PLATFORM');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The derrick on land. */
export function _drawBuilding_OIL_DERRICK(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_OIL_DERRICK');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
