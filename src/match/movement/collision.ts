import type { Building, Unit } from '../world/entity';
import {
  airGridQuery,
  BODY,
  bodies,
  bodyPlace,
  bodyQuery,
  buildingGridQuery,
  IDLE,
  isByWalls,
  poseOf,
} from '../world/grids';
import { T_BRIDGE, T_WATER, TILE } from '../world/match-setup';
import { TAU } from '../world/numbers';
import { peaceActive } from '../world/peace';
import type { Point } from '../world/records/geometry';
import { clock, ground } from '../world/state';
import { getTile, isWalkable, walkableDropNear } from '../world/tiles';
import { treadOf, type UnitDef, type UnitTable } from '../world/units';
import { isPlanted } from './deploying';
import { peaceStepOk } from './peace-limits';
import { routeEnded } from './route';
import { pushOutExit } from './special-movers';
import { isSubmergedSub } from './submarines';

/*
 * After its step, a unit is moved out of buildings, away from its neighbours and back from ground where it can't stand.
 * Only this one unit moves: its neighbours do so in their own turn.
 */

/** The golden angle in radians. Multiplied by a unit's id, it gives units on the same spot different directions. */
const SPREAD_ANGLE = 2.399;

/** Where a unit stands before its neighbours shove it. */
const clear: Point = { x: 0, y: 0 };

/** Corrects a unit's position after its step; `start` is its position before the step. */
export function correctPosition(unit: Unit, def: UnitDef, dt: number, start: Readonly<Point>): void {
  if (unit.moveType === 'air') {
    partAircraft(unit, def, dt);
    return;
  }
  if (unit.moveType !== 'sea' && treadOf(unit.moveType, def) !== 'stride') leaveBuildings(unit);
  clear.x = unit.x;
  clear.y = unit.y;
  partFromNeighbours(unit, dt);
  if (unit.moveType === 'sea') keepAfloat(unit, start);
  else keepAshore(unit, start);
}

/** True where the unit may stand: a Spider steps over buildings, no other unit does. */
export function canStandAt(unit: Unit, x: number, y: number): boolean {
  return isWalkable(Math.floor(x / TILE), Math.floor(y / TILE), treadOf(unit.moveType, unit.def));
}

// ---------------------------------------------------------------- buildings

/**
 * Pushes the unit out of all buildings that it overlaps, one after the other, since a push can move it into the next
 * one.
 */
function leaveBuildings(unit: Unit): void {
  if (!isByWalls(unit)) return;
  for (let next = clippedAfter(unit, -1); next; next = clippedAfter(unit, next.bodyAt)) pushOut(unit, next);
}

/** Of the buildings that the unit overlaps now, the one with the lowest `bodyAt` above `place`. */
function clippedAfter(unit: Unit, place: number): Building | null {
  const near = buildingGridQuery(unit.x, unit.y, BODY);
  let first: Building | null = null;
  for (let i = 0; i < near.length; i++) {
    const building = near[i];
    if (building.bodyAt <= place || (first && building.bodyAt >= first.bodyAt)) continue;
    const { x, y, w, h } = building;
    if (Math.abs(unit.x - x) < w / 2 + BODY && Math.abs(unit.y - y) < h / 2 + BODY) first = building;
  }
  return first;
}

function pushOut(unit: Unit, building: Building): void {
  const dx = unit.x - building.x;
  const dy = unit.y - building.y;
  const halfW = building.w / 2 + BODY;
  const halfH = building.h / 2 + BODY;
  const overlapX = halfW - Math.abs(dx);
  const overlapY = halfH - Math.abs(dy);
  const isAlongX = overlapX < overlapY;
  const exit = pushOutExit(unit, building, unit.x, unit.y, halfW, halfH, isAlongX);
  if (exit) {
    unit.x += exit.x;
    unit.y += exit.y;
    unit.vx = 0;
    unit.vy = 0;
  } else if (isAlongX) {
    unit.x += Math.sign(dx) * overlapX;
    unit.vx = 0;
  } else {
    unit.y += Math.sign(dy) * overlapY;
    unit.vy = 0;
  }
}

// ---------------------------------------------------------------- neighbours on the ground and at sea

/**
 * In each frame, a unit is pushed away by `PUSH` times its overlap with another. In addition, it moves `SPRING` times
 * that push per second; the three values apply when none, one or both of the two units are idle.
 */
const PUSH = 0.5;
const SPRING = [8, 6, 3] as const;
/** The same for ships, which are heavier. */
const SEA_PUSH = 0.3;
const SEA_SPRING = [4, 2, 2] as const;
/** A deployed unit moves by only this share of a push: traffic drives round it, but a lane stays passable. */
const PLANTED = 0.25;
/**
 * Two moving units closer than `HEAD_ON` times their summed radii also step aside: by `SIDESTEP` px per 60 Hz frame on
 * land, and by `SEA_SIDESTEP` px at sea.
 */
const HEAD_ON = 0.7;
const SIDESTEP = 2;
const SEA_SIDESTEP = 1;

function partFromNeighbours(unit: Unit, dt: number): void {
  const own = bodyPlace(unit);
  const { spots } = bodies;
  const near = bodyQuery(unit);
  for (let run = 0; run < near.count; run += 2) {
    const end = near.runs[run + 1];
    for (let place = near.runs[run]; place < end; place++) {
      const dx = unit.x - spots[4 * place];
      const dy = unit.y - spots[4 * place + 1];
      const contact = unit.radius + spots[4 * place + 2];
      // Most neighbours don't touch the unit.
      if (dx * dx + dy * dy >= contact * contact || place === own) continue;
      if (givesWay(unit, place)) shove(unit, place, dt);
    }
  }
  takeBackInPeace(unit, clear);
}

/**
 * Whether the unit at this place pushes `unit` away. Nearly always, the poses stored in the grid decide that: reading
 * the other unit itself would be slow.
 */
function givesWay(unit: Unit, place: number): boolean {
  const other = bodies.units[place];
  const movesAlike = (poseOf(unit) | IDLE) === (bodies.spots[4 * place + 3] | IDLE);
  if (!movesAlike && !meet(unit, other)) return false;
  if (unit.moveType === 'sea' && isSubmergedSub(unit) !== isSubmergedSub(other)) return false;
  return !goesFirst(unit, other);
}

/** Whether two units of different move types collide. Ships never do, nor does a transport that is fetching units. */
function meet(a: Unit, b: Unit): boolean {
  if (a.moveType === 'sea' || b.moveType === 'sea') return false;
  return !a.order.loadTargets?.length && !b.order.loadTargets?.length;
}

/**
 * Two units heading for the same gap can block each other in front of it. So a unit that has been stuck no longer gives
 * way to units with higher ids: it gets through, and the other one follows. It doesn't give way to idle units either,
 * since they often can't leave a lane.
 */
function goesFirst(unit: Unit, other: Unit): boolean {
  if (unit.stuckTries === 0 || unit.moveType === 'sea') return false;
  if (!isUnderWay(unit) || unit.side !== other.side) return false;
  return other.state === 'idle' || (isUnderWay(other) && unit.id < other.id);
}

function isUnderWay(unit: Unit): boolean {
  return unit.state === 'moving' || (unit.state === 'attacking' && !routeEnded(unit));
}

/** Pushes the unit away from the unit at this place, which it overlaps. */
function shove(unit: Unit, place: number, dt: number): void {
  const { units, spots } = bodies;
  const dx = unit.x - spots[4 * place];
  const dy = unit.y - spots[4 * place + 1];
  const contact = unit.radius + spots[4 * place + 2];
  const d = Math.sqrt(dx * dx + dy * dy);
  let awayX = dx / d;
  let awayY = dy / d;
  if (d < 0.1) {
    // Units on the same spot have no direction away from each other, so their ids give them opposite ones. These change
    // with time: in a narrow gap, most directions lead into the water, and units that are pushed there are put back.
    const other = units[place];
    const angle = (Math.min(unit.id, other.id) * SPREAD_ANGLE + clock.gameTime) % TAU;
    const sign = unit.id < other.id ? 1 : -1;
    awayX = Math.cos(angle) * sign;
    awayY = Math.sin(angle) * sign;
  }
  const isShip = unit.moveType === 'sea';
  const idle = (poseOf(unit) & IDLE) + (spots[4 * place + 3] & IDLE);
  const push = (contact - d) * (isShip ? SEA_PUSH : PUSH) * (isPlanted(unit) ? PLANTED : 1);
  const spring = push * (isShip ? SEA_SPRING : SPRING)[idle] * dt;
  shift(unit, awayX * push, awayY * push);
  shift(unit, awayX * spring, awayY * spring);
  if (idle > 0 || d >= HEAD_ON * contact) return;
  const aside = (isShip ? SEA_SIDESTEP : SIDESTEP) * dt * 60 * sideOf(unit);
  shift(unit, -awayY * aside, awayX * aside);
}

function shift(unit: Unit, dx: number, dy: number): void {
  // No ship is shoved ashore or under an oil platform.
  if (unit.moveType === 'sea' && !canStandAt(unit, unit.x + dx, unit.y + dy)) return;
  unit.x += dx;
  unit.y += dy;
}

/** The side on which a unit goes round others; half of all units take each side. */
function sideOf(unit: Unit): 1 | -1 {
  return unit.id % 2 === 0 ? 1 : -1;
}

/** Undoes a push across a closed border: otherwise, two large armies would push each other over it. */
function takeBackInPeace(unit: Unit, from: Readonly<Point>): void {
  if (!peaceActive() || peaceStepOk(unit.side, from.x, from.y, unit.x, unit.y)) return;
  unit.x = from.x;
  unit.y = from.y;
}

// ---------------------------------------------------------------- neighbours in the air

/** How much room an aircraft takes, in world pixels. */
const AIR_RADIUS: UnitTable<{ moveType: 'air' }, number> = {
  DEATHRAY: 34,
  B2: 30,
  DRONE_CARRIER: 28,
  AWACS: 26,
  THUNDERHAWK: 24,
  STEALTH_BOMBER: 22,
  BOMBER: 20,
  RAPIER: 18,
  GUNSHIP: 18,
  FIGHTER: 16,
  HELICOPTER: 16,
  HARPOON: 14,
  SPY_DRONE: 8,
  SHADOW_DRONE: 8,
  MINI_DRONE: 6,
};
const AIR_LOOK = 60;
/** Aircraft closer than this many times their summed radii drift apart. */
const AIR_OUTER = 1.4;
/**
 * When two hovering aircraft approach each other, each also moves to its right, by this share of the distance that they
 * close. Head-on, they would block each other for ever, above all at the map's edge, which keeps both on one line.
 */
const KEEP_RIGHT = 0.3;
/** Neighbours move a jet by at most these shares of its step, across and along its heading, so never backwards. */
const AIR_SEP_LAT = 0.3;
const AIR_SEP_ALONG = 0.15;

/**
 * The push on the current aircraft. A jet's neighbours are added up; for other aircraft, each neighbour's push is
 * applied at once.
 */
const drift = { x: 0, y: 0 };

function partAircraft(unit: Unit, def: UnitDef, dt: number): void {
  clear.x = unit.x;
  clear.y = unit.y;
  const layer = layerOf(def);
  const isJet = def.fixedWing === true;
  drift.x = 0;
  drift.y = 0;
  const near = airGridQuery(unit.x, unit.y, AIR_LOOK);
  for (let i = 0; i < near.length; i++) {
    const other = near[i];
    if (other === unit || flyTogether(unit, other) || layerOf(other.def) !== layer) continue;
    driftFrom(unit, other, isJet, dt);
    if (isJet) continue;
    unit.x += drift.x;
    unit.y += drift.y;
    drift.x = 0;
    drift.y = 0;
  }
  if (drift.x !== 0 || drift.y !== 0) driftInFlight(unit, dt);
  takeBackInPeace(unit, clear);
}

/**
 * The height at which an aircraft flies: 2 for satellites, 1 for jets, 0 for all that hover. Aircraft at different
 * heights never collide.
 */
function layerOf(def: UnitDef): 0 | 1 | 2 {
  if (def.deathrayBeam) return 2;
  return def.fixedWing ? 1 : 0;
}

/** Whether one of the two is a drone of the other. */
function flyTogether(a: Unit, b: Unit): boolean {
  return b.carrierId === a.id || a.carrierId === b.id;
}

/** Adds one neighbour's push to `drift`. */
function driftFrom(unit: Unit, other: Unit, isJet: boolean, dt: number): void {
  const dx = unit.x - other.x;
  const dy = unit.y - other.y;
  const dSq = dx * dx + dy * dy;
  const contact = AIR_RADIUS[unit.type]! + AIR_RADIUS[other.type]!;
  const outer = contact * AIR_OUTER;
  if (dSq >= outer * outer) return;
  if (dSq < 0.1) {
    const angle = (unit.id * SPREAD_ANGLE) % TAU;
    drift.x += Math.cos(angle) * 3;
    drift.y += Math.sin(angle) * 3;
    return;
  }
  const d = Math.sqrt(dSq);
  const { maxDrones, deathrayBeam, carryCapInf } = unit.def;
  const isGiant = Boolean(maxDrones || deathrayBeam);
  const isHeavy = isGiant || Boolean(carryCapInf);
  let away = 0;
  let aside = 0;
  if (d < contact) {
    away = (contact - d) * 4 * dt * (isHeavy ? 0.3 : 1);
    if (d < contact / 2 && !isHeavy) aside = 1.5 * dt * 60 * sideOf(unit);
  } else if (!isGiant) {
    away = ((outer - d) / (outer - contact)) * 1.5 * dt * 60;
  }
  if (!isJet) aside -= KEEP_RIGHT * Math.max(0, closingStep(unit, other, dx / d, dy / d));
  drift.x += (dx * away - dy * aside) / d;
  drift.y += (dy * away + dx * aside) / d;
}

/** By how many px the steps of the two bring them closer together; (awayX, awayY) points from `other` to `unit`. */
function closingStep(unit: Unit, other: Unit, awayX: number, awayY: number): number {
  return (other.vx - unit.vx) * awayX + (other.vy - unit.vy) * awayY;
}

/** Moves a jet by `drift`, within narrow limits along and across its heading. */
function driftInFlight(unit: Unit, dt: number): void {
  // A circling jet moves only after all units have had their turn, so it has no step yet.
  const step = unit.state === 'idle' ? unit.speed * dt : Math.hypot(unit.vx, unit.vy);
  const headX = Math.cos(unit.facingAngle);
  const headY = Math.sin(unit.facingAngle);
  const along = within(drift.x * headX + drift.y * headY, step * AIR_SEP_ALONG);
  const across = within(drift.y * headX - drift.x * headY, step * AIR_SEP_LAT);
  if (Number.isNaN(along + across)) return;
  unit.x += headX * along - headY * across;
  unit.y += headY * along + headX * across;
}

function within(value: number, limit: number): number {
  return Math.max(-limit, Math.min(limit, value));
}

// ---------------------------------------------------------------- the ground under it

/** A ship may not run ashore or under a building, but it may leave a building that was put up over it. */
function keepAfloat(unit: Unit, start: Readonly<Point>): void {
  const tx = Math.floor(unit.x / TILE);
  const ty = Math.floor(unit.y / TILE);
  const kind = getTile(tx, ty);
  if (kind === T_WATER || kind === T_BRIDGE) {
    if (!isBuiltOn(tx, ty)) return;
    const startTx = Math.floor(start.x / TILE);
    const startTy = Math.floor(start.y / TILE);
    if ((tx === startTx && ty === startTy) || isBuiltOn(startTx, startTy)) return;
  }
  putBack(unit, start);
}

function isBuiltOn(tx: number, ty: number): boolean {
  return !!ground.buildingGrid?.[ty * ground.MAP_W + tx];
}

/** A unit that can't get out from under a new building is put on free ground at most this far away, in tiles. */
const WAY_OUT = 8;

/**
 * Moves a unit back if it has got onto water or under a building. If possible, this undoes only the push by its
 * neighbours. If it also undid the unit's own step, the unit would be stuck in front of a crowded bridge. If it undid
 * the push out of a building, the unit would stand under that building again in every frame.
 */
function keepAshore(unit: Unit, start: Readonly<Point>): void {
  if (canStandAt(unit, unit.x, unit.y)) return;
  if (canStandAt(unit, clear.x, clear.y)) putBack(unit, clear);
  else if (canStandAt(unit, start.x, start.y)) putBack(unit, start);
  else putBack(unit, walkableDropNear(start.x, start.y, unit.moveType, WAY_OUT, unit.side) ?? start);
}

function putBack(unit: Unit, to: Readonly<Point>): void {
  unit.x = to.x;
  unit.y = to.y;
  unit.vx = 0;
  unit.vy = 0;
}
