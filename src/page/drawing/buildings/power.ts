/*
 * Leaves the drawing of both power plants to the shared drawBuildingStandIn: each painter calls
 * pending with its own name, then passes its arguments on unchanged, so neither has any shapes of
 * its own here.
 */
import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** The power plant. */
export function _drawBuilding_POWER_PLANT(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_POWER_PLANT');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** The nuclear plant. */
export function _drawBuilding_NUCLEAR_PLANT(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_NUCLEAR_PLANT');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}
