import { awacsClear, awacsOrder } from '../air/early-warning';
import { airOrderRefused, airPeaceRefused } from '../air/fuel';
import { carrierCancelLaunch, carrierDeferOrder } from '../air/launch-queue';
import { giveUpTarget } from '../movement/chase';
import { findWay } from '../movement/path/long-ways';
import { cancelQueuedPath, queuePath } from '../movement/path/queue';
import { smoothPath } from '../movement/path/smoothing';
import { dropRoute, takeRoute } from '../movement/route';
import type { Entity, Unit } from '../world/entity';
import { TILE } from '../world/match-setup';
import type { Path, PathPriority } from '../world/records/orders';
import { airPointNear } from '../world/tiles';
import { TRANSPORT_TYPES } from '../world/type-sets';
import { treadOf } from '../world/units';

/** An aircraft that gets an order on its way home isn't sent home again for this many seconds. */
export const RETURN_RETRY_S = 5;

/** What a move order doesn't clear: only the queued legs, or also the carpet run that the move belongs to. */
export type Kept = 'legs' | 'carpetRun';

/**
 * Sends a unit to a world point; returns false if it can't go. For a player's order, the path is searched at once.
 * Moves that the simulation starts by itself pass `viaQueue`, and their search waits in a queue.
 */
export function issueMove(unit: Entity, wx: number, wy: number, viaQueue = false, keeps?: Kept): boolean {
  if (unit.isBuilding || unit.state === 'garrisoned') return false;
  if (keeps !== 'carpetRun' && airPeaceRefused(unit, wx, wy)) return false;
  awacsOrder(unit, wx, wy);
  if (airOrderRefused(unit)) return false;
  if (unit.state === 'docked') {
    carrierDeferOrder(unit, { kind: 'move', x: wx, y: wy }, keeps === 'legs');
    return true;
  }
  if (viaQueue) {
    moveInTurn(unit, wx, wy, 1, true, keeps);
    return true;
  }
  takeMoveOrder(unit, wx, wy, false, keeps);
  if (unit.moveType !== 'air') return driveAtOnce(unit, wx, wy);
  takeRoute(unit, [airPointNear(wx, wy)]);
  return true;
}

/**
 * Moves a unit as part of its current order: the queued legs stay, and a unit that didn't fight back before still
 * doesn't.
 */
export function moveOn(unit: Unit, wx: number, wy: number): void {
  const { pressesOn } = unit.order;
  issueMove(unit, wx, wy, true, 'legs');
  unit.order.pressesOn = pressesOn;
}

/** Carries out the order STOP, or HOLD if `hold` is set: the unit then keeps its current position. */
export function haltUnit(u: Unit, hold: boolean): void {
  awacsClear(u);
  if (u.state === 'docked') {
    carrierCancelLaunch(u);
    if (u.flight) u.flight.airOpHold = true;
    return;
  }
  if (u.state === 'garrisoned') return;
  cancelQueuedPath(u);
  u.state = 'idle';
  dropRoute(u);
  u.targetId = null;
  // A salvo that has begun would go on by itself.
  u.salvoLeft = 0;
  forgetOrder(u);
  forgetBoarding(u);
  if (u.flight) {
    u.flight.carpetRun = null;
    u.flight.airMission = null;
  }
  if (hold) u.order.holdPos = { x: u.x, y: u.y };
}

/** Gives a move order whose path search waits in the queue; aircraft need no search. */
export function moveInTurn(
  unit: Unit,
  wx: number,
  wy: number,
  priority: PathPriority,
  keepsMission: boolean,
  keeps?: Kept,
): void {
  takeMoveOrder(unit, wx, wy, keepsMission, keeps);
  if (unit.moveType === 'air') {
    takeRoute(unit, [airPointNear(wx, wy)]);
    return;
  }
  dropRoute(unit);
  queuePath(unit, Math.floor(wx / TILE), Math.floor(wy / TILE), unit.moveType, priority, takeAnswer);
}

/**
 * Clears all orders of a unit, including queued legs and an interrupted order: otherwise, these would start on the next
 * frame.
 */
export function forgetOrder(unit: Unit): void {
  forgetParticulars(unit);
  unit.order.waypoints = null;
  unit.interrupted = null;
}

/**
 * Clears the details of the last order: the point to fire at, the position to hold, the ends of the patrol, whether the
 * unit ignores attacks, and where its way was blocked.
 */
export function forgetParticulars(unit: Unit): void {
  unit.order.attackGroundX = null;
  unit.order.attackGroundY = null;
  unit.order.hasShelled = false;
  unit.order.holdPos = null;
  unit.order.patrolA = null;
  unit.order.patrolB = null;
  unit.order.pressesOn = false;
  unit.order.blocked = null;
}

/** Clears orders to board and to pick units up. Moves don't call this, since such orders are carried out by a move. */
export function forgetBoarding(unit: Unit): void {
  unit.order.garrisonTarget = null;
  unit.order.loadTargets = null;
  unit.order.loadType = null;
  unit.order.waitsFor = null;
}

/** Replaces whatever the unit was doing with a move. The caller sets the route. */
function takeMoveOrder(unit: Unit, wx: number, wy: number, keepsMission: boolean, keeps?: Kept): void {
  cancelQueuedPath(unit);
  callOffReturn(unit);
  unit.interrupted = null;
  unit.targetId = null;
  unit.order.orderedTargetId = null;
  forgetParticulars(unit);
  if (unit.flight) {
    unit.flight.airLoiter = null;
    if (keeps !== 'carpetRun') unit.flight.carpetRun = null;
  }
  if (!keeps) unit.order.waypoints = null;
  if (keeps !== 'legs' && !keepsMission && unit.flight) unit.flight.airMission = null;
  unit.state = 'moving';
  unit.stuckTimer = 0;
  unit.stuckTries = 0;
  unit.repathCooldown = 0;
  unit.order.pathGoalX = Math.floor(wx / TILE);
  unit.order.pathGoalY = Math.floor(wy / TILE);
  unit.pathPartial = false;
  unit.partialHops = 0;
}

/** Stops an aircraft's flight home. If the aircraft still needs its base, it turns back again after a while. */
function callOffReturn(unit: Unit): void {
  if (!unit.returningToBase) return;
  unit.returningToBase = false;
  const { def } = unit;
  const isEmpty = !!def.maxAmmo && (unit.ammo ?? 0) <= 0;
  if (unit.flight && (isEmpty || def.fixedWing)) unit.flight.returnRetryTimer = RETURN_RETRY_S;
}

/** Searches for a path at once. If there is none, the unit becomes idle and keeps the rest of its old route. */
function driveAtOnce(unit: Unit, wx: number, wy: number): boolean {
  const route = findRoute(unit, Math.floor(wx / TILE), Math.floor(wy / TILE));
  if (route.length === 0 && isPickupNextDoor(unit, wx, wy)) route.push({ x: wx, y: wy });
  // A unit may already be at the end of its way to a bunker or transport. It then arrives at once and gets in.
  if (route.length === 0 && unit.order.garrisonTarget !== null) route.push({ x: unit.x, y: unit.y });
  if (route.length === 0) {
    unit.state = 'idle';
    return false;
  }
  takeRoute(unit, route);
  unit.pathPartial = route.partial === true;
  return true;
}

function findRoute(unit: Unit, gx: number, gy: number): Path {
  const tread = treadOf(unit.moveType, unit.def);
  const found = findWay(Math.floor(unit.x / TILE), Math.floor(unit.y / TILE), gx, gy, tread, unit.side);
  const route = smoothPath(found, tread, unit.side);
  if (found.partial) route.partial = true;
  return route;
}

/**
 * Whether a transport is already on the tile where it picks units up. It must still arrive before it loads, but no
 * search finds a path to its own tile.
 */
function isPickupNextDoor(unit: Unit, wx: number, wy: number): boolean {
  if (!TRANSPORT_TYPES.has(unit.type) || !unit.order.loadTargets?.length) return false;
  return Math.floor(unit.x / TILE) === Math.floor(wx / TILE) && Math.floor(unit.y / TILE) === Math.floor(wy / TILE);
}

/** Takes the path that the queue found, unless the unit has become idle or has entered something in the meantime. */
function takeAnswer(unit: Unit, path: Path): void {
  if (unit.state === 'idle' || unit.state === 'garrisoned' || unit.state === 'docked') return;
  if (path.length > 0) {
    takeRoute(unit, path);
  } else if (unit.state === 'attacking' && unit.targetId !== null) {
    giveUpTarget(unit);
  } else if (unit.state !== 'attackground') {
    // A unit that fires at the ground keeps its order: it may be in range already, and otherwise searches for another
    // path itself.
    unit.state = 'idle';
    unit.targetId = null;
  }
}
