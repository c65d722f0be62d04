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

/** Seconds for which an aircraft that was called off its way home isn't sent home again. */
export const RETURN_RETRY_S = 5;

/** What a move leaves as it is: the legs that are queued behind it, or also the carpet run that it is a part of. */
export type Kept = 'legs' | 'carpetRun';

/**
 * Sends a unit to a world point; false when it can't go. A way that a player ordered is searched for at once. Moves
 * that the simulation starts by itself pass `viaQueue`, and their search waits its turn.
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

/** Has a unit go on with its order: the legs behind this one stay, and if it ignored hits before, it still does. */
export function moveOn(unit: Unit, wx: number, wy: number): void {
  const { pressesOn } = unit.order;
  issueMove(unit, wx, wy, true, 'legs');
  unit.order.pressesOn = pressesOn;
}

/** STOP, or HOLD with `hold`: the unit then keeps the spot where it stands now. */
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
  // A salvo under way would go on by itself.
  u.salvoLeft = 0;
  forgetOrder(u);
  forgetBoarding(u);
  if (u.flight) {
    u.flight.carpetRun = null;
    u.flight.airMission = null;
  }
  if (hold) u.order.holdPos = { x: u.x, y: u.y };
}

/** Gives a move order whose path search waits its turn; aircraft need no search. */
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

/** Forgets all that a unit was told: a queued leg, or what a fight broke off, would start on the next frame. */
export function forgetOrder(unit: Unit): void {
  forgetParticulars(unit);
  unit.order.waypoints = null;
  unit.interrupted = null;
}

/**
 * Forgets the details of the last order: the point to fire at, the position to hold, the ends of the patrol, whether
 * hits stop it, and where its way was blocked.
 */
export function forgetParticulars(unit: Unit): void {
  unit.order.attackGroundX = null;
  unit.order.attackGroundY = null;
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

/** Puts a move in the place of whatever the unit was doing. The caller sets the route. */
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

/** An aircraft that still needs its base is given some time before it turns back again. */
function callOffReturn(unit: Unit): void {
  if (!unit.returningToBase) return;
  unit.returningToBase = false;
  const { def } = unit;
  const isEmpty = !!def.maxAmmo && (unit.ammo ?? 0) <= 0;
  if (unit.flight && (isEmpty || def.fixedWing)) unit.flight.returnRetryTimer = RETURN_RETRY_S;
}

/** Searches for a way at once. Without one the unit is idle, and what it had left of its old route stays. */
function driveAtOnce(unit: Unit, wx: number, wy: number): boolean {
  const route = findRoute(unit, Math.floor(wx / TILE), Math.floor(wy / TILE));
  if (route.length === 0 && isPickupNextDoor(unit, wx, wy)) route.push({ x: wx, y: wy });
  // A unit that already stands where the way to its bunker or transport ends arrives at once, and is let in.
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

/** No search finds a way to the unit's own tile, but a transport has to arrive before it loads. */
function isPickupNextDoor(unit: Unit, wx: number, wy: number): boolean {
  if (!TRANSPORT_TYPES.has(unit.type) || !unit.order.loadTargets?.length) return false;
  return Math.floor(unit.x / TILE) === Math.floor(wx / TILE) && Math.floor(unit.y / TILE) === Math.floor(wy / TILE);
}

/** Takes the path that the queue found, unless the unit has become idle or gone inside something since it asked. */
function takeAnswer(unit: Unit, path: Path): void {
  if (unit.state === 'idle' || unit.state === 'garrisoned' || unit.state === 'docked') return;
  if (path.length > 0) {
    takeRoute(unit, path);
  } else if (unit.state === 'attacking' && unit.targetId !== null) {
    giveUpTarget(unit);
  } else if (unit.state !== 'attackground') {
    // A unit that fires at the ground may be in range already, and looks for another way itself if not.
    unit.state = 'idle';
    unit.targetId = null;
  }
}
