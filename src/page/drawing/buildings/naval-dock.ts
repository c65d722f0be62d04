import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { drawBuildingStandIn } from './stand-in';

export interface NavalDockArtOptions {
  anim: boolean;
  wrecked: boolean;
  /** Share of the hit points lost, 0 while the dock looks whole. */
  damage: number;
  seed: number;
}

/** The dock in its place on the map. */
export function _drawBuilding_NAVAL_DOCK(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** Draws the whole yard with its design origin at a point and a scale; `t` is the clock in seconds. */
export function _drawNavalDock(
  ctx: Surface2D,
  cx: number,
  cy: number,
  s: number,
  C: BuildingPalette,
  t: number,
  opts: NavalDockArtOptions,
): void {
  pending('_drawNavalDock');
}
