import { type SideKey, TILE } from '../world/match-setup';
import { peaceBlocked, peaceBlockedAt } from '../world/peace';
import { ground } from '../world/state';

/** How far around a point to look for ground that the side may stand on, in tiles. */
const PEACE_DEPTH_R = 4;

/** Rounding errors may make a step along a border seem this much deeper, px. */
const ROUNDING = 1e-6;

/**
 * May `side` move a unit from (x0, y0) to (x1, y1), in world px, while peace time closes the borders? A unit that was
 * pushed over a border may move there, but not farther in. Otherwise, it would be stuck until the peace ends.
 */
export function peaceStepOk(side: SideKey, x0: number, y0: number, x1: number, y1: number): boolean {
  if (!peaceBlockedAt(side, x1, y1)) return true;
  if (!peaceBlockedAt(side, x0, y0)) return false;
  return peaceDepth(side, x1, y1) <= peaceDepth(side, x0, y0) + ROUNDING;
}

/**
 * The distance from a point in a closed zone to the nearest ground that the side may enter, in px. Beyond
 * `PEACE_DEPTH_R` tiles, it is always the same.
 */
function peaceDepth(side: SideKey, wx: number, wy: number): number {
  const tx = Math.floor(wx / TILE);
  const ty = Math.floor(wy / TILE);
  if (!peaceBlocked(side, tx, ty)) return 0;
  let nearestSq = ((PEACE_DEPTH_R + 1) * TILE) ** 2;
  const bottom = Math.min(ty + PEACE_DEPTH_R, ground.MAP_H - 1);
  const right = Math.min(tx + PEACE_DEPTH_R, ground.MAP_W - 1);
  for (let row = Math.max(0, ty - PEACE_DEPTH_R); row <= bottom; row++) {
    for (let col = Math.max(0, tx - PEACE_DEPTH_R); col <= right; col++) {
      if (peaceBlocked(side, col, row)) continue;
      const dx = gapTo(col, wx);
      const dy = gapTo(row, wy);
      nearestSq = Math.min(nearestSq, dx * dx + dy * dy);
    }
  }
  return Math.sqrt(nearestSq);
}

/** Pixels from a coordinate to the nearer edge of a row or column of tiles; 0 within it. */
function gapTo(tile: number, coordinate: number): number {
  return Math.max(tile * TILE - coordinate, 0, coordinate - (tile + 1) * TILE);
}
