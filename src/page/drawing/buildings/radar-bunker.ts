import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The radar station with its dish. */
export function _drawBuilding_RADAR(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_RADAR');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The bunker. */
export function _drawBuilding_BUNKER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_BUNKER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
