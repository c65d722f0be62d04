import { setPatrol } from '../orders/formations';
import { issueMove } from '../orders/moves';
import { isWorking } from '../world/building-states';
import { BDEF } from '../world/buildings';
import type { AirBase, Aircraft, Entity } from '../world/entity';
import { distBetween, distSq } from '../world/geometry';
import { hooks } from '../world/hooks';
import { TILE } from '../world/match-setup';
import { peaceBlockedAt } from '../world/peace';
import type { Point } from '../world/records/geometry';
import type { FormationOffset, LaunchOrder, Refusal } from '../world/records/orders';
import { clock, field, match, selection } from '../world/state';
import { isInWorld } from '../world/tiles';
import { INFO, REFUSED } from '../world/tones';
import { trainedIn, UDEF, type UnitType } from '../world/units';
import { airBaseAccepts, airStatus, bases, carrierHomeFor, carrierWingScan, isAirBase, isFixedWing } from './bases';
import { awacsClear } from './early-warning';
import { airOrderRefused } from './fuel';
import { carrierCancelLaunch, carrierQueueLaunch } from './launch-queue';
import { belongTo } from './re-homing';
import { carrierRecall } from './recovery';
import { carrierCanQueue } from './wing-places';

/** The most waypoints that a mission can have. */
export const AIR_MISSION_MAX_WPS = 8;

/**
 * Aircraft that start together fly in a V: each row is this much farther out and this much farther back than the one
 * before, px.
 */
const VEE_OUT = 26;
const VEE_BACK = 20;

type MissionOrder = Extract<LaunchOrder, { kind: 'mission' }>;

// ---------------------------------------------------------------- the formation

/** The formation place of the `k`-th aircraft of a launch, counted from 0; odd ones fly on the leader's left. */
export function airFormationOffset(k: number): FormationOffset {
  const row = Math.ceil(k / 2);
  return { r: (k % 2 === 0 ? 1 : -1) * VEE_OUT * row, b: VEE_BACK * row };
}

/** Where the waypoint `wp` lies for an aircraft at place `fo` of a formation that comes from `prev`. */
export function airOffsetWp(wp: Readonly<Point>, prev: Readonly<Point>, fo: Readonly<FormationOffset>): Point {
  const dx = wp.x - prev.x;
  const dy = wp.y - prev.y;
  const length = Math.hypot(dx, dy) || 1;
  const east = dx / length;
  const south = dy / length;
  return { x: wp.x - fo.r * south - fo.b * east, y: wp.y + fo.r * east - fo.b * south };
}

// ---------------------------------------------------------------- missions along waypoints

/** Queues a mission for each given aircraft that is parked on the base; returns these aircraft. */
export function airLaunchMission(
  b: Entity,
  aircraft: readonly Aircraft[],
  wps: readonly Readonly<Point>[],
  patrol: boolean,
): Aircraft[] {
  const points = wps.slice(0, AIR_MISSION_MAX_WPS).filter(({ x, y }) => isInWorld(x, y));
  if (points.length === 0) return [];
  const parked = aircraft.filter(
    (a) => a.homeBaseId === b.id && a.state === 'docked' && a.flight.deckPhase === 'parked',
  );
  for (const [place, a] of parked.entries()) {
    // Legs queued behind the order that the mission replaces would end its patrol.
    a.order.waypoints = null;
    carrierQueueLaunch(a, missionOrder(points, patrol, place));
  }
  return parked;
}

/** The order for the aircraft with formation place `place`. */
function missionOrder(points: readonly Readonly<Point>[], patrol: boolean, place: number): MissionOrder {
  const wps = points.map(({ x, y }) => ({ x, y }));
  return { kind: 'mission', wps, patrol, fo: airFormationOffset(place), playerOrder: true };
}

/** Runs the mission that the aircraft took off with. */
export function airStartMission(a: Aircraft, o: MissionOrder): void {
  const from = { x: a.x, y: a.y };
  const legs = o.wps.map((wp, i) => airOffsetWp(wp, i === 0 ? from : o.wps[i - 1], o.fo));
  const [first, ...rest] = legs;
  if (!first) return;
  if (o.patrol && rest.length === 0) {
    setPatrol(a, first.x, first.y, 'legs');
    return;
  }
  issueMove(a, first.x, first.y, false, 'legs');
  if (rest.length > 0) a.order.waypoints = rest.map(({ x, y }) => ({ type: 'move', x, y }));
  if (o.patrol) a.flight.airMission = { patrolTo: legs[legs.length - 1], from };
  else a.flight.airMission = o.op === undefined ? null : { op: o.op };
}

/**
 * Called when a jet has flown its whole route. If the mission ends in a patrol, the patrol begins; an Air Operation
 * goes on.
 */
export function airMissionDone(a: Aircraft): void {
  const mission = a.flight.airMission;
  if (!mission?.patrolTo) return;
  a.flight.airMission = null;
  if (a.state === 'idle') setPatrol(a, mission.patrolTo.x, mission.patrolTo.y);
  if (a.state === 'patrol') a.order.patrolA = mission.from;
}

// ---------------------------------------------------------------- the Air Operation

/** The types that an Air Operation sends. The others are aimed by hand or keep a station of their own. */
export const AIR_OP_TYPES: readonly UnitType[] = trainedIn('AIRFIELD').filter(
  (type) => UDEF[type].fixedWing && !UDEF[type].manualOnly && !UDEF[type].awacs,
);
/** Seconds between two checks of the bases' aircraft. */
const AIR_OP_EVERY = 0.5;
/** An aircraft that circles farther than this from its Air Operation's point flies back, px. */
export const AIR_OP_LEASH = 4 * TILE;
/** How many places of the formation lie within `AIR_OP_LEASH`. */
const AIR_OP_SLOTS = 7;
/**
 * Fuel for a flight to the point: the way out, this many times as much for the way back, and these seconds in reserve.
 */
const WAY_BACK = 1.3;
const FUEL_MARGIN = 8;

/** Sets the point to which a base keeps sending aircraft; null clears it. False when the point isn't allowed. */
export function airOpSet(b: AirBase, x: number | null, y: number | null): boolean {
  if (b.dead || !isAirBase(b)) return false;
  if (x === null || y === null) {
    b.deck.airOp = null;
    for (const a of carrierWingScan(b)) if (isLaunchOf(b, a)) carrierCancelLaunch(a);
    return true;
  }
  if (!isInWorld(x, y) || peaceBlockedAt(b.side, x, y)) return false;
  b.deck.airOp = { x, y };
  for (const a of carrierWingScan(b)) a.flight.airOpHold = false;
  return true;
}

/** Whether the aircraft is parked and waits to take off for the base's Air Operation. */
function isLaunchOf(b: Entity, a: Aircraft): boolean {
  return a.state === 'docked' && a.flight.pendingOrder?.kind === 'mission' && a.flight.pendingOrder.op === b.id;
}

/** RTB ALL clears the base's Air Operation point; false when it had none. */
export function airOpRecallClear(b: AirBase): boolean {
  if (!b.deck.airOp) return false;
  b.deck.airOp = null;
  if (b.side === match.localSide) hooks.showNotification?.('Air Operation cleared: the jets stay home', INFO);
  clock.uiDirty = true;
  return true;
}

/** An aircraft of that type can get from the base to the point and back on a full tank. */
export function airOpInReach(b: Entity, type: UnitType, op: Readonly<Point>): boolean {
  const { fuel, speed } = UDEF[type];
  return !fuel || (distBetween(op, b) / speed) * (1 + WAY_BACK) + FUEL_MARGIN <= fuel;
}

/** Keeps sending aircraft to the points of the Air Operations. */
export function airOpPass(dt: number): void {
  const now = clock.gameTime;
  if (Math.floor(now / AIR_OP_EVERY) === Math.floor((now - dt) / AIR_OP_EVERY)) return;
  for (const b of bases.carrierList) if (b.deck.airOp && !b.dead && !b.mpFrozen) supply(b, b.deck.airOp);
}

function supply(b: AirBase, op: Point): void {
  const picked = selection.airPick.get(b.id);
  let place = 0;
  for (const a of carrierWingScan(b)) {
    if (!AIR_OP_TYPES.includes(a.type)) continue;
    if (a.state !== 'docked') {
      holdOnPoint(a, b, op);
    } else if (!picked?.has(a.id) && isReadyFor(a, b, op)) {
      carrierQueueLaunch(a, { ...missionOrder([op], false, place % AIR_OP_SLOTS), op: b.id });
      place++;
    }
  }
}

function isReadyFor(a: Aircraft, b: AirBase, op: Point): boolean {
  if (a.flight.deckPhase !== 'parked' || a.flight.airOpHold || b.deck.launchQueue?.includes(a.id)) return false;
  return airStatus(a) === 'Ready' && airOpInReach(b, a.type, op);
}

/** Sends an idle aircraft of the Air Operation to its point, after a fight has led it away or the point has changed. */
function holdOnPoint(a: Aircraft, b: Entity, op: Point): void {
  if (a.flight.airMission?.op !== b.id || a.returningToBase || a.state !== 'idle' || a.targetId !== null) return;
  if (a.order.waypoints?.length) return;
  const centre = a.flight.airLoiter ?? a;
  if (distSq(centre, op) <= AIR_OP_LEASH * AIR_OP_LEASH) return;
  // With `viaQueue` the aircraft keeps its mission.
  issueMove(a, op.x, op.y, true);
}

// ---------------------------------------------------------------- home

/** Sends an aircraft home; null when it was recalled, else why not. Air Operations then leave it at its base. */
export function airRtb(a: Aircraft): Refusal | null {
  awacsClear(a);
  const home = carrierHomeFor(a);
  if (!home || !carrierRecall(a, home)) return { code: 'nobase', text: 'no home base', color: REFUSED };
  a.flight.airOpHold = true;
  return null;
}

/** Sends an aircraft to land at `b`; null when it goes, else why not. */
export function airLandAt(a: Aircraft, b: Entity): Refusal | null {
  const refusal = landingRefusal(a, b);
  if (refusal) return { ...refusal, color: REFUSED };
  if (a.homeBaseId !== b.id) belongTo(a, b);
  awacsClear(a);
  if (carrierRecall(a, b)) a.flight.airOpHold = true;
  return null;
}

function landingRefusal(a: Aircraft, b: Entity): Refusal | null {
  if (a.dead || a.state === 'docked' || b.dead) return { text: 'not airborne' };
  const name = nameOf(b);
  const refusedType = b.type;
  const isHome = a.homeBaseId === b.id;
  if (!isFinished(b)) return { code: 'notready', about: { refusedType }, text: `${name} is not ready` };
  if (!isHome && airOrderRefused(a)) return { code: 'bingo', text: 'bingo fuel: it must land at its home base' };
  if (!airBaseAccepts(b, a.type)) {
    const text = `${name} does not take a ${a.def.name}`;
    return { code: 'notake', about: { refusedType, refusedUnit: a.type }, text };
  }
  return isHome || carrierCanQueue(b) ? null : { code: 'full', about: { refusedType }, text: `${name} is full` };
}

function nameOf(b: Entity): string {
  return b.isBuilding ? BDEF[b.type].name : b.def.name;
}

function isFinished(b: Entity): boolean {
  return !b.isBuilding || isWorking(b);
}

/** Sends an aircraft to land at the nearest base that takes it; null when it goes, else why not. */
export function airLandNearest(a: Aircraft): Refusal | null {
  let nearest: Entity | null = null;
  let nearestSq = Number.POSITIVE_INFINITY;
  for (const b of field.entities) {
    if (b.dead || b.side !== a.side || !isAirBase(b) || !isFinished(b) || !airBaseAccepts(b, a.type)) continue;
    const dSq = distSq(b, a);
    if (dSq >= nearestSq || (b.id !== a.homeBaseId && !carrierCanQueue(b))) continue;
    nearest = b;
    nearestSq = dSq;
  }
  return nearest ? airLandAt(a, nearest) : { code: 'noroom', text: 'no base with room', color: REFUSED };
}

// ---------------------------------------------------------------- training

/** Corrects `trainSideT`, the training time of a rotorcraft. Called before entry `at` leaves the base's queue. */
export function airTrainSideCancel(b: Entity, at: number): void {
  if (!b.isBuilding || b.trainSideT <= 0 || !isFixedWing(b.trainQueue[0])) return;
  // The next rotorcraft must not inherit the training time of the cancelled one.
  if (b.trainQueue.findIndex((type) => !isFixedWing(type)) === at) b.trainSideT = 0;
}
