import { awacsOrder, awacsPatrolOrder } from '../air/early-warning';
import { airOrderRefused, airPeaceRefused } from '../air/fuel';
import { carrierDeferOrder } from '../air/launch-queue';
import { cancelQueuedPath } from '../movement/path/queue';
import { legEnd, startQueuedLeg } from '../movement/patrol';
import { dropRoute } from '../movement/route';
import { getById, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import type { WaypointLeg } from '../world/records/orders';
import { UnitOrder } from '../world/records/unit-order';
import { clock } from '../world/state';
import { airPointNear } from '../world/tiles';
import type { MoveType } from '../world/units';
import { forgetBoarding, forgetParticulars, issueMove, moveInTurn, moveOn, RETURN_RETRY_S } from './moves';
import { hasWayTo } from './ways';

/** The distance between neighbours in a formation, in px. */
const SPACING = 36;
/**
 * In a group of up to this size, all paths are searched at once. In a larger group, only the first unit's path is, so
 * that at least one unit moves at once.
 */
const SMALL_GROUP = 3;

/** An offset from the clicked point, world px. */
interface SlotOffset {
  dx: number;
  dy: number;
}

/** The places of a group of `n` around the point it is sent to: rows from the top, filled from the left. */
function getFormationOffsets(n: number): SlotOffset[] {
  const columns = Math.ceil(Math.sqrt(n));
  const rows = Math.ceil(n / columns);
  return Array.from({ length: n }, (_, i) => ({
    dx: ((i % columns) - (columns - 1) / 2) * SPACING,
    dy: (Math.floor(i / columns) - (rows - 1) / 2) * SPACING,
  }));
}

/**
 * Sends a group to a world point, each unit to a place of its own. Ships, aircraft and land units get separate
 * formations, because they can't all go to the same places.
 */
export function issueMoveFormation(units: readonly Unit[], wx: number, wy: number, isPlayerCmd = false): void {
  for (const group of groupByMoveType(units, wx, wy)) {
    const offsets = getFormationOffsets(group.length);
    group.forEach((unit, i) => {
      let x = wx + offsets[i].dx;
      let y = wy + offsets[i].dy;
      if (!hasWayTo(unit, { x, y })) {
        x = wx;
        y = wy;
      }
      const isCalledOut = isPlayerCmd && isInFight(unit);
      forgetBoarding(unit);
      if (i === 0 || group.length <= SMALL_GROUP) issueMove(unit, x, y);
      else followInTurn(unit, x, y);
      if (isPlayerCmd) unit.order.playerOrder = true;
      unit.order.pressesOn = isCalledOut;
    });
  }
}

/** Seconds for which a unit that was hit still counts as in a fight. */
const HIT_LATELY_S = 3;

/** Whether a unit was hit lately or has its target in sight. */
function isInFight(unit: Unit): boolean {
  if (clock.gameTime - unit.lastHitGT < HIT_LATELY_S) return true;
  const target = getById(unit.targetId);
  return target !== null && distSq(unit, target) <= unit.vision * unit.vision;
}

/**
 * Like `issueMoveFormation`, but the units fight enemies on their way. With `playerOrder` set, they would ignore them.
 */
export function issueAttackMove(units: readonly Unit[], wx: number, wy: number): void {
  issueMoveFormation(units, wx, wy);
  for (const unit of units) unit.order.playerOrder = false;
}

/**
 * Makes a unit patrol between its current position and a world point. The unit's next update searches for the first
 * path.
 */
export function setPatrol(u: Unit, wx: number, wy: number, keeps?: 'legs'): void {
  if (awacsPatrolOrder(u, wx, wy, keeps)) return;
  if (airOrderRefused(u) || u.state === 'garrisoned' || airPeaceRefused(u, wx, wy)) return;
  if (u.state === 'docked') {
    carrierDeferOrder(u, { kind: 'patrol', x: wx, y: wy });
    return;
  }
  if (u.flight && u.returningToBase && u.def.fixedWing) {
    u.flight.returnRetryTimer = RETURN_RETRY_S;
    u.returningToBase = false;
  }
  cancelQueuedPath(u);
  dropRoute(u);
  u.interrupted = null;
  forgetParticulars(u);
  u.order.patrolA = u.moveType === 'air' ? airPointNear(u.x, u.y) : { x: u.x, y: u.y };
  u.order.patrolB = u.moveType === 'air' ? airPointNear(wx, wy) : { x: wx, y: wy };
  u.order.patrolDir = 1;
  u.state = 'patrol';
  // With `playerOrder` set, the unit would ignore enemies on its patrol.
  u.order.playerOrder = false;
  u.targetId = null;
  forgetBoarding(u);
  if (u.flight) {
    u.flight.carpetRun = null;
    u.flight.airMission = null;
  }
  u.stuckTimer = 0;
  if (keeps && u.order.waypoints) finishPatrol(u);
}

/** The most legs that a unit can have in its queue. */
const MAX_LEGS = 64;

/** Adds a leg to the end of the unit's queue. An idle unit starts it at once. */
export function queueWaypoint(u: Unit, wp: WaypointLeg): void {
  if (wp.type === 'attack' && u.def.carrier) return;
  const legs = legsBehind(u);
  if (legs.length >= MAX_LEGS) return;
  leaveAirOperation(u);
  legs.push(wp);
  if (u.state === 'patrol') finishPatrol(u);
  if (u.state === 'idle' || (u.state === 'docked' && !u.flight?.pendingOrder)) startQueuedLeg(u);
}

/**
 * Ends a patrol at the end point that the unit heads for. Otherwise, the patrol would go on for ever and the queued legs
 * would never begin.
 */
function finishPatrol(u: Unit): void {
  const end = legEnd(u);
  if (end) moveOn(u, end.x, end.y);
}

/** The list for new legs. While a unit fights on its own initiative, its legs are kept in `interrupted`. */
function legsBehind(u: Unit): WaypointLeg[] {
  if (u.state === 'attacking' && u.order.orderedTargetId === null) {
    u.interrupted ??= new UnitOrder();
    u.interrupted.waypoints ??= [];
    return u.interrupted.waypoints;
  }
  // A unit that waits because its way is blocked has its legs in `interrupted`, too. It takes them back here, and
  // starts the first of them.
  u.order.waypoints ??= u.interrupted?.waypoints ?? [];
  return u.order.waypoints;
}

/** The units that can take the order, grouped by how they move. */
function groupByMoveType(units: readonly Unit[], wx: number, wy: number): Iterable<Unit[]> {
  const groups = new Map<MoveType, Unit[]>();
  for (const unit of units) {
    if (unit.state === 'garrisoned' || airPeaceRefused(unit, wx, wy)) continue;
    if (airOrderRefused(unit)) {
      // An early-warning aircraft goes there once it has been refuelled.
      awacsOrder(unit, wx, wy);
      continue;
    }
    const { moveType } = unit.def;
    const group = groups.get(moveType);
    if (group) group.push(unit);
    else groups.set(moveType, [unit]);
  }
  return groups.values();
}

/**
 * Moves any unit of a large group except the first. Its path is searched for in the next frames, before the paths of
 * other units.
 */
function followInTurn(unit: Unit, x: number, y: number): void {
  awacsOrder(unit, x, y);
  if (unit.state === 'docked') carrierDeferOrder(unit, { kind: 'move', x, y });
  else moveInTurn(unit, x, y, 0, false);
}

/** A queued leg is an order of its own, so the aircraft no longer flies for its base's Air Operation. */
function leaveAirOperation(u: Unit): void {
  if (u.flight?.airMission?.op !== undefined) u.flight.airMission = null;
  if (u.flight?.pendingOrder?.kind === 'mission') u.flight.pendingOrder.op = undefined;
}
