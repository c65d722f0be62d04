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
 * These checks tell whether land, water and the borders of peace time let a unit reach a place. They search no path, so
 * they don't reveal whether buildings block the way.
 */

/**
 * Whether a unit can go to a point, or else to a tile near the point that is at least `leastTiles` away from the unit.
 */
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

/** Where the shore stops a unit on its straight way to (x, y); null when the unit is already there. */
export function shoreTowards(unit: Unit, { x, y }: Readonly<Point>): Point | null {
  const steps = Math.floor(distBetween(unit, { x, y }) / TILE);
  for (let i = 1; i < steps; i++) {
    const at = { x: x + ((unit.x - x) * i) / steps, y: y + ((unit.y - y) * i) / steps };
    if (!crossTerrainTarget(unit, at.x, at.y)) return at;
  }
  return null;
}
