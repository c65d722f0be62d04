import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The missile shield with its dome. */
export function _drawBuilding_MISSILE_SHIELD(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_MISSILE_SHIELD');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The arc coil. */
export function _drawBuilding_TESLA_COIL(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_TESLA_COIL');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
