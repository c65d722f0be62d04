import { carrierDeferOrder } from '../air/carrier-deck';
import { awacsOrder, awacsPatrolOrder } from '../air/early-warning';
import { airOrderRefused, airPeaceBlocked, airPeaceRefused } from '../air/fuel';
import { cancelQueuedPath } from '../movement/path/queue';
import { startQueuedLeg } from '../movement/patrol';
import { dropRoute } from '../movement/route';
import type { Unit } from '../world/entity';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { WaypointLeg } from '../world/records/orders';
import { airPointNear } from '../world/tiles';
import { type MoveType, UDEF } from '../world/units';
import { forgetPlaces, issueMove, moveInTurn, RETURN_RETRY_S } from './moves';

/** Px between two places of a formation. Great ships and machines need as much room as their hulls take. */
const SPACING = 36;
/** Groups up to this size are searched for at once; of a larger one only the first unit, so that the order shows. */
const SMALL_GROUP = 3;

/** An offset from the clicked point, world px. */
interface SlotOffset {
  dx: number;
  dy: number;
}

/** The places of a group around the point it is sent to: rows from the top, filled from the left. */
function getFormationOffsets(group: readonly Unit[]): SlotOffset[] {
  const columns = columnsOf(group.length);
  const rooms = group.map(({ type }) => Math.max(SPACING, 2 * UDEF[type].ring));
  const rows = Array.from({ length: Math.ceil(rooms.length / columns) }, (_, row) =>
    rooms.slice(row * columns, (row + 1) * columns),
  );
  const left = -Math.max(...rows.map(sum)) / 2;
  let top = -sum(rows.map((row) => Math.max(...row))) / 2;
  return rows.flatMap((row) => {
    const height = Math.max(...row);
    const dy = top + height / 2;
    top += height;
    return row.map((room, i) => ({ dx: left + sum(row.slice(0, i)) + room / 2, dy }));
  });
}

const sum = (numbers: readonly number[]): number => numbers.reduce((total, number) => total + number, 0);

function columnsOf(n: number): number {
  return Math.ceil(Math.sqrt(n));
}

/**
 * A group in the order in which it fills its places if everybody keeps his own among the others. In any other, half of
 * them cross the way of the rest and push each other about for most of a minute.
 */
export function inRows(units: readonly Unit[], placeOf: (unit: Unit) => Point = (unit) => unit): Unit[] {
  return byMoveType(units).flatMap((group) => {
    const columns = columnsOf(group.length);
    const places = group.map((unit) => ({ unit, at: placeOf(unit) })).sort((a, b) => a.at.y - b.at.y);
    const rows = Array.from({ length: columns }, (_, row) => places.slice(row * columns, (row + 1) * columns));
    return rows.flatMap((row) => row.sort((a, b) => a.at.x - b.at.x)).map(({ unit }) => unit);
  });
}

/**
 * Sends a group to a world point, each unit to a place of its own. What sails, drives and flies forms up apart, so
 * that each kind fills its rows on ground that it can use.
 */
export function issueMoveFormation(units: readonly Unit[], wx: number, wy: number, isPlayerCmd = false): void {
  const movers = units.filter((unit) => canTakeMove(unit, wx, wy));
  shareOut(movers, wx, wy, (unit, x, y, isAtOnce) => {
    forgetBoarding(unit);
    if (isAtOnce) issueMove(unit, x, y);
    else followInTurn(unit, x, y);
    if (isPlayerCmd) unit.playerOrder = true;
  });
}

/** The same, but the group fights what it meets on its way: under a player's order it would leave that alone. */
export function issueAttackMove(units: readonly Unit[], wx: number, wy: number): void {
  issueMoveFormation(units, wx, wy);
  for (const unit of units) unit.playerOrder = false;
}

/** Lets a group patrol, each unit between where it is and a place of its own around a world point. */
export function patrolTogether(units: readonly Unit[], wx: number, wy: number): void {
  shareOut(inRows(units), wx, wy, setPatrol);
}

/** Lets a unit patrol between where it is and a world point. Its first leg is searched for by its own update. */
export function setPatrol(u: Unit, wx: number, wy: number): void {
  if (awacsPatrolOrder(u, wx, wy)) return;
  if (airOrderRefused(u) || u.state === 'garrisoned' || airPeaceRefused(u, wx, wy)) return;
  if (u.state === 'docked') {
    carrierDeferOrder(u, { kind: 'patrol', x: wx, y: wy });
    return;
  }
  if (UDEF[u.type].fixedWing && u.returningToBase) {
    u.returnRetryTimer = RETURN_RETRY_S;
    u.returningToBase = false;
  }
  cancelQueuedPath(u);
  dropRoute(u);
  forgetPlaces(u);
  u.patrolA = u.moveType === 'air' ? airPointNear(u.x, u.y) : { x: u.x, y: u.y };
  u.patrolB = u.moveType === 'air' ? airPointNear(wx, wy) : { x: wx, y: wy };
  u.patrolDir = 1;
  u.state = 'patrol';
  u.targetId = null;
  forgetBoarding(u);
  u.carpetRun = null;
  u.airMission = null;
  u.stuckTimer = 0;
}

/**
 * Adds a leg behind what each of a group is doing. On one and the same spot they would hold each other up at every turn
 * of their way, so a move leads each to a place of its own.
 */
export function queueLeg(units: readonly Unit[], leg: WaypointLeg): void {
  if (leg.type === 'attack') {
    for (const unit of units) queueWaypoint(unit, leg);
    return;
  }
  shareOut(inRows(units, endOfOrders), leg.x, leg.y, (unit, x, y) =>
    queueWaypoint(unit, { ...leg, dx: x - leg.x, dy: y - leg.y }),
  );
}

/** Where the unit will be when it has done all that it was told. */
function endOfOrders(unit: Unit): Point {
  const last = unit.waypoints?.findLast((leg) => leg.type === 'move');
  if (last?.type === 'move') return { x: last.x + (last.dx ?? 0), y: last.y + (last.dy ?? 0) };
  if (unit.state !== 'moving' || unit.pathGoalX === null || unit.pathGoalY === null) return unit;
  return { x: (unit.pathGoalX + 0.5) * TILE, y: (unit.pathGoalY + 0.5) * TILE };
}

/** The most legs that wait behind what a unit is doing. */
const MAX_LEGS = 64;

/** Adds a leg behind what the unit is doing; one that has nothing to do sets off. */
export function queueWaypoint(u: Unit, wp: WaypointLeg): void {
  if (wp.type === 'attack' && UDEF[u.type].carrier) return;
  const legs = legsBehind(u);
  if (legs.length >= MAX_LEGS) return;
  leaveAirOperation(u);
  legs.push(wp);
  if (u.state === 'idle' || (u.state === 'docked' && !u.pendingOrder)) startQueuedLeg(u);
}

/** A unit that fights of its own accord takes one target after the other, and its legs lie aside until that ends. */
function legsBehind(u: Unit): WaypointLeg[] {
  if (u.state === 'attacking' && u.orderedTargetId === null) {
    u.savedWaypoints ??= [];
    return u.savedWaypoints;
  }
  u.waypoints ??= [];
  return u.waypoints;
}

// ---------------------------------------------------------------- who goes where

/** Gives every unit a place of its own around a world point, or the point itself where it may not fly beside it. */
function shareOut(
  units: readonly Unit[],
  wx: number,
  wy: number,
  send: (unit: Unit, x: number, y: number, isAtOnce: boolean) => void,
): void {
  for (const group of byMoveType(units)) {
    const offsets = getFormationOffsets(group);
    for (const [i, unit] of group.entries()) {
      const x = wx + offsets[i]!.dx;
      const y = wy + offsets[i]!.dy;
      const isAtOnce = i === 0 || group.length <= SMALL_GROUP;
      if (airPeaceBlocked(unit, x, y)) send(unit, wx, wy, isAtOnce);
      else send(unit, x, y, isAtOnce);
    }
  }
}

/** The kinds in the order in which each first came. */
function byMoveType(units: readonly Unit[]): Unit[][] {
  const groups = new Map<MoveType, Unit[]>();
  for (const unit of units) {
    const { moveType } = UDEF[unit.type];
    const group = groups.get(moveType);
    if (group) group.push(unit);
    else groups.set(moveType, [unit]);
  }
  return [...groups.values()];
}

function canTakeMove(unit: Unit, wx: number, wy: number): boolean {
  if (unit.state === 'garrisoned' || airPeaceRefused(unit, wx, wy)) return false;
  if (!airOrderRefused(unit)) return true;
  // An early-warning aircraft goes there once it has been refuelled.
  awacsOrder(unit, wx, wy);
  return false;
}

/** A plain move can't do this: the orders to enter a bunker and to pick units up move the unit themselves. */
function forgetBoarding(unit: Unit): void {
  unit.garrisonTarget = null;
  unit.loadTargets = null;
  unit.loadType = null;
}

/** The rest of a large group: searched for over the next frames, before everybody else. */
function followInTurn(unit: Unit, x: number, y: number): void {
  awacsOrder(unit, x, y);
  if (unit.state === 'docked') carrierDeferOrder(unit, { kind: 'move', x, y });
  else moveInTurn(unit, x, y, 0, false);
}

/** A queued leg is an order of its own, so the aircraft no longer flies for its base's Air Operation. */
function leaveAirOperation(u: Unit): void {
  if (u.airMission?.op !== undefined) u.airMission = null;
  if (u.pendingOrder?.kind === 'mission') u.pendingOrder.op = undefined;
}
