/*
 * Goes through the tiles in view and frames each one with oil that the player knows of and where
 * the building in hand may be placed. Nothing is kept between calls, so the frames follow the
 * camera, the fog and the state of the map.
 */
import { canPlaceBuildingForSide } from '../../../match/economy/placement';
import { BDEF, type BuildingType } from '../../../match/world/buildings';
import { FOG_HIDDEN, T_OIL, TILE } from '../../../match/world/match-setup';
import { fog, ground, match, view } from '../../../match/world/state';
import { getTile, isSeaOil, tileOf } from '../../../match/world/tiles';
import type { Surface2D } from '../types';
import { screenPixel } from './screen-size';

const GOLD = '#ffd23a';

/** Frames the oil that the derrick or platform in hand can tap. Its area only tells how far, and oil looks like dirt. */
export function frameFreeOil(ctx: Surface2D, type: BuildingType): void {
  const { camX, camY, camZoom, viewW, viewH } = view;
  const right = tileOf(camX + viewW / camZoom);
  const bottom = tileOf(camY + viewH / camZoom);
  ctx.strokeStyle = GOLD;
  ctx.lineWidth = 2 * screenPixel();
  for (let ty = tileOf(camY); ty <= bottom; ty++) {
    for (let tx = tileOf(camX); tx <= right; tx++) {
      // The tile is looked up first, so the placement rules are only asked about oil that the
      // player knows.
      if (isKnownOil(type, tx, ty) && canPlaceBuildingForSide(type, tx, ty, match.localSide, true)) {
        ctx.strokeRect(tx * TILE - camX, ty * TILE - camY, TILE, TILE);
      }
    }
  }
}

function isKnownOil(type: BuildingType, tx: number, ty: number): boolean {
  const hasOil = BDEF[type].onSeaOil ? isSeaOil(tx, ty) : getTile(tx, ty) === T_OIL;
  // The fog is stored row by row. Without a fog map the comparison is with undefined, so the oil
  // counts as known.
  return hasOil && (fog.noFog || fog.fogMap?.[ty * ground.MAP_W + tx] !== FOG_HIDDEN);
}
