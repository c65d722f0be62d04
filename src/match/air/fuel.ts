import { reportLoss } from '../combat/damage';
import { countDeath } from '../combat/death-accounting';
import { spawnDeathEffects } from '../destruction/funnel';
import { peaceStepOk } from '../movement/peace-limits';
import { dropRoute } from '../movement/route';
import { forgetParticulars } from '../orders/moves';
import { type Aircraft, type Entity, getById, type Unit } from '../world/entity';
import { bearing, distBetween, turnBetween } from '../world/geometry';
import { hooks } from '../world/hooks';
import { peaceBlockedAt } from '../world/peace';
import { perMatch } from '../world/per-match';
import { DEATH_KIND } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import { clock, field, frame, ground, match } from '../world/state';
import { airPointNear } from '../world/tiles';
import { REFUSED } from '../world/tones';
import type { UnitDef } from '../world/units';
import { airBaseDef, carrierFreeSlot, isFixedWing } from './bases';
import { AIR_LOITER_R } from './flight';
import { airEdgeRoom } from './jet-step';
import { carrierRehome } from './re-homing';
import { airOnMap, carrierRecall } from './recovery';

/** How long an aircraft without a place to land flies on with an empty tank, in seconds. */
export const AIR_FUEL_RESERVE = 30;
/**
 * Seconds between an aircraft's searches for another base. They are shifted by its id times `LOOK_OFFSET`, so that not
 * all aircraft search at once.
 */
const AIR_REHOME_EVERY = 1.5;
const LOOK_OFFSET = 0.37;
/** Fuel for the way home: the seconds of the straight flight times this factor, plus these seconds for the approach. */
const AIR_BINGO_FACTOR = 1.3;
const AIR_BINGO_MARGIN = 8;

// ---------------------------------------------------------------- fuel

/** Seconds of fuel that the way home to base `b` takes, with a reserve. */
export function airFuelNeed(a: Unit, b: Entity): number {
  const speed = a.def.speed || 1;
  return (distBetween(a, b) / speed) * AIR_BINGO_FACTOR + AIR_BINGO_MARGIN;
}

/** The aircraft is flying home on its last fuel and takes no orders. */
export function airOrderRefused(u: Unit): boolean {
  return u.flight !== null && u.flight.airBingo && u.returningToBase && u.state !== 'docked';
}

/** Burns fuel and looks after aircraft without a base. */
export function airFuelTick(e: Aircraft, dt: number): void {
  if (e.dead || e.state === 'docked' || !e.def.fuel) return;
  if (!match.sandboxMode) e.flight.fuel = (e.flight.fuel ?? 0) - dt;
  e.flight.returnRetryTimer = Math.max(0, e.flight.returnRetryTimer - dt);
  if (e.homeBaseId !== null) {
    if (e.flight.carrierReturn) waitForPlace(e, dt);
  } else if (e.flight.airNoBaseT !== undefined) {
    flyWithoutBase(e, e.flight.airNoBaseT, dt);
  } else if (looksNow(clock.gameTime + e.id * LOOK_OFFSET, dt)) {
    // In a sandbox, a jet may have been placed before its Airfield, so it keeps looking for one.
    carrierRehome(e, true);
  }
}

/** An aircraft that waits because its base is overfull looks for another base until its fuel is gone. */
function waitForPlace(e: Aircraft, dt: number): void {
  const base = getById(e.homeBaseId);
  if (!base || base.dead || countWing(base) <= (airBaseDef(base)?.capacity ?? 0)) return;
  if (isSpent(e)) {
    if (carrierFreeSlot(base, frame.frameAirUnits) < 0) airDitch(e);
    return;
  }
  if (looksNow(clock.gameTime + e.id * LOOK_OFFSET, dt)) carrierRehome(e, true);
}

function countWing(base: Entity): number {
  const aircraft = frame.frameAirUnits;
  let count = 0;
  for (let i = 0; i < aircraft.length; i++) if (aircraft[i].homeBaseId === base.id && !aircraft[i].dead) count++;
  return count;
}

function isSpent(e: Aircraft): boolean {
  return (e.flight.fuel ?? 0) <= -AIR_FUEL_RESERVE;
}

function looksNow(t: number, dt: number): boolean {
  return Math.floor(t / AIR_REHOME_EVERY) !== Math.floor((t - dt) / AIR_REHOME_EVERY);
}

/** An aircraft without a base circles over its Command Center until a base takes it or its fuel is gone. */
function flyWithoutBase(e: Aircraft, since: number, dt: number): void {
  const t = since + dt;
  e.flight.airNoBaseT = t;
  if (isSpent(e)) {
    airDitch(e);
    return;
  }
  if (looksNow(t, dt)) {
    const base = carrierRehome(e);
    if (base) {
      carrierRecall(e, base);
      return;
    }
    e.flight.airNoBaseT = t;
  }
  if (e.returningToBase) {
    e.returningToBase = false;
    e.flight.carrierReturn = false;
    e.flight.airBingo = false;
  }
  circleAtHome(e);
  if (e.state !== 'idle' && e.state !== 'moving') return;
  e.state = 'idle';
  dropRoute(e);
}

function circleAtHome(e: Aircraft): void {
  const centre = commandCenterOf(e) ?? (e.flight.airLoiter ? null : e);
  if (!centre) return;
  e.flight.airLoiter ??= { x: 0, y: 0 };
  e.flight.airLoiter.x = centre.x;
  e.flight.airLoiter.y = centre.y;
}

function commandCenterOf(e: Aircraft): Entity | null {
  const buildings = e.side === 'neutral' ? undefined : frame.frameSideBuildings[e.side];
  const list: readonly Entity[] = buildings ?? field.entities;
  for (let i = 0; i < list.length; i++) {
    const b = list[i];
    if (b.type === 'COMMAND_CENTER' && !b.dead && b.side === e.side) return b;
  }
  return null;
}

/** The aircraft goes down where it is. */
function airDitch(e: Aircraft): void {
  if (e.dead) return;
  e.dead = true;
  e.hp = 0;
  // Without a `deathKind`, a guest's player wouldn't be told of the loss.
  e.deathKind = DEATH_KIND.SPECIAL;
  countDeath(e);
  spawnDeathEffects(e);
  if (e.side === match.localSide) reportLoss(e);
}

// ---------------------------------------------------------------- peace time

/**
 * When the player was last told of a refusal, and of a border on the way: one order to many aircraft brings only one
 * notice.
 */
const told = perMatch(() => ({
  airPeaceToldT: Number.NEGATIVE_INFINITY,
  airBorderToldT: Number.NEGATIVE_INFINITY,
}));

/** Whether peace time closes the point to the aircraft. */
export function airPeaceBlocked(u: Entity, x: number, y: number): boolean {
  if (!ground.peaceCells || !isFixedWing(u)) return false;
  const point = airPointNear(x, y);
  return peaceBlockedAt(u.side, point.x, point.y);
}

/** Like `airPeaceBlocked`, and tells the local player. */
export function airPeaceRefused(u: Entity, x: number, y: number): boolean {
  if (!airPeaceBlocked(u, x, y)) return false;
  if (u.side === match.localSide && told.airPeaceToldT !== clock.gameTime) {
    told.airPeaceToldT = clock.gameTime;
    hooks.showNotification?.('Peace time: target is outside your territory', REFUSED, 2500);
  }
  return true;
}

/** Seconds for which a border must hold a rotorcraft before the player is told. Often, it only slides past a corner. */
const HELD_S = 1;
/** A group reaches the border within a few seconds, and brings only one notice. */
const TOLD_AGAIN_S = 10;

/** Keeps count of how long a rotorcraft waits at a closed border, and tells the local player once for each order. */
export function airPeaceWait(e: Unit, x0: number, y0: number, dt: number): void {
  if (e.state === 'idle' || !isHeldBack(e, x0, y0, dt)) return;
  e.stuckTimer += dt;
  if (e.stuckTimer >= HELD_S && e.stuckTimer - dt < HELD_S) tellOfBorder(e);
}

function tellOfBorder(e: Unit): void {
  if (e.side !== match.localSide || clock.gameTime - told.airBorderToldT < TOLD_AGAIN_S) return;
  told.airBorderToldT = clock.gameTime;
  hooks.showNotification?.(`Peace time: ${e.def.name} cannot cross the border`, REFUSED, 2500);
}

/** A jet that is held at a closed border tries this many headings on each side. */
const SIDESTEPS = 8;
/** An aircraft that covers less than this share of its step counts as held at a border. */
const SLIDES = 0.25;
/** When a held jet faces its goal this closely, in radians, the border lies between them. */
const FACES_WITHIN = 0.3;

/** Turns an aircraft back at a closed border; true when it did. The aircraft's step began at (x0, y0). */
export function airPeaceTurnBack(e: Unit, x0: number, y0: number, dt: number): boolean {
  const { def } = e;
  if (!def.fixedWing || e.state === 'docked') return false;
  const isHeld = isHeldBack(e, x0, y0, dt);
  const isTurned = turnFromGoal(e, def, isHeld);
  return (isHeld && stepAside(e, x0, y0, def.speed * dt)) || isTurned;
}

function isHeldBack(e: Unit, x0: number, y0: number, dt: number): boolean {
  return (e.x - x0) ** 2 + (e.y - y0) ** 2 < (SLIDES * e.def.speed * dt) ** 2;
}

/** Gives the jet another goal when the border keeps it from its own. */
function turnFromGoal(e: Unit, def: UnitDef, isHeld: boolean): boolean {
  const goal = e.path[e.pathIdx];
  if (!goal || e.returningToBase || !isOutOfReach(e, goal, isHeld)) return false;
  const { patrolA, patrolB, patrolDir } = e.order;
  if (e.state === 'patrol' && patrolA && patrolB && !isOutOfReach(e, patrolDir === 1 ? patrolA : patrolB, isHeld)) {
    e.order.patrolDir = patrolDir === 1 ? -1 : 1;
    dropRoute(e);
    return true;
  }
  if (e.state !== 'moving') {
    // Its patrol or attack ends here: its fuel wouldn't last until the peace ends.
    e.state = 'moving';
    e.targetId = null;
    e.order.orderedTargetId = null;
    forgetParticulars(e);
  }
  // An early-warning aircraft still gets to its station, since it circles there as soon as it is idle. An Air
  // Operation sends its jets to the border again and again, but `playerOrder` is set only on the first flight.
  if (!def.awacs && (e.order.playerOrder || e.flight?.airMission?.op === undefined)) tellOfBorder(e);
  e.path = [pointBehind(e, def)];
  e.pathIdx = 0;
  return true;
}

/**
 * Whether the border keeps the jet from its goal. Being held isn't enough while the jet may still be turning toward the
 * goal.
 */
function isOutOfReach(e: Unit, goal: Readonly<Point>, isHeld: boolean): boolean {
  if (peaceBlockedAt(e.side, goal.x, goal.y)) return true;
  if (!isHeld) return false;
  const isOnItsWay = e.state === 'moving' || e.state === 'patrol';
  return !isOnItsWay || Math.abs(turnBetween(e.facingAngle, bearing(e, goal))) < FACES_WITHIN;
}

/** A point behind the jet, far enough away for it to turn and circle there. */
function pointBehind(e: Unit, def: UnitDef): Point {
  const circle = Math.max(def.orbitR || AIR_LOITER_R, def.speed / (def.turnRate || 2));
  const back = 2 * (circle + airEdgeRoom(def));
  const x = airOnMap(e.x - Math.cos(e.facingAngle) * back, ground.WORLD_W);
  const y = airOnMap(e.y - Math.sin(e.facingAngle) * back, ground.WORLD_H);
  return peaceBlockedAt(e.side, x, y) ? { x: e.x, y: e.y } : { x, y };
}

/** A jet can't stand still: it steps in the direction nearest to its nose that the border allows. */
function stepAside(e: Unit, x0: number, y0: number, step: number): boolean {
  const goal = e.path[e.pathIdx];
  const wanted = goal ? Math.atan2(goal.y - y0, goal.x - x0) : e.facingAngle + Math.PI;
  const side = turnBetween(e.facingAngle, wanted) < 0 ? -1 : 1;
  // Tries `side` and the other side in turn, a little farther around each time.
  for (let i = 0; i < 2 * SIDESTEPS; i++) {
    const around = (Math.floor(i / 2) + 1) * (i % 2 === 0 ? side : -side);
    const heading = e.facingAngle + (around * Math.PI) / SIDESTEPS;
    const vx = Math.cos(heading) * step;
    const vy = Math.sin(heading) * step;
    if (!peaceStepOk(e.side, x0, y0, x0 + vx, y0 + vy)) continue;
    e.x = x0 + vx;
    e.y = y0 + vy;
    e.vx = vx;
    e.vy = vy;
    return true;
  }
  return false;
}
