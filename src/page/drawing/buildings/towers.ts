import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The gun turret. */
export function _drawBuilding_GUN_TURRET(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_GUN_TURRET');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The anti-air turret. */
export function _drawBuilding_AA_TURRET(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_AA_TURRET');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The missile tower. */
export function _drawBuilding_SAM_TOWER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_SAM_TOWER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The artillery tower. */
export function _drawBuilding_ARTILLERY_TOWER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_ARTILLERY_TOWER');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
