import type { Unit } from '../world/entity';
import { distBetween } from '../world/geometry';
import { bodies, bodiesAround } from '../world/grids';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { lineOfSight } from './path/smoothing';

/** A unit never counts as arrived farther than this from its place, in px. */
const NEAR_ENOUGH = 5 * TILE;
/** Once units cover this share of the ground around a place, another unit can get no nearer to it. */
const FULL = 0.5;

/**
 * Whether comrades fill the ground between the unit and its place, so that it counts as arrived. If every unit pushed
 * on to its exact place, twenty tanks would take four times as long as one.
 */
export function isCrowdedOut(unit: Unit, place: Point): boolean {
  const isPatrolling = unit.state === 'patrol' && unit.targetId === null;
  if (!(unit.state === 'moving' || isPatrolling) || unit.pathPartial || getsInside(unit)) return false;
  const distance = distBetween(unit, place);
  if (distance > NEAR_ENOUGH) return false;
  const room = distance - unit.radius;
  const onlyTurns = isPatrolling || unit.order.waypoints !== null;
  let taken = 0;
  const { units, spots } = bodies;
  const near = bodiesAround(place.x, place.y, distance);
  for (let run = 0; run < near.count; run += 2) {
    const end = near.runs[run + 1];
    for (let i = near.runs[run]; i < end; i++) {
      if ((spots[4 * i] - place.x) ** 2 + (spots[4 * i + 1] - place.y) ** 2 >= distance * distance) continue;
      const other = units[i];
      // Where a unit only turns round or drives on, moving comrades are in the way as well.
      if (other === unit || other.side !== unit.side || (other.state !== 'idle' && !onlyTurns)) continue;
      taken += other.radius ** 2;
    }
  }
  // If a wall lies in between, there may still be room behind it.
  return taken > FULL * room * room && lineOfSight(unit, place, unit.moveType, unit.side);
}

/** Whether the unit is on its way to board a host or to load units: then it has to get all the way there. */
function getsInside(unit: Unit): boolean {
  return unit.order.garrisonTarget !== null || unit.order.loadTargets !== null;
}
