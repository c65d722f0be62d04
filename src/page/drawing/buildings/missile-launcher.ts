import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The missile silo. */
export function _drawBuilding_MISSILE_LAUNCHER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_MISSILE_LAUNCHER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
