import { issueMove } from '../orders/moves';
import type { Unit } from '../world/entity';
import { NEVER } from '../world/entity-fields';
import { bearing } from '../world/geometry';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { RadiationCloud } from '../world/records/strikes';
import { isAISlot } from '../world/seats';
import { clock, field } from '../world/state';
import { isWalkable, walkableDropNear } from '../world/tiles';
import { landBodyAt, seaBodyAt } from './path/terrain-bodies';
import { routeEnded } from './route';

// Distances beyond a cloud's radius, in px.
/** Units closer than this flee. */
const EDGE = 20;
/** A fleeing unit runs to this distance. */
const FLEE_TO = 50;
/** A unit on its way past a cloud keeps this distance. */
const DETOUR_TO = 60;
/** Units closer than this check whether their next waypoint lies in the cloud. */
const LOOK_AHEAD = 80;

/** The directions in which a unit tries to flee, in this order: radians from the shortest way out. */
const RAD_FLEE_TURNS: readonly number[] = [0, Math.PI / 4, -Math.PI / 4, Math.PI / 2, -Math.PI / 2];

/** If no direction leads to safe ground, the unit searches this many tiles around the end of the shortest way out. */
const FALLBACK_TILES = 3;

/** A unit that has stopped inside a cloud gets its next order to flee at least this many seconds after the last one. */
const ASK_AGAIN = 1;

/** Makes the units of computer opponents leave fallout or walk around it. Players have to move their own units. */
export function fleeRadiation(unit: Unit): void {
  const clouds = field.radiationClouds;
  if (clouds.length === 0 || !isAISlot(unit.side) || unit.moveType === 'air') return;
  for (let i = 0; i < clouds.length; i++) {
    const cloud = clouds[i];
    if (isWithin(cloud, EDGE, unit.x, unit.y)) {
      if (!isGettingOut(unit)) flee(unit, cloud);
      return;
    }
    if (isWithin(cloud, LOOK_AHEAD, unit.x, unit.y) && walksInto(unit, cloud)) {
      goRound(unit, cloud);
      break;
    }
  }
  unit.radFlee = NEVER;
}

function isWithin(cloud: RadiationCloud, margin: number, x: number, y: number): boolean {
  const dx = x - cloud.x;
  const dy = y - cloud.y;
  const r = cloud.radius + margin;
  return dx * dx + dy * dy < r * r;
}

function isCovered(x: number, y: number): boolean {
  const clouds = field.radiationClouds;
  for (let i = 0; i < clouds.length; i++) if (isWithin(clouds[i], EDGE, x, y)) return true;
  return false;
}

/**
 * Whether the unit needs no new order to flee: it is on its way to safe ground, or it stands and got the last order
 * less than `ASK_AGAIN` seconds ago.
 */
function isGettingOut(unit: Unit): boolean {
  if (unit.radFlee === NEVER) return false;
  return unit.state === 'moving' ? radFleeGoalSafe(unit) : clock.gameTime - unit.radFlee < ASK_AGAIN;
}

/** Whether the unit's current move ends outside all clouds. */
function radFleeGoalSafe(unit: Unit): boolean {
  const end = unit.path[unit.path.length - 1];
  if (end) return !isCovered(end.x, end.y);
  if (unit.order.pathGoalX === null || unit.order.pathGoalY === null) return false;
  return !isCovered((unit.order.pathGoalX + 0.5) * TILE, (unit.order.pathGoalY + 0.5) * TILE);
}

function flee(unit: Unit, cloud: RadiationCloud): void {
  const refuge = radFleePoint(unit, cloud);
  if (refuge && issueMove(unit, refuge.x, refuge.y, true)) unit.radFlee = clock.gameTime;
}

/** Where a unit inside the cloud runs to; null when there is no safe ground that it can reach. */
export function radFleePoint(unit: Unit, cloud: RadiationCloud): Point | null {
  const body = bodyUnder(unit, unit.x, unit.y);
  const straight = bearing(cloud, unit);
  for (const turn of RAD_FLEE_TURNS) {
    const point = pointAround(cloud, FLEE_TO, straight + turn);
    if (isRefuge(unit, body, point)) return point;
  }
  const out = pointAround(cloud, FLEE_TO, straight);
  const near = walkableDropNear(out.x, out.y, unit.moveType, FALLBACK_TILES);
  return near && isRefuge(unit, body, near) ? near : null;
}

function pointAround(cloud: RadiationCloud, margin: number, angle: number): Point {
  const r = cloud.radius + margin;
  return { x: cloud.x + Math.cos(angle) * r, y: cloud.y + Math.sin(angle) * r };
}

function isRefuge(unit: Unit, body: number, { x, y }: Point): boolean {
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  if (!isWalkable(tx, ty, unit.moveType) || isCovered(x, y)) return false;
  // The way ends in the middle of the tile. If that is covered, the unit would ask for a new way in every frame.
  return (body === 0 || bodyUnder(unit, x, y) === body) && !isCovered((tx + 0.5) * TILE, (ty + 0.5) * TILE);
}

/** The number of the landmass or water at (x, y); always 0 for a unit that can go anywhere. */
function bodyUnder(unit: Unit, x: number, y: number): number {
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  if (unit.moveType === 'land') return landBodyAt(tx, ty);
  return unit.moveType === 'sea' ? seaBodyAt(tx, ty) : 0;
}

function walksInto(unit: Unit, cloud: RadiationCloud): boolean {
  if (routeEnded(unit)) return false;
  const next = unit.path[unit.pathIdx];
  return isWithin(cloud, EDGE, next.x, next.y);
}

/** Sends the unit to a point beside the cloud first. */
function goRound(unit: Unit, cloud: RadiationCloud): void {
  const angle = bearing(cloud, unit);
  unit.path.splice(0, unit.pathIdx, pointAround(cloud, DETOUR_TO, angle + Math.PI / 2));
  unit.pathIdx = 0;
}
