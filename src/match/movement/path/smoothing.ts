import { type SideKey, TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import type { Path } from '../../world/records/orders';
import { ground } from '../../world/state';
import type { Tread } from '../../world/units';
import { isOpen, surveyField } from './search';

/** The paths of ground units keep this distance from buildings, in px. Any closer, the units would be pushed away. */
export const BUILDING_MARGIN = 10;

/**
 * Removes needless points from a path: from each point, it goes straight to the farthest one in line of sight. The scan
 * stops at the first point out of sight, so that it tests only short lines. The result has no fields such as `partial`:
 * all units' paths are read in every frame, and plain lists are much faster.
 */
export function smoothPath(path: Path, moveType: Tread, side: SideKey): Path {
  if (path.length <= 2) return path.slice();
  const keepsOff = moveType === 'land' || moveType === 'amphibious';
  const tight: Path = [path[0]];
  for (let anchor = 0; anchor < path.length - 1; ) {
    const from = path[anchor];
    let best = anchor + 1;
    for (let next = anchor + 2; next < path.length; next++) {
      const to = path[next];
      if (!lineOfSight(from, to, moveType, side)) break;
      if (keepsOff && !segClearOfBuildings(from, to, BUILDING_MARGIN)) break;
      best = next;
    }
    tight.push(path[best]);
    anchor = best;
  }
  return tight;
}

/** Whether every tile under the straight line from a to b is open to the unit, and the line cuts no closed corner. */
export function lineOfSight(a: Point, b: Point, moveType: Tread, side: SideKey): boolean {
  let tx = Math.floor(a.x / TILE);
  let ty = Math.floor(a.y / TILE);
  const endX = Math.floor(b.x / TILE);
  const endY = Math.floor(b.y / TILE);
  const dx = Math.abs(endX - tx);
  const dy = Math.abs(endY - ty);
  const stepX = tx < endX ? 1 : -1;
  const stepY = ty < endY ? 1 : -1;
  let error = dx - dy;
  const field = surveyField(moveType, side);
  for (let left = dx + dy + 2; left > 0; left--) {
    if (!isOpen(field, tx, ty)) return false;
    if (tx === endX && ty === endY) return true;
    const alongX = 2 * error > -dy;
    const alongY = 2 * error < dx;
    if (alongX && alongY && !(isOpen(field, tx + stepX, ty) && isOpen(field, tx, ty + stepY))) return false;
    if (alongX) {
      error -= dy;
      tx += stepX;
    }
    if (alongY) {
      error += dx;
      ty += stepY;
    }
  }
  return true;
}

/**
 * Whether a square can move straight from a to b without touching a building. Its centre starts at a; `r` is half its
 * side, in px.
 */
export function segClearOfBuildings(a: Point, b: Point, r: number): boolean {
  const { buildingGrid, MAP_W, MAP_H } = ground;
  if (!buildingGrid) return true;
  const lastRow = Math.min(MAP_H - 1, lastTouched(Math.max(a.y, b.y) + r));
  for (let ty = Math.max(0, firstTouched(Math.min(a.y, b.y) - r)); ty <= lastRow; ty++) {
    if (!sweepRow(a, b, r, ty)) continue;
    const last = ty * MAP_W + Math.min(MAP_W - 1, swept.last);
    for (let tile = ty * MAP_W + Math.max(0, swept.first); tile <= last; tile++) if (buildingGrid[tile]) return false;
  }
  return true;
}

/**
 * Like `segClearOfBuildings`, but the square may touch only tiles on which the unit can stand. Unlike `lineOfSight`,
 * this is exact even if a and b aren't in the middle of a tile.
 */
export function segClear(a: Point, b: Point, r: number, moveType: Tread, side: SideKey): boolean {
  const field = surveyField(moveType, side);
  const lastRow = lastTouched(Math.max(a.y, b.y) + r);
  for (let ty = firstTouched(Math.min(a.y, b.y) - r); ty <= lastRow; ty++) {
    if (!sweepRow(a, b, r, ty)) continue;
    for (let tx = swept.first; tx <= swept.last; tx++) if (!isOpen(field, tx, ty)) return false;
  }
  return true;
}

function firstTouched(px: number): number {
  return Math.floor(px / TILE);
}

/** A square that ends exactly on the edge of a tile doesn't touch that tile. */
function lastTouched(px: number): number {
  return Math.ceil(px / TILE) - 1;
}

/** The first and last column that the moving square touches, in the row of the last `sweepRow` call. */
const swept = { first: 0, last: 0 };

/** Sets `swept` for this row; false when the square doesn't touch the row. */
function sweepRow(a: Point, b: Point, r: number, ty: number): boolean {
  const dx = b.x - a.x;
  const dy = b.y - a.y;
  // The part of the way from a to b, between 0 and 1, on which the square touches this row.
  let enter = 0;
  let leave = 1;
  if (dy !== 0) {
    const atTop = (ty * TILE - r - a.y) / dy;
    const atBottom = ((ty + 1) * TILE + r - a.y) / dy;
    enter = Math.max(0, Math.min(atTop, atBottom));
    leave = Math.min(1, Math.max(atTop, atBottom));
    if (enter > leave) return false;
  }
  const x0 = a.x + dx * enter;
  const x1 = a.x + dx * leave;
  swept.first = firstTouched(Math.min(x0, x1) - r);
  swept.last = lastTouched(Math.max(x0, x1) + r);
  return true;
}
