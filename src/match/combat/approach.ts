import { isPlanted } from '../movement/deploying';
import { cancelQueuedPath, queuePath } from '../movement/path/queue';
import { crossTerrainTarget, firingTileNear } from '../movement/path/terrain-bodies';
import { dropRoute, routeEnded, takeRoute } from '../movement/route';
import { type Entity, getById, type Unit } from '../world/entity';
import { bearing, distBetween, distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { clock, ground } from '../world/state';
import { worldToTile } from '../world/tiles';
import type { UnitDef } from '../world/units';

/** Seconds that a unit waits between two path requests, and after a request that found no usable path. */
const ASK_AGAIN = 0.5;
const ASK_AGAIN_AFTER_FAILURE = 5;

/** Moves a unit that fires at the ground to where it can hit its point: within reach, but outside its minimum range. */
export function attackGroundApproach(e: Unit, udef: Readonly<UnitDef>, atkRange: number): void {
  const x = e.order.attackGroundX;
  const y = e.order.attackGroundY;
  if (x === null || y === null) return;
  if (udef.fixedWing || udef.rocketSalvo || isPlanted(e) || e.flight?.carpetRun) return;
  const dSq = (e.x - x) ** 2 + (e.y - y) ** 2;
  const minPx = (udef.minRange ?? 0) * TILE;
  if (dSq < minPx * minPx) {
    if (!prepareWayOut(e, x, y, minPx)) return;
    askForWayOut(e, { x, y }, minPx, (minPx + atkRange) / 2, () => (aimsAt(e, x, y) ? { x, y } : undefined));
  } else if (dSq <= atkRange * atkRange) {
    if (isUnderWay(e)) dropPath(e);
  } else if (!isUnderWay(e) && clock.gameTime >= e.repathCooldown) {
    e.repathCooldown = clock.gameTime + ASK_AGAIN;
    goWithinReach(e, x, y, atkRange);
  }
}

/**
 * Moves a unit away from a target that stands inside its minimum range. True while the target is too near: the unit
 * keeps its target and order, and fires once it is far enough away.
 */
export function minRangeBackOff(
  e: Unit,
  udef: Readonly<UnitDef>,
  t: Entity | null | undefined,
  reach: number,
): boolean {
  if (!t || !udef.minRange || udef.fixedWing || e.moveType === 'air' || e.order.holdPos || isPlanted(e)) return false;
  const minPx = udef.minRange * TILE;
  if (distSq(e, t) >= minPx * minPx) return false;
  if (prepareWayOut(e, t.x, t.y, minPx)) {
    const targetId = t.id;
    askForWayOut(e, t, minPx, (minPx + Math.max(minPx, reach)) / 2, () =>
      e.targetId === targetId ? getById(targetId) : undefined,
    );
  }
  return true;
}

function isUnderWay(e: Unit): boolean {
  return !routeEnded(e) || e.pathPending;
}

function dropPath(e: Unit): void {
  cancelQueuedPath(e);
  dropRoute(e);
}

function aimsAt(e: Unit, x: number, y: number): boolean {
  return (
    e.state === 'attackground' && e.targetId === null && e.order.attackGroundX === x && e.order.attackGroundY === y
  );
}

/** Whether to search for a way out now. Drops the unit's current path if that ends too close to (x, y). */
function prepareWayOut(e: Unit, x: number, y: number, minPx: number): boolean {
  if (!routeEnded(e)) {
    if (endsClearOf(e.path, x, y, minPx)) return false;
    dropPath(e);
  }
  return !e.pathPending && clock.gameTime >= e.repathCooldown;
}

function endsClearOf(path: readonly Point[], x: number, y: number, minPx: number): boolean {
  const end = path[path.length - 1];
  return end !== undefined && (end.x - x) ** 2 + (end.y - y) ** 2 >= minPx * minPx;
}

/**
 * Asks for a path that leads away from the danger, to `distance` px from it. When the path is found, `dangerNow`
 * returns where the danger is by then: null when it is gone, undefined when the unit has other orders.
 */
function askForWayOut(
  e: Unit,
  danger: Readonly<Point>,
  minPx: number,
  distance: number,
  dangerNow: () => Readonly<Point> | null | undefined,
): void {
  e.repathCooldown = clock.gameTime + ASK_AGAIN;
  const away = distBetween(e, danger) > 0.5 ? bearing(danger, e) : e.facingAngle + Math.PI;
  const spot = worldToTile(danger.x + Math.cos(away) * distance, danger.y + Math.sin(away) * distance);
  const tx = Math.min(Math.max(spot.tx, 0), ground.MAP_W - 1);
  const ty = Math.min(Math.max(spot.ty, 0), ground.MAP_H - 1);
  queuePath(e, tx, ty, e.moveType, 2, (unit, path) => {
    const from = dangerNow();
    if (from === undefined) return;
    if (from && endsClearOf(path, from.x, from.y, minPx)) takeRoute(unit, path);
    else unit.repathCooldown = clock.gameTime + ASK_AGAIN_AFTER_FAILURE;
  });
}

/** Sends the unit to the point or, if that lies beyond the shore, to a place from which the unit can hit it. */
function goWithinReach(e: Unit, x: number, y: number, reachPx: number): void {
  if (e.moveType === 'air') {
    takeRoute(e, [{ x, y }]);
    return;
  }
  const shore = crossTerrainTarget(e, x, y)
    ? firingTileNear(e, x, y, reachPx, e.moveType === 'land' ? 'land' : 'sea')
    : null;
  const goal = shore ?? worldToTile(x, y);
  queuePath(e, goal.tx, goal.ty, e.moveType, 2, (unit, path) => {
    if (!aimsAt(unit, x, y)) return;
    if (path.length > 0) takeRoute(unit, path);
    else unit.repathCooldown = clock.gameTime + ASK_AGAIN_AFTER_FAILURE;
  });
}
