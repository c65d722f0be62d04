import { airStraightOn } from '../air/flight';
import { minRangeBackOff } from '../combat/approach';
import { getAttackRange, isBehindBank } from '../combat/attack-rules';
import { GIVE_UP_S } from '../combat/targeting';
import { chooseFiringTile, shootsAcrossShore, standoffShare } from '../orders/attacks';
import { putOff, takeUpAgain } from '../orders/interruptions';
import { tlAutoSees } from '../vision/automatic-sight';
import { type Entity, getById, isAirTarget, type Unit } from '../world/entity';
import { bearing, distBetween } from '../world/geometry';
import { reachDSq } from '../world/grids';
import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import type { Path } from '../world/records/orders';
import { clock } from '../world/state';
import type { UnitDef } from '../world/units';
import { boardFromHere } from './boarding';
import { isPlanted } from './deploying';
import { cancelQueuedPath, queuePath } from './path/queue';
import { legEnd, startQueuedLeg, turnPatrol } from './patrol';
import { dropRoute, routeEnded, takeRoute } from './route';
import { goalReach } from './steering';

/**
 * While a target is at most this far out of reach, in px, a unit follows its old way to the end before it searches for
 * a new one. If the unit holds its position, it keeps the target.
 */
const BAND = 20;
/** A chasing unit that hardly moves for this many seconds searches for another way. */
const STUCK_AFTER = 0.8;
/** A chasing unit needs a new way once its goal has moved farther than this, in tiles. */
const GOAL_DRIFT = 3;
/** The least seconds between two path searches of a unit that still has a way. */
const REPATH_EVERY = 0.5;
/**
 * From this many seconds after its `repathCooldown`, a chasing unit may search for a better way, with this chance per
 * 60 Hz frame.
 */
const REFRESH_AFTER = 2.5;
const REFRESH_CHANCE = 0.008;
/**
 * If a unit has to fire across a shore, its way ends this far from the middle of the last tile, in px, toward the
 * target. That is still on the same tile.
 */
const LEAN = 14;
/** A unit gives up its target after this many path searches in a row that found no way. */
const MAX_FAILURES = 3;
/** How many times in a row a stuck unit may search for a way without getting a tile nearer to its goal. */
const STUCK_MAX_TRIES = 3;
/**
 * An aircraft keeps its hover point until the wanted one is farther from it than this, in px. This saves a new path in
 * every frame.
 */
const SAME_POINT = 1;

/** Moves a unit to where it can fire at its target. False when the unit's turn ends here. */
export function chaseTarget(unit: Unit, def: Readonly<UnitDef>, dt: number): boolean {
  const target = getById(unit.targetId);
  if (!target || target.dead) {
    loseTarget(unit, def);
    return false;
  }
  const dx = target.x - unit.x;
  const dy = target.y - unit.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  let reach = getAttackRange(unit);
  // A building's distance is measured to its wall, not to its middle.
  if (target.isBuilding) reach += distance - Math.sqrt(reachDSq(unit, target));
  // A battleship fires its missiles only at visible aircraft. So it comes nearer until its side sees the target.
  if (def.battleshipCannons && isAirTarget(target) && !tlAutoSees(unit.side, target)) reach = 0;
  // A torpedo would hit the land in between, so the ship has to sail around it.
  if (distance <= reach && isBehindBank(unit, target)) reach = 0;

  if (unit.order.holdPos && distance > reach + BAND) {
    unit.targetId = null;
    return false;
  }
  // Jets don't approach like other units: they fly attack runs.
  if (def.fixedWing) return true;
  if (distance <= reach) {
    if (!def.minRange || !minRangeBackOff(unit, def, target, reach)) dropRoute(unit);
  } else if (shouldClose(unit, distance - reach) && !isPlanted(unit)) {
    if (unit.moveType === 'air') flyTo(unit, def, target, distance);
    else driveTo(unit, target, dt);
  }
  return true;
}

/**
 * Whether the unit has to get closer: the target is more than `BAND` out of reach, or the unit has reached the end of
 * its way and still can't fire.
 */
function shouldClose(unit: Unit, missing: number): boolean {
  if (missing > BAND) return true;
  return routeEnded(unit) && !unit.pathPending && !unit.order.holdPos && clock.gameTime >= unit.repathCooldown;
}

// ---------------------------------------------------------------- the target is gone

function loseTarget(unit: Unit, def: Readonly<UnitDef>): void {
  unit.targetId = null;
  if (hasStandingOrder(unit)) {
    cancelQueuedPath(unit);
    dropRoute(unit);
  } else {
    if (unit.state === 'attacking') takeUpAgain(unit);
    else unit.state = 'idle';
    if (unit.state === 'idle') startQueuedLeg(unit);
  }
  if (def.fixedWing) airStraightOn(unit, def);
}

/** A patrol or an attack on the ground goes on without the target. */
function hasStandingOrder(unit: Unit): boolean {
  if (unit.state === 'patrol') return unit.order.patrolA !== null && unit.order.patrolB !== null;
  return unit.state === 'attackground' && unit.order.attackGroundX !== null && unit.order.attackGroundY !== null;
}

/** Drops a target that the unit can't get to. The unit then ignores it for a while. */
export function giveUpTarget(unit: Unit): void {
  putOff(unit);
  unit.giveUpId = unit.targetId;
  unit.giveUpUntil = clock.gameTime + GIVE_UP_S;
  unit.targetId = null;
  unit.stuckTimer = 0;
  dropRoute(unit);
  if (unit.state === 'attacking') takeUpAgain(unit);
  else if (unit.state !== 'patrol' && unit.state !== 'attackground') unit.state = 'idle';
}

// ---------------------------------------------------------------- closing in

/** Flies straight to the target; aircraft with rockets keep their distance. */
function flyTo(unit: Unit, def: Readonly<UnitDef>, target: Entity, distance: number): void {
  const share = standoffShare(unit, def, distance);
  const x = target.x + (unit.x - target.x) * share;
  const y = target.y + (unit.y - target.y) * share;
  const present = unit.path[0];
  if (
    unit.path.length !== 1 ||
    !present ||
    Math.abs(present.x - x) > SAME_POINT ||
    Math.abs(present.y - y) > SAME_POINT
  ) {
    unit.path = [{ x, y }];
  }
  unit.pathIdx = 0;
}

/** The tile to which `driveTo` sends the current unit. */
const goal = { tx: 0, ty: 0 };

/** Requests a path if the unit needs one. The request waits in the queue behind the players' orders. */
function driveTo(unit: Unit, target: Entity, dt: number): void {
  findGoal(unit, target);
  const now = clock.gameTime;
  let isStuck = false;
  if (!routeEnded(unit)) {
    if (!hasDrifted(unit.order.pathGoalX, unit.order.pathGoalY)) {
      isStuck = unit.stuckTimer > STUCK_AFTER;
      if (!isStuck && !rollForRefresh(unit, dt)) return;
    }
    if (now < unit.repathCooldown) return;
  }
  if (unit.pathPending && isNearGoal(unit.order.pathGoalX, unit.order.pathGoalY)) return;
  if (isStuck && !stuckRetry(unit, target.x, target.y)) {
    giveUpTarget(unit);
    return;
  }
  unit.order.pathGoalX = goal.tx;
  unit.order.pathGoalY = goal.ty;
  unit.stuckTimer = 0;
  unit.repathCooldown = now + REPATH_EVERY;
  askForChase(unit, isStuck);
}

/** Separate from `driveTo`, which would otherwise allocate memory for the closure at every call. */
function askForChase(unit: Unit, isStuck: boolean): void {
  const { state, targetId } = unit;
  // A stuck unit gets an unsmoothed way: the smoothed one got it stuck.
  queuePath(
    unit,
    goal.tx,
    goal.ty,
    unit.moveType,
    2,
    (chaser, path) => {
      if (chaser.state === state && chaser.targetId === targetId) takeChasePath(chaser, path);
    },
    isStuck,
  );
}

/**
 * Takes the way that a search has found. If there is none, the unit keeps its old way; after `MAX_FAILURES` failed
 * searches in a row, it gives up the target. A way that ends where the unit already stands counts as no way: otherwise,
 * the unit would wait on the shore as long as its target stays at sea.
 */
function takeChasePath(unit: Unit, path: Path): void {
  if (path.length > 0) leanTowardsTarget(unit, path);
  if (path.length > 0 && !isAtEndOf(unit, path)) {
    unit.pathFailCount = 0;
    takeRoute(unit, path);
  } else if (++unit.pathFailCount >= MAX_FAILURES) {
    unit.pathFailCount = 0;
    giveUpTarget(unit);
  }
}

/**
 * Moves the end of the way toward the target. Vehicles stop a little before the end, where the target could still be
 * out of reach.
 */
function leanTowardsTarget(unit: Unit, path: Path): void {
  const tile = unit.fireTileFor === unit.targetId ? unit.fireTile : null;
  const target = getById(unit.targetId);
  const end = path[path.length - 1];
  if (!tile || !target || Math.floor(end.x / TILE) !== tile.tx || Math.floor(end.y / TILE) !== tile.ty) return;
  const angle = bearing(end, target);
  path[path.length - 1] = { x: end.x + Math.cos(angle) * LEAN, y: end.y + Math.sin(angle) * LEAN };
}

function isAtEndOf(unit: Unit, path: Path): boolean {
  const end = path[path.length - 1];
  return distBetween(end, unit) < goalReach(unit.def);
}

function hasDrifted(fromX: number | null, fromY: number | null): boolean {
  if (fromX === null || fromY === null) return false;
  return (goal.tx - fromX) ** 2 + (goal.ty - fromY) ** 2 > GOAL_DRIFT * GOAL_DRIFT;
}

function isNearGoal(tx: number | null, ty: number | null): boolean {
  if (tx === null || ty === null) return false;
  return Math.abs(goal.tx - tx) <= GOAL_DRIFT && Math.abs(goal.ty - ty) <= GOAL_DRIFT;
}

/** Whether to search for a better way now. The chance per second is the same at every frame rate and game speed. */
function rollForRefresh(unit: Unit, dt: number): boolean {
  if (clock.gameTime <= unit.repathCooldown + REFRESH_AFTER) return false;
  return random() < 1 - (1 - REFRESH_CHANCE) ** (dt * 60);
}

/** Sets `goal` to the target's tile, or to a tile from which the unit can hit a target across the shore. */
function findGoal(unit: Unit, target: Entity): void {
  goal.tx = Math.floor(target.x / TILE);
  goal.ty = Math.floor(target.y / TILE);
  if (!shootsAcrossShore(unit, target) || isBehindBank(unit, target)) return;
  if (needsFiringTile(unit, target)) chooseFiringTile(unit, target);
  if (!unit.fireTile) return;
  goal.tx = unit.fireTile.tx;
  goal.ty = unit.fireTile.ty;
}

function needsFiringTile(unit: Unit, target: Entity): boolean {
  if (unit.fireTileFor !== target.id) return true;
  return !target.isBuilding && hasDrifted(unit.fireTileTX, unit.fireTileTY);
}

// ---------------------------------------------------------------- stuck units

/**
 * Counts a stuck unit's new path search toward (gx, gy), in world px; false when it has no tries left. If the unit has
 * come a tile nearer since the last search, the count starts again, since something else must be in the way.
 */
export function stuckRetry(e: Unit, gx: number, gy: number, most = STUCK_MAX_TRIES): boolean {
  const distance = Math.hypot(gx - e.x, gy - e.y);
  if (e.stuckGoalD === null || distance < e.stuckGoalD - TILE) e.stuckTries = 0;
  e.stuckGoalD = distance;
  if (e.stuckTries >= most) {
    e.stuckTries = 0;
    return false;
  }
  e.stuckTries++;
  return true;
}

/** Takes the new path of a unit that was stuck on a plain move; without one it stops where it is. */
export function onStuckRepath(unit: Unit, path: Path): void {
  if (unit.state !== 'moving' || unit.targetId !== null) return;
  takeRoute(unit, path);
  if (path.length > 0) return;
  unit.state = 'idle';
  // Other units may block the end of its way, although it is already beside the bunker or transport.
  boardFromHere(unit);
}

/** Takes the new path of a unit that was stuck on its patrol. Without a path, the unit turns back to the other end. */
export function onPatrolStuckRepath(unit: Unit, path: Path): void {
  const leg = unit.order.patrolStuckLeg;
  unit.order.patrolStuckLeg = null;
  if (unit.state !== 'patrol' || unit.targetId !== null || !unit.order.patrolA || !unit.order.patrolB) return;
  if (leg !== legEnd(unit)) return;
  if (path.length === 0) turnPatrol(unit);
  takeRoute(unit, path);
}
