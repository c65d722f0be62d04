import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { drawBuildingStandIn } from './stand-in';

/** A wall tile, joined to its neighbours. */
export function _drawBuilding_WALL(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  pending('_drawBuilding_WALL');
  drawBuildingStandIn(e, sx, sy, W, H, look);
}

/** A wall of the upgraded materials; `n`, `s`, `w`, `ea` tell which neighbours it joins. */
export function _drawWallTier(
  ctx: Surface2D,
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  C: BuildingPalette,
  alpha: number,
  tier: number,
  n: boolean,
  s: boolean,
  w: boolean,
  ea: boolean,
): void {
  pending('_drawWallTier');
}
