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
  /** Seconds within one tile, for a unit shoved to and fro; at least `stuckAfter` plus the time to turn about. */
  jitterAfter: number;
}

const SLOW_TURNER: Readonly<Patience> = { progress: 0.05, stuckAfter: 3, jitterAfter: 9 };
const QUICK_TURNER: Readonly<Patience> = { progress: 0.2, stuckAfter: 1.5, jitterAfter: 4.5 };
/** Units that turn more slowly than this, rad/s, get time to turn until they face their way this closely, radians. */
const SLOW_TURN_RATE = 2;
const FACES_WITHIN = 0.5;

/**
 * A unit that gives up in the queue for a bridge is left behind. With this many tries it waits half a minute, as long
 * as moving comrades are this near and its goal is this far, in px.
 */
const COLUMN_TRIES = 12;
const COLUMN_GAP = 2 * TILE;
const COLUMN_GOAL = 8 * TILE;

/** Seconds within one tile after which a unit stops pushing, if comrades stand in its place. */
const PUSHES_FOR = 1;

/** How far a stuck unit steps aside, in world pixels. */
const NUDGE = 8;

/**
 * Notices a unit that should be moving and isn't. It measures what is left of the frame's step after every correction:
 * a unit that drives into a wall and is pushed back has gone nowhere. `start` is where the frame began.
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
  // The transport itself may stand on the point to which its passengers are on their way.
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

/** With its bow against the shore, a great ship stands still until it has turned away, which takes it many seconds. */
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

/** A step aside and another path, until the tries are used up; then the unit gives up its goal. */
function getUnstuck(unit: Unit): void {
  const leg = unit.targetId === null && isPatrolling(unit) ? legEnd(unit) : null;
  const goal = leg ?? unit.path[unit.path.length - 1];
  stepAside(unit);
  dropRoute(unit);
  unit.stuckAx = NOWHERE;
  unit.stuckTimer = 0;
  unit.repathCooldown = 0;
  const mayRetry = stuckRetry(unit, goal.x, goal.y, isInColumn(unit, goal) ? COLUMN_TRIES : undefined);
  // For a unit with a target or a place to fire at, the approach asks for the next path by itself.
  if (unit.targetId !== null || unit.state === 'attackground') {
    if (!mayRetry) giveUpTarget(unit);
  } else if (leg) retryLeg(unit, leg, mayRetry);
  else retryMove(unit, mayRetry);
}

/** Landing craft don't queue for bridges: those that stand together block each other, so they have to give up soon. */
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

// The new paths go from tile to tile: the smoothed line is what put the unit against the obstacle.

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
