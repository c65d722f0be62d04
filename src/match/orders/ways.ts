import { airPeaceBlocked } from '../air/fuel';
import { settledGoal, settleGoal } from '../movement/path/search';
import { crossTerrainTarget, landBodyAt, seaBodyAt } from '../movement/path/terrain-bodies';
import type { Unit } from '../world/entity';
import { distBetween } from '../world/geometry';
import { TILE } from '../world/match-setup';
import { peaceBlockedAt } from '../world/peace';
import type { Point } from '../world/records/geometry';
import { tileOf } from '../world/tiles';
import { treadOf } from '../world/units';

/*
 * How far land, water and the borders of the peace let a unit go. That takes no search, and gives away nothing of what
 * others have built.
 */

/** Whether a unit can go there, or to a place near it on its own shore that is at least `leastTiles` from the unit. */
export function hasWayTo(unit: Unit, { x, y }: Readonly<Point>, leastTiles = 1): boolean {
  if (unit.moveType === 'air') return !airPeaceBlocked(unit, x, y);
  const [tx, ty] = [tileOf(x), tileOf(y)];
  if (crossTerrainTarget(unit, x, y)) {
    const bodyAt = unit.moveType === 'sea' ? seaBodyAt : landBodyAt;
    if (bodyAt(tx, ty) !== 0) return false;
  } else if (!peaceBlockedAt(unit.side, x, y)) return true;
  const [ux, uy] = [tileOf(unit.x), tileOf(unit.y)];
  return (
    settleGoal(ux, uy, tx, ty, treadOf(unit.moveType, unit.def), unit.side) &&
    Math.max(Math.abs(settledGoal.tx - ux), Math.abs(settledGoal.ty - uy)) >= leastTiles
  );
}

/** How far a unit gets on the straight line to a point beyond its shore; null when it is there already. */
export function shoreTowards(unit: Unit, { x, y }: Readonly<Point>): Point | null {
  const steps = Math.floor(distBetween(unit, { x, y }) / TILE);
  for (let i = 1; i < steps; i++) {
    const at = { x: x + ((unit.x - x) * i) / steps, y: y + ((unit.y - y) * i) / steps };
    if (!crossTerrainTarget(unit, at.x, at.y)) return at;
  }
  return null;
}
