import type { Unit } from '../world/entity';
import { NOWHERE } from '../world/entity-fields';
import { bearing, distSq, turnBetween } from '../world/geometry';
import { combatQuery } from '../world/grids';
import { TILE } from '../world/match-setup';
import { peaceActive } from '../world/peace';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';
import { TRANSPORT_TYPES } from '../world/type-sets';
import type { UnitDef } from '../world/units';
import { boardFromHere, isBesideHost } from './boarding';
import { giveUpTarget, onPatrolStuckRepath, onStuckRepath, stuckRetry } from './chase';
import { canStandAt } from './collision';
import { isCrowdedOut } from './crowding';
import { queuePath } from './path/queue';
import { legEnd, startLegAfterMove, turnPatrol } from './patrol';
import { peaceStepOk } from './peace-limits';
import { dropRoute, routeEnded } from './route';

/** How little progress, and for how long, makes a unit count as stuck. */
interface Patience {
  /** The least share of a full step that counts as progress. */
  progress: number;
  /** Seconds without progress. */
  stuckAfter: number;
  /**
   * Seconds within one tile after which a unit counts as stuck even if it moves, since others may push it to and fro.
   * Slow turners get at least `stuckAfter` plus the time for half a turn.
   */
  jitterAfter: number;
}

const SLOW_TURNER: Readonly<Patience> = { progress: 0.05, stuckAfter: 3, jitterAfter: 9 };
const QUICK_TURNER: Readonly<Patience> = { progress: 0.2, stuckAfter: 1.5, jitterAfter: 4.5 };
/**
 * Units that turn more slowly than this, in rad/s, don't count as stuck while they turn, until they face their way
 * within this angle, in radians.
 */
const SLOW_TURN_RATE = 2;
const FACES_WITHIN = 0.5;

/**
 * A unit that gave up in the queue for a bridge would be left behind. So it gets this many tries, about half a minute,
 * while a moving comrade is within `COLUMN_GAP` px of it and its goal is at least `COLUMN_GOAL` px away.
 */
const COLUMN_TRIES = 12;
const COLUMN_GAP = 2 * TILE;
const COLUMN_GOAL = 8 * TILE;

/**
 * A unit that has been within one tile for this many seconds stops there if comrades fill the ground around its goal.
 */
const PUSHES_FOR = 1;

/** How far a stuck unit steps aside, in world pixels. */
const NUDGE = 8;

/**
 * Frees a unit that should be moving but isn't. `start` is its position before its step. The position after all
 * corrections counts: a unit that drives into a wall and is pushed back hasn't moved.
 */
export function watchProgress(unit: Unit, def: UnitDef, dt: number, start: Readonly<Point>): void {
  if (!isOnItsWay(unit)) {
    // Most units have nothing to reset; this saves the writes.
    if (unit.stuckAx === NOWHERE) return;
    unit.stuckTimer = 0;
    unit.stuckAx = NOWHERE;
    return;
  }
  const patience = def.turnRate < SLOW_TURN_RATE ? SLOW_TURNER : QUICK_TURNER;
  const turnAbout = Math.PI / def.turnRate;
  const inPlace = timeInPlace(unit, dt);
  // Passengers may never reach the end of their way, because the transport itself stands there.
  if (inPlace > PUSHES_FOR && (isCrowdedOut(unit, unit.path[unit.path.length - 1]) || isBesideHost(unit))) {
    dropRoute(unit);
    unit.stuckAx = NOWHERE;
    if (unit.state === 'patrol') {
      turnPatrol(unit);
    } else {
      unit.state = 'idle';
      boardFromHere(unit);
      if (unit.state === 'idle') startLegAfterMove(unit);
    }
    return;
  }
  const isJittering = inPlace > Math.max(patience.jitterAfter, turnAbout + patience.stuckAfter);

  const expected = patience.progress * (def.subDive ? unit.speed || def.speed : def.speed) * dt;
  const isMoving = distSq(unit, start) >= expected * expected;
  if ((isMoving || isComingAbout(unit, def)) && !isJittering) {
    unit.stuckTimer = 0;
    return;
  }
  unit.stuckTimer += dt;
  if (isJittering || unit.stuckTimer > patience.stuckAfter) getUnstuck(unit);
}

/**
 * Whether a slow turner is still turning: a large ship with its bow against the shore needs many seconds to turn away.
 */
function isComingAbout(unit: Unit, def: UnitDef): boolean {
  if (def.turnRate >= SLOW_TURN_RATE) return false;
  return Math.abs(turnBetween(unit.facingAngle, bearing(unit, unit.path[unit.pathIdx]))) > FACES_WITHIN;
}

function isOnItsWay(unit: Unit): boolean {
  if (routeEnded(unit) || unit.moveType === 'air') return false;
  return unit.state === 'moving' || unit.state === 'attackground' || unit.targetId !== null || isPatrolling(unit);
}

function isPatrolling(unit: Unit): boolean {
  return unit.state === 'patrol' && unit.order.patrolA !== null && unit.order.patrolB !== null;
}

/** Seconds that the unit has been within a tile of one spot. */
function timeInPlace(unit: Unit, dt: number): number {
  if ((unit.x - unit.stuckAx) ** 2 + (unit.y - unit.stuckAy) ** 2 > TILE * TILE) {
    unit.stuckAx = unit.x;
    unit.stuckAy = unit.y;
    unit.stuckJit = 0;
  } else {
    unit.stuckJit += dt;
  }
  return unit.stuckJit;
}

/** Moves the unit aside and requests another path. When its tries are used up, the unit gives up its goal. */
function getUnstuck(unit: Unit): void {
  const leg = unit.targetId === null && isPatrolling(unit) ? legEnd(unit) : null;
  const goal = leg ?? unit.path[unit.path.length - 1];
  stepAside(unit);
  dropRoute(unit);
  unit.stuckAx = NOWHERE;
  unit.stuckTimer = 0;
  unit.repathCooldown = 0;
  const mayRetry = stuckRetry(unit, goal.x, goal.y, isInColumn(unit, goal) ? COLUMN_TRIES : undefined);
  // A unit that attacks gets its next path from the code that brings it into range.
  if (unit.targetId !== null || unit.state === 'attackground') {
    if (!mayRetry) giveUpTarget(unit);
  } else if (leg) retryLeg(unit, leg, mayRetry);
  else retryMove(unit, mayRetry);
}

/** Transports that stand together block each other instead of moving up in a queue, so they have to give up soon. */
function isInColumn(unit: Unit, goal: Point): boolean {
  if (TRANSPORT_TYPES.has(unit.type) || unit.state !== 'moving' || distSq(goal, unit) < COLUMN_GOAL ** 2) return false;
  const near = combatQuery(unit.x, unit.y, COLUMN_GAP);
  for (let i = 0; i < near.length; i++) {
    const other = near[i];
    if (other.isBuilding || other === unit || other.side !== unit.side || other.state !== 'moving') continue;
    if (distSq(other, unit) <= COLUMN_GAP ** 2) return true;
  }
  return false;
}

function stepAside(unit: Unit): void {
  const angle = unit.facingAngle + (random() < 0.5 ? Math.PI / 2 : -Math.PI / 2);
  const x = unit.x + Math.cos(angle) * NUDGE;
  const y = unit.y + Math.sin(angle) * NUDGE;
  if (!canStandAt(unit, x, y) || (peaceActive() && !peaceStepOk(unit.side, unit.x, unit.y, x, y))) return;
  unit.x = x;
  unit.y = y;
}

// The new paths aren't smoothed: a smoothed path has led the unit into the obstacle.

function retryLeg(unit: Unit, leg: Point, mayRetry: boolean): void {
  if (!mayRetry) {
    turnPatrol(unit);
    return;
  }
  unit.order.patrolStuckLeg = leg;
  const tx = Math.floor(leg.x / TILE);
  const ty = Math.floor(leg.y / TILE);
  queuePath(unit, tx, ty, unit.moveType, 2, onPatrolStuckRepath, true);
}

function retryMove(unit: Unit, mayRetry: boolean): void {
  const {
    order: { pathGoalX: tx, pathGoalY: ty },
  } = unit;
  if (mayRetry && tx !== null && ty !== null) {
    queuePath(unit, tx, ty, unit.moveType, 2, onStuckRepath, true);
    return;
  }
  unit.state = 'idle';
  boardFromHere(unit);
}
