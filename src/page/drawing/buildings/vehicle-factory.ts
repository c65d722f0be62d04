import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The vehicle factory with its door. */
export function _drawBuilding_VEHICLE_FACTORY(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_VEHICLE_FACTORY');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
