import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The drone pit. */
export function _drawBuilding_SHADOW_LAUNCHER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_SHADOW_LAUNCHER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The tactical launcher. */
export function _drawBuilding_TACTICAL_LAUNCHER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_TACTICAL_LAUNCHER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
