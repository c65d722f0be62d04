import type { Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { gridQuery } from '../world/grids';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import { UDEF } from '../world/units';
import { lineOfSight } from './path/smoothing';
import { goalReach } from './steering';
import { unitRadius } from './unit-tick';

/*
 * A crowd has no room for everybody on the very place that he was given. Whoever insists on his pushes the others off
 * theirs, and the group is restless for a minute.
 */

/** How many of its own widths from its place a unit lets it be when others are in between. */
const WIDTHS_OFF = 1;
/** The same where it would only turn into the next leg of its way: half the crowd pushes the other way there already. */
const WIDTHS_OFF_CORNER = 2;
/** The same in px for a unit that pushes in vain, and for one that the crowd has carried round its corner. */
const FAR_OFF = 5 * TILE;
const FAR_OFF_CORNER = 8 * TILE;
/** Two that touch are this much nearer or farther from frame to frame, in px. */
const PLAY = 1;

/** Others keep a unit from its place, and it is near enough. */
export function isCloseEnough(unit: Unit, place: Point): boolean {
  const def = UDEF[unit.type];
  const widths = unit.waypoints ? WIDTHS_OFF_CORNER : WIDTHS_OFF;
  const near = goalReach(def) + widths * 2 * unitRadius(unit, def);
  return isKeptFrom(unit, place, isRoundCorner(unit, place) ? FAR_OFF_CORNER : near);
}

/** The same for a unit that has pushed for some time and got nowhere. */
export function hasPushedEnough(unit: Unit, place: Point): boolean {
  return isKeptFrom(unit, place, unit.waypoints ? FAR_OFF_CORNER : FAR_OFF);
}

/** It has less left of its next leg than it would have from the corner. */
function isRoundCorner(unit: Unit, corner: Point): boolean {
  const next = unit.waypoints?.[0];
  return next?.type === 'move' && distSq(next, unit) < distSq(next, corner);
}

/** Somebody who stands, or anybody where the unit only turns, is in its way to the place within so many px. */
function isKeptFrom(unit: Unit, place: Point, within: number): boolean {
  if (unit.state !== 'moving' || unit.moveType === 'air' || unit.pathPartial || getsInside(unit)) return false;
  const dx = place.x - unit.x;
  const dy = place.y - unit.y;
  if (dx * dx + dy * dy > within * within) return false;
  const radius = unitRadius(unit, UDEF[unit.type]);
  const near = gridQuery(unit.x, unit.y, 2 * radius + TILE);
  for (let i = 0; i < near.length; i++) {
    const other = near[i]!;
    if (other === unit || other.side !== unit.side || (other.state !== 'idle' && !unit.waypoints)) continue;
    const toX = other.x - unit.x;
    const toY = other.y - unit.y;
    const contact = radius + unitRadius(other, UDEF[other.type]) + PLAY;
    if (toX * toX + toY * toY >= contact * contact || toX * dx + toY * dy <= 0) continue;
    // The same crowd before a gap in a wall: behind it there may be room.
    return lineOfSight(unit, place, unit.moveType, unit.side);
  }
  return false;
}

/** Who boards or takes others aboard has to get there. */
function getsInside(unit: Unit): boolean {
  return unit.garrisonTarget !== null || unit.loadTargets !== null;
}
