import { getAttackRange } from '../combat/attack-rules';
import type { Unit } from '../world/entity';
import { type Aircraft, type Entity, getById } from '../world/entity';
import { turnBetween } from '../world/geometry';
import { TILE } from '../world/match-setup';
import type { UnitDef } from '../world/units';
import { rapierBreakDist, rapierStandsOff } from './air-to-air';
import { AIR_RUN_TURN_MULT, airJetStep, fastTurnRadius } from './jet-step';

/*
 * A jet attacks in passes: it flies at its target and on past it, turns hard once there is room, and comes in again. A
 * jet with long-range missiles breaks away before it reaches the target.
 */

/** A jet turns back this far past its target, px, or this many turning radii past it if that is farther. */
const AIR_RUN_EXTEND = 48;
const AIR_RUN_TURN_ROOM = 2.2;
/** The turn back is over once the nose points this close to the target, radians. */
const AIR_RUN_ALIGN = 0.3;
/** Within this share of its missiles' range, a jet stops turning toward its target and flies on past it. */
const AIR_RUN_BREAK_K = 0.3;
/** A bomber counts as over its target within this distance, px, and may still drop its bombs this far past it. */
const AIR_RUN_BOMB_PAST = 8;
/** How far beside a bomber's track its target may lie, px. */
const AIR_RUN_BOMB_LAT = 24;
/** Missiles can be fired only at targets within 40 degrees of the nose. */
const AIR_RUN_CONE_TAN = Math.tan(0.7);
/**
 * If a jet still doesn't face its target after turning this far, radians, the target lies inside its turning circle.
 */
const AIR_RUN_FULL = 2 * Math.PI;
/** A jet attacks anew if it flies this many times the usual distance without passing its target, which is faster. */
const NEVER_PAST = 3;
/** A jet that breaks away heads this far off the direction to its target, radians. */
const BREAK_AWAY = 0.75 * Math.PI;

/** The phases of a pass. */
const IN = 0;
const PAST = 1;
const BACK = 2;
const AWAY = 3;

/** How hard a jet turns in each phase, as a multiple of its cruise rate. */
const TURNS = [1, 0, AIR_RUN_TURN_MULT, AIR_RUN_TURN_MULT];

/** Flies one frame of an attack on (tx, ty), the place of the entity `tid`; -1 stands for a place on the ground. */
export function airRunSteer(e: Aircraft, ud: UnitDef, tx: number, ty: number, tid: number, dt: number): void {
  if (e.flight.airRunTid !== tid) {
    e.flight.airRunTid = tid;
    enter(e, IN);
  }
  const dx = tx - e.x;
  const dy = ty - e.y;
  const distance = Math.sqrt(dx * dx + dy * dy);
  const bearing = Math.atan2(dy, dx);
  const turn = turnBetween(e.facingAngle, bearing);
  const target = ud.a2a && tid >= 0 ? getById(tid) : null;
  const standsOff = ud.a2a !== undefined && rapierStandsOff(e, target);

  if (e.flight.airRunPh === IN) flyIn(e, ud, distance, turn, target, standsOff);
  if (e.flight.airRunPh === PAST) flyPast(e, ud, distance, turn, standsOff ? rapierBreakDist(e, ud, target) : 0, dt);
  else if (e.flight.airRunPh === BACK) turnBack(e, ud, turn, dt);
  else if (e.flight.airRunPh === AWAY && isBehind(turn)) enter(e, PAST);

  const heading = e.flight.airRunPh === AWAY ? bearing + e.flight.airRunAway * BREAK_AWAY : bearing;
  airJetStep(e, ud, heading, TURNS[e.flight.airRunPh], dt);
  airRunPath(e, tx, ty);
}

function enter(e: Aircraft, phase: number): void {
  e.flight.airRunPh = phase;
  e.flight.airRunD = 0;
}

function isBehind(turn: number): boolean {
  return Math.abs(turn) > Math.PI / 2;
}

function flyIn(
  e: Aircraft,
  ud: UnitDef,
  distance: number,
  turn: number,
  target: Entity | null,
  standsOff: boolean,
): void {
  const reach = getAttackRange(e) || TILE;
  if (distance >= breakDistance(e, ud, reach, target)) {
    if (!isBehind(turn)) return;
    if (distance > reach) {
      enter(e, BACK);
      return;
    }
  }
  if (standsOff) e.flight.airRunAway = turn < 0 ? 1 : -1;
  enter(e, standsOff ? AWAY : PAST);
}

function breakDistance(e: Aircraft, ud: UnitDef, reach: number, target: Entity | null): number {
  if (ud.a2a) return rapierBreakDist(e, ud, target);
  return ud.bombDrop ? AIR_RUN_BOMB_PAST : reach * AIR_RUN_BREAK_K;
}

function flyPast(e: Aircraft, ud: UnitDef, distance: number, turn: number, standoff: number, dt: number): void {
  const far = Math.max(AIR_RUN_EXTEND, fastTurnRadius(ud) * AIR_RUN_TURN_ROOM) + standoff;
  e.flight.airRunD += ud.speed * dt;
  if (isBehind(turn) && distance >= far) enter(e, BACK);
  else if (e.flight.airRunD > far * NEVER_PAST) enter(e, IN);
}

function turnBack(e: Aircraft, ud: UnitDef, turn: number, dt: number): void {
  if (Math.abs(turn) < AIR_RUN_ALIGN) {
    enter(e, IN);
    return;
  }
  e.flight.airRunD += ud.turnRate * AIR_RUN_TURN_MULT * dt;
  if (e.flight.airRunD > AIR_RUN_FULL) enter(e, PAST);
}

/** Makes (x, y) the only point of the jet's path, since other code reads the jet's goal from its path. */
export function airRunPath(e: Aircraft, x: number, y: number): void {
  const point = e.path.length === 1 ? e.path[0] : undefined;
  if (point) {
    point.x = x;
    point.y = y;
  } else {
    e.path = [{ x, y }];
  }
  e.pathIdx = 0;
}

// ---------------------------------------------------------------- fire

/**
 * Whether the aircraft can fire at (tx, ty), world px, now. A jet's target must be ahead of it or, for bombs, below it.
 */
export function airRunFireOk(e: Unit, ud: UnitDef, tx: number, ty: number): boolean {
  if (!ud.fixedWing || e.state === 'docked') return true;
  const east = Math.cos(e.facingAngle);
  const south = Math.sin(e.facingAngle);
  const along = (tx - e.x) * east + (ty - e.y) * south;
  const aside = Math.abs((ty - e.y) * east - (tx - e.x) * south);
  if (!ud.bombDrop) return along > 0 && aside <= along * AIR_RUN_CONE_TAN;
  // The great bomb drifts forward on its parachute, so it has to be dropped before the target.
  return along >= (ud.moab ? 0 : -AIR_RUN_BOMB_PAST) && aside <= AIR_RUN_BOMB_LAT;
}
