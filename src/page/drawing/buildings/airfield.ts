import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { drawBuildingStandIn } from './stand-in';

export interface AirfieldArtOptions {
  damaged: boolean;
  wrecked: boolean;
  /** Parking spots that something stands on. */
  occupied: ReadonlySet<number>;
}

/** The airfield in its place on the map. */
export function _drawBuilding_AIRFIELD(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** Draws the field around the middle of its footprint; `t` is the clock in seconds. */
export function _drawAirfield(
  ctx: Surface2D,
  cx: number,
  cy: number,
  C: BuildingPalette,
  t: number,
  o: AirfieldArtOptions,
): void {
  pending('_drawAirfield');
}
