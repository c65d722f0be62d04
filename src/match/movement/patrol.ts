import { hasWeaponFor, issueAttack } from '../orders/attacks';
import { hasLatecomers, isTransport, isWaiting } from '../orders/boarding';
import { moveOn } from '../orders/moves';
import { getById, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import type { Point } from '../world/records/geometry';
import type { Path, WaypointLeg } from '../world/records/orders';
import { clock } from '../world/state';
import { queuePath } from './path/queue';
import { dropRoute, routeEnded, takeRoute } from './route';

/** A unit turns round this near to an end of its patrol, in px. */
const TURN_WITHIN = 25;
/**
 * A path that stops at most this far from an end of the patrol, in px, counts as leading to it: a building may cover
 * the end itself.
 */
const BESIDE = 2 * TILE;
/** The least seconds between two path searches of a patrolling unit. */
const ASK_EVERY = 0.5;
/** Seconds between a transport's checks for passengers that are still on their way. */
const LOOK_EVERY = 0.5;

/** Turns a patrolling unit round at each end of its patrol, and finds its way to the other end. */
export function patrol(unit: Unit): void {
  if (unit.state !== 'patrol' || !unit.order.patrolA || !unit.order.patrolB) return;
  if (isAtEnd(unit, legEnd(unit))) {
    turnPatrol(unit);
  } else if (hasDrivenLeg(unit)) {
    turnPatrol(unit);
    dropRoute(unit);
  }
  findLeg(unit);
}

/** Finds the way to the end that a patrolling unit heads for, if it has none yet. */
export function findLeg(unit: Unit): void {
  if (!routeEnded(unit) || unit.pathPending || clock.gameTime < unit.repathCooldown) return;
  const end = legEnd(unit)!;
  if (unit.moveType === 'air') {
    takeRoute(unit, [{ x: end.x, y: end.y }]);
    return;
  }
  unit.stuckTimer = 0;
  unit.repathCooldown = clock.gameTime + ASK_EVERY;
  queuePath(unit, Math.floor(end.x / TILE), Math.floor(end.y / TILE), unit.moveType, 2, (walker, path) =>
    takeLegPath(walker, path, end),
  );
}

/** The end that a patrolling unit heads for. */
export function legEnd(unit: Unit): Point | null {
  return unit.order.patrolDir === 1 ? unit.order.patrolB : unit.order.patrolA;
}

export function turnPatrol(unit: Unit): void {
  unit.order.patrolDir = unit.order.patrolDir === 1 ? -1 : 1;
  unit.stuckTries = 0;
}

function isAtEnd(unit: Unit, end: Point | null): boolean {
  return end !== null && distSq(unit, end) < TURN_WITHIN * TURN_WITHIN;
}

/**
 * Whether the unit has driven its whole way to the end of the patrol that it heads for. Vehicles stop a little before
 * the last point of their way, and a building or a shore can keep that point away from the end. Without this check,
 * they would wait there for ever.
 */
function hasDrivenLeg(unit: Unit): boolean {
  const last = unit.path[unit.path.length - 1];
  if (!last || !routeEnded(unit) || unit.pathPartial || unit.targetId !== null) return false;
  const end = legEnd(unit)!;
  const other = end === unit.order.patrolB ? unit.order.patrolA! : unit.order.patrolB!;
  // Right after a turn, `unit.path` still leads to the other end.
  const fromOther = distSq(last, other);
  return fromOther > BESIDE * BESIDE || distSq(last, end) < fromOther;
}

/** Takes the way to an end of the patrol, unless the unit has found a target since it asked for the way. */
function takeLegPath(unit: Unit, path: Path, end: Point): void {
  if (unit.state !== 'patrol' || unit.targetId !== null) return;
  if (path.length > 0) unit.order.patrolNoPath = null;
  else if (unit.order.patrolA && unit.order.patrolB && end === legEnd(unit)) {
    missLeg(unit, end);
    return;
  }
  takeRoute(unit, path);
}

/**
 * Called when no way leads to `end`. The unit tries the other end; if no way leads there either, or if the unit is
 * already there, the patrol ends.
 */
function missLeg(unit: Unit, end: Point): void {
  dropRoute(unit);
  const other = end === unit.order.patrolB ? unit.order.patrolA : unit.order.patrolB;
  if (other === unit.order.patrolNoPath || isAtEnd(unit, other)) {
    unit.order.patrolNoPath = null;
    unit.state = 'idle';
  } else {
    unit.order.patrolNoPath = end;
    turnPatrol(unit);
  }
}

// ---------------------------------------------------------------- queued legs

/**
 * Starts the next leg of a unit whose move has just ended. If that leg attacks a dead target, the leg after it starts
 * instead.
 */
export function startLegAfterMove(unit: Unit): void {
  const waypoints = unit.order.waypoints;
  if (!waypoints?.length || postponeLeg(unit)) return;
  let leg = waypoints.shift();
  if (leg && isPointless(leg)) leg = waypoints.shift();
  issueLeg(unit, leg);
}

/** Starts a leg that no other rule has started: after a failed search, or where a stuck unit stopped. */
export function startIdleLeg(unit: Unit): void {
  if (unit.state !== 'idle' || !unit.order.waypoints?.length || !routeEnded(unit) || postponeLeg(unit)) return;
  const leg = unit.order.waypoints.shift()!;
  issueLeg(unit, isPointless(leg) ? undefined : leg);
}

/** Starts the next leg, even if it attacks a dead target. */
export function startQueuedLeg(unit: Unit): void {
  if (unit.order.waypoints?.length && !postponeLeg(unit)) issueLeg(unit, unit.order.waypoints.shift());
}

/**
 * Whether a unit's next leg has to wait: a passenger's until its transport sets it down, a bomber's until its bombs
 * have fallen, a rocket launcher's until its salvo is over, and a transport's until no more units are on their way into
 * it.
 */
function postponeLeg(unit: Unit): boolean {
  if (isWaiting(unit) || unit.flight?.carpetRun || unit.salvoLeft > 0) return true;
  if (!isTransport(unit)) return false;
  if (clock.gameTime < unit.repathCooldown) return true;
  if (!hasLatecomers(unit)) return false;
  unit.repathCooldown = clock.gameTime + LOOK_EVERY;
  return true;
}

function isPointless(leg: WaypointLeg): boolean {
  return leg.type === 'attack' && (getById(leg.targetId)?.dead ?? true);
}

/**
 * Issues a leg as a normal order, but keeps the legs after it. One click can send off hundreds of units, so each path
 * search waits for its turn.
 */
function issueLeg(unit: Unit, leg: WaypointLeg | undefined): void {
  if (leg && lacksWeapon(unit, leg)) {
    issueLeg(unit, unit.order.waypoints?.shift());
    return;
  }
  if (leg) {
    if (leg.type === 'attack') issueAttack(unit, leg.targetId, true, 'legs');
    else moveOn(unit, leg.x, leg.y);
    if (leg.type === 'attack') unit.order.playerOrder = true;
  }
  if (unit.order.waypoints?.length === 0) unit.order.waypoints = null;
}

/** Whether a submarine can't attack the leg's target, because it has dived or surfaced since the leg was queued. */
function lacksWeapon(unit: Unit, leg: WaypointLeg): boolean {
  const target = unit.submarine && leg.type === 'attack' ? getById(leg.targetId) : null;
  return target !== null && !hasWeaponFor(unit, target);
}
