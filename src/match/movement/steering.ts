import { airJetFly, airLoiters, airPathTurn } from '../air/flight';
import { airPeaceTurnBack, airPeaceWait } from '../air/fuel';
import { b120MinAlign, b120SpeedMult, b120TurnMult, carpetSpeedMult } from '../air/swept-wings';
import { forgetBoarding } from '../orders/moves';
import type { Unit } from '../world/entity';
import { isAircraft } from '../world/entity';
import { turnBetween } from '../world/geometry';
import { T_WATER, TILE } from '../world/match-setup';
import { peaceActive } from '../world/peace';
import type { Point } from '../world/records/geometry';
import { getTile } from '../world/tiles';
import { treadOf, type UnitDef } from '../world/units';
import { boardFromHere, carryCargo, isComingFor } from './boarding';
import { pathContinue } from './path/queue';
import { BUILDING_MARGIN, lineOfSight, segClear, segClearOfBuildings } from './path/smoothing';
import { startLegAfterMove } from './patrol';
import { peaceStepOk } from './peace-limits';
import { routeEnded } from './route';

/**
 * Types that turn at least this fast, in rad/s, count as on foot: they turn on the spot and stop closer to their goal.
 */
const ON_FOOT = 10;

/**
 * A unit has reached a waypoint within the first distance, and the goal at the end of its way within the second, in px.
 * On foot, both are half as long.
 */
const WAYPOINT_REACH = 20;
const GOAL_REACH = 28;
/**
 * A unit may skip its waypoint only if it is at most this much farther from the next one than the waypoint is, in px.
 */
const BESIDE = 2 * TILE;
/** To skip a waypoint, a unit also needs a straight way to the next one that stays this far from shores, in px. */
const SHORE_MARGIN = 5;
/** Units slow down within this distance of their goal, in px; vehicles keep at least this share of their speed. */
const SLOW_WITHIN = 60;
const MIN_SLOW = 0.4;
/** The least share of its speed with which a vehicle creeps through a turn. */
const MIN_ALIGN = 0.25;
/** The share of its last step that a unit keeps when its move ends. */
const ROLL_OUT = 0.3;
/**
 * Without a way, vehicles and units on foot slow down at these rates, per second. They stop once a step is shorter than
 * `STANDSTILL`, in px.
 */
const COAST_RATE = 4;
const COAST_RATE_ON_FOOT = 6;
const STANDSTILL = 0.05;
/**
 * A jogger's speed as a multiple of a walker's. He slows down only within `JOG_SLOW` times `SLOW_WITHIN` of his goal.
 */
const JOG = 2.2;
const JOG_SLOW = 0.25;

/** How far a unit may be pushed from the spot that it holds before it walks back, in px. */
const HOLD_SLACK = 20;

/** Works out this frame's step: along the unit's way, or to a stop. */
export function steer(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  if (isAircraft(unit) && airJetFly(unit, def, dt)) return;
  if (routeEnded(unit)) {
    coast(unit, def, dt);
    return;
  }
  if (isKeptOff(unit)) unit.pathIdx++;
  const waypoint = unit.path[unit.pathIdx];
  const isGoal = unit.pathIdx === unit.path.length - 1;
  const dx = waypoint.x - unit.x;
  const dy = waypoint.y - unit.y;
  const reach = waypointReach(def, isGoal);
  // The way home of a jet ends on a runway, not at a point.
  const hasReached = dx * dx + dy * dy < reach * reach && !(def.fixedWing && unit.returningToBase);
  if (!hasReached) {
    driveTowards(unit, def, waypoint, isGoal, dt);
    return;
  }
  unit.pathIdx++;
  if (unit.state === 'moving' && routeEnded(unit)) arrive(unit, def);
}

/** The distance at which a type has reached a waypoint, or the goal at the end of its way, in px. */
export function waypointReach(def: Readonly<UnitDef>, isGoal: boolean): number {
  return isGoal ? goalReach(def) : WAYPOINT_REACH * shareOnFoot(def);
}

/** The distance from the end of its way at which a type comes to rest, in px. */
export function goalReach(def: Readonly<UnitDef>): number {
  return GOAL_REACH * shareOnFoot(def);
}

function shareOnFoot(def: Readonly<UnitDef>): number {
  return def.turnRate < ON_FOOT ? 1 : 0.5;
}

/**
 * Whether a unit skips its waypoint: it is about as near to the next one as the waypoint is, and the way there is free.
 * Otherwise, units that a crowd keeps off a waypoint or pushes past it would turn back and jam the bridges.
 */
export function isKeptOff(unit: Unit, at: Readonly<Point> = unit): boolean {
  const waypoint = unit.path[unit.pathIdx];
  const next = unit.path[unit.pathIdx + 1];
  if (!next || unit.moveType === 'air') return false;
  if (lengthOf(at.x - next.x, at.y - next.y) >= lengthOf(waypoint.x - next.x, waypoint.y - next.y) + BESIDE)
    return false;
  return segClear(at, next, SHORE_MARGIN, unit.moveType, unit.side) && segClearOfBuildings(at, next, BUILDING_MARGIN);
}

function lengthOf(dx: number, dy: number): number {
  return Math.sqrt(dx * dx + dy * dy);
}

// ---------------------------------------------------------------- the end of a move

function arrive(unit: Unit, def: Readonly<UnitDef>): void {
  if (unit.pathPartial && pathContinue(unit)) return;
  unit.state = 'idle';
  if (!def.fixedWing) {
    unit.vx *= ROLL_OUT;
    unit.vy *= ROLL_OUT;
  }
  boardFromHere(unit);
  if (unit.state === 'idle') startLegAfterMove(unit);
  if (def.fixedWing && unit.state === 'idle' && !unit.flight?.airMission && airLoiters(unit, def)) {
    // From here on, `airLoiterPass` moves the jet, beginning in this frame.
    unit.vx = 0;
    unit.vy = 0;
  }
}

// ---------------------------------------------------------------- steering

function driveTowards(unit: Unit, def: Readonly<UnitDef>, waypoint: Point, isGoal: boolean, dt: number): void {
  const dx = waypoint.x - unit.x;
  const dy = waypoint.y - unit.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  const bearing = Math.atan2(dy, dx);
  const error = turnBetween(unit.facingAngle, bearing);
  const maxTurn = def.turnRate * dt * (def.carpetBomb ? turnFactor(unit) : 1);
  if (Math.abs(error) <= maxTurn) unit.facingAngle = bearing;
  else unit.facingAngle += error > 0 ? maxTurn : -maxTurn;

  const slowing = isGoal && slowsDown(unit, def) ? Math.min(1, distance / SLOW_WITHIN) : 1;
  const speed = cruisingSpeed(unit, def, error, slowing);
  const share = turnsAsJet(unit, def)
    ? jetShare(unit, def, error, distance, speed, slowing, dt)
    : groundShare(unit, def, error, slowing);
  const step = speed * dt * share;
  unit.vx = Math.cos(unit.facingAngle) * step;
  unit.vy = Math.sin(unit.facingAngle) * step;
}

/** A jet brakes only to land and to drop its bombs. */
function slowsDown(unit: Unit, def: Readonly<UnitDef>): boolean {
  return !def.fixedWing || unit.returningToBase || Boolean(unit.flight?.carpetRun);
}

/** The unit's speed, px/s, before it is reduced in turns and near the goal. */
function cruisingSpeed(unit: Unit, def: Readonly<UnitDef>, error: number, slowing: number): number {
  const speed = ownSpeed(unit, def);
  // A jogger keeps his speed until just before his goal.
  if (unit.creature?.civAct === 'jog') return (speed * JOG) / Math.max(JOG_SLOW, slowing);
  if (def.carpetBomb) {
    const sweep = carpetSpeedMult(unit);
    return speed * (sweep > 0 && sweep <= 1 ? sweep : 1) * b120SpeedMult(error);
  }
  if (def.waterSpeed && unit.moveType === 'amphibious' && tileUnder(unit) === T_WATER) return def.waterSpeed;
  return speed;
}

/** A submarine's speed depends on whether it is under water. */
function ownSpeed(unit: Unit, def: Readonly<UnitDef>): number {
  return (def.subDive && unit.speed) || def.speed;
}

function tileUnder(unit: Unit) {
  return getTile(Math.floor(unit.x / TILE), Math.floor(unit.y / TILE));
}

/** A vehicle drives slowly until it faces its waypoint; a unit on foot turns on the spot. */
function groundShare(unit: Unit, def: Readonly<UnitDef>, error: number, slowing: number): number {
  if (def.turnRate >= ON_FOOT) return slowing;
  const floor = def.carpetBomb ? alignFloor(unit) : MIN_ALIGN;
  return Math.max(floor, Math.cos(error)) * Math.max(MIN_SLOW, slowing);
}

function turnsAsJet(unit: Unit, def: Readonly<UnitDef>): boolean {
  return def.fixedWing === true && !unit.flight?.carpetRun && !(def.carpetBomb && unit.returningToBase);
}

/**
 * A jet keeps its speed in a turn, and turns harder toward a point inside its turning circle. If that isn't enough, it
 * slows down.
 */
function jetShare(
  unit: Unit,
  def: Readonly<UnitDef>,
  error: number,
  distance: number,
  speed: number,
  slowing: number,
  dt: number,
): number {
  const turning = airPathTurn(unit, def, error, distance, speed, dt);
  return Math.max(MIN_ALIGN, turning * (unit.returningToBase ? Math.max(MIN_SLOW, slowing) : 1));
}

function turnFactor(unit: Unit): number {
  const factor = b120TurnMult(unit);
  return factor > 0 ? factor : 1;
}

function alignFloor(unit: Unit): number {
  const floor = b120MinAlign(unit);
  return floor >= MIN_ALIGN && floor <= 1 ? floor : MIN_ALIGN;
}

function coast(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  if (unit.vx === 0 && unit.vy === 0) return;
  const keep = Math.max(0, 1 - (def.turnRate < ON_FOOT ? COAST_RATE : COAST_RATE_ON_FOOT) * dt);
  unit.vx *= keep;
  unit.vy *= keep;
  if (unit.vx * unit.vx + unit.vy * unit.vy >= STANDSTILL * STANDSTILL) return;
  unit.vx = 0;
  unit.vy = 0;
}

// ---------------------------------------------------------------- the step itself

/** Moves the unit by its step, as far as the peace allows, and its cargo with it. */
export function takeStep(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  if (dt > 0 && (unit.vx !== 0 || unit.vy !== 0)) {
    const startX = unit.x;
    const startY = unit.y;
    unit.x += unit.vx;
    unit.y += unit.vy;
    if (peaceActive() && !isJetGoingHome(unit, def) && !peaceStepOk(unit.side, startX, startY, unit.x, unit.y)) {
      stopAtBorder(unit, startX, startY);
      if (def.fixedWing) airPeaceTurnBack(unit, startX, startY, dt);
      else if (unit.moveType === 'air') airPeaceWait(unit, startX, startY, dt);
    }
  }
  if (unit.moveType === 'amphibious') unit.currentTileT = tileUnder(unit);
  if (unit.cargo?.length) carryCargo(unit);
}

/** A jet may cross a border on its way home, since its runway can lie close to one. */
function isJetGoingHome(unit: Unit, def: Readonly<UnitDef>): boolean {
  return unit.returningToBase && def.fixedWing === true;
}

/** Undoes the step along one axis or both, so that a unit slides along a border instead of sticking to it. */
function stopAtBorder(unit: Unit, startX: number, startY: number): void {
  const slidesAlongX = peaceStepOk(unit.side, startX, startY, unit.x, startY);
  const slidesAlongY = !slidesAlongX && peaceStepOk(unit.side, startX, startY, startX, unit.y);
  if (!slidesAlongX) {
    unit.x = startX;
    unit.vx = 0;
  }
  if (!slidesAlongY) {
    unit.y = startY;
    unit.vy = 0;
  }
}

/**
 * A unit that was pushed from the spot it holds walks back there with its next step. If it holds the spot to wait for a
 * transport that no longer comes, it stops waiting.
 */
export function returnToPost(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  if (unit.state !== 'idle' || !unit.order.holdPos) return;
  if (unit.order.waitsFor !== null && !isComingFor(unit)) {
    // The unit goes on with its remaining legs, as far as it can without the transport.
    unit.order.holdPos = null;
    forgetBoarding(unit);
    return;
  }
  const dx = unit.order.holdPos.x - unit.x;
  const dy = unit.order.holdPos.y - unit.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  if (distance <= HOLD_SLACK) return;
  if (!lineOfSight(unit, unit.order.holdPos, treadOf(unit.moveType, def), unit.side)) {
    // Something was built in between, and the unit would push against the wall for ever.
    unit.order.holdPos = { x: unit.x, y: unit.y };
    return;
  }
  const share = Math.min(ownSpeed(unit, def) * dt, distance) / distance;
  unit.vx = dx * share;
  unit.vy = dy * share;
}
