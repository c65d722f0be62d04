import type { AirBase, Aircraft, Entity } from '../world/entity';
import { bearing, distBetween, turnBetween } from '../world/geometry';
import type { Point } from '../world/records/geometry';
import type { GroundPathPoint } from '../world/records/orders';
import { clock, ground } from '../world/state';
import { airBaseSpotHeading, standAt } from './base-frames';
import { airBaseDef, carrierWing } from './bases';
import { AIRBASE_GEO } from './field-layout';
import { flyLaunchOrder, leaveBase, takeNextLaunch } from './launch-queue';
import { B120_STRAIGHT_MULT, carpetSpeedMult } from './swept-wings';

/*
 * On the ground, aircraft follow fixed paths, given in px from the airfield's middle. Every lane is one-way: departures
 * taxi on the west side, arrivals on the east side. Only one aircraft at a time uses the runway.
 */

/** Gap in px that a taxiing aircraft keeps to the one ahead. */
const AIR_GROUND_GAP = 22;
/** Seconds between two aircraft that leave their parking places. */
const RELEASE_SECONDS = 0.5;
/** How fast an aircraft turns on the ground, rad/s. */
const GROUND_TURN = 6;

/** The take-off run: speed at brake release, px/s, and the share of the lift-off speed at which the nose comes up. */
const AIR_ROLL_V0 = 6;
const AIR_ROLL_ROTATE = 0.8;
/** Least lift-off speed, px/s, even for slower aircraft. */
const AIR_ROLL_MIN_LIFTOFF = 130;
/** The take-off run ends at least this far from the map's east edge, px. */
const AIR_ROLL_EDGE = 64;

/** Where on the runway aircraft line up, lift their nose, and turn off after a landing. */
const HOLD_X = AIRBASE_GEO.rw0 + 4;
const ROTATE_X = AIRBASE_GEO.rw1 - 40;
const EXIT_X = AIRBASE_GEO.rw1 - 4;
/** Aircraft without an order wait this far east of the runway, px. */
const WAIT_EAST = 140;

// ---------------------------------------------------------------- departures

/** Sends aircraft from their places to the runway and into the air. */
export function airfieldLaunchStep(b: AirBase, dt: number): void {
  b.deck.catCool = Math.max(0, b.deck.catCool - dt);
  const wing = carrierWing(b);
  if (b.deck.launchQueue?.length && b.deck.catCool <= 0 && isApronClear(wing)) release(b);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (a.dead || a.state !== 'docked' || a.flight.deckPhase !== 'launching') continue;
    if (a.flight.airLeg === 'taxi') {
      if (!airGroundBlocked(a, b) && airFollowPath(a, b, dt)) a.flight.airLeg = 'hold';
    } else if (a.flight.airLeg === 'hold') {
      if (mayRoll(a, b)) startRoll(a, b);
    } else if (a.flight.airLeg === 'roll' && airFollowPath(a, b, dt)) {
      airfieldAirborne(a, b);
    }
  }
}

/** No aircraft is still on its way from its parking place to the first lane. */
function isApronClear(wing: readonly Aircraft[]): boolean {
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (!a.dead && a.state === 'docked' && a.flight.airLeg === 'taxi' && a.flight.airPathT < 1) return false;
  }
  return true;
}

function release(b: AirBase): void {
  const a = takeNextLaunch(b);
  if (!a) return;
  a.flight.airPath = airfieldTaxiOutPath(a.flight.deckSlot ?? 0);
  a.flight.airPathT = 0;
  a.flight.airLeg = 'taxi';
  a.flight.taxiStart = clock.gameTime;
  a.flight.deckPhase = 'launching';
  a.flight.deckSlot = -1;
  a.flight.deckT = 0;
  b.deck.catCool = RELEASE_SECONDS;
}

/** The runway is free, no aircraft is about to land, and it is the aircraft's turn. */
function mayRoll(a: Aircraft, b: AirBase): boolean {
  if (clock.gameTime - b.deck.lastRollAt < (airBaseDef(b)?.launchInterval ?? 0)) return false;
  if (airRunwayBusy(b, a)) return false;
  const wing = carrierWing(b);
  for (let i = 0; i < wing.length; i++) {
    const o = wing[i];
    if (o === a || o.dead) continue;
    if (o.state !== 'docked') {
      if (o.flight.carrierReturn && o.flight.airLeg === 'final') return false;
    } else if (o.flight.airLeg === 'hold' && o.flight.taxiStart < a.flight.taxiStart) return false;
  }
  return true;
}

function startRoll(a: Aircraft, b: AirBase): void {
  a.flight.airLeg = 'roll';
  a.flight.airPath = airfieldRollPath(b, a);
  a.flight.airPathT = 0;
  b.deck.lastRollAt = clock.gameTime;
}

function airfieldAirborne(a: Aircraft, b: Entity): void {
  leaveBase(a);
  a.flight.airLeg = null;
  a.flight.airPath = null;
  a.flight.airPathT = 0;
  a.facingAngle = 0;
  flyLaunchOrder(a, b.x + AIRBASE_GEO.rw1 + WAIT_EAST, b.y + AIRBASE_GEO.rwY);
}

// ---------------------------------------------------------------- the ways on the ground

function airfieldTaxiOutPath(slot: number): GroundPathPoint[] {
  const { txY, rwY, laneY, laneW } = AIRBASE_GEO;
  const spot = spotOf(slot);
  const isNorthRow = spot.y < laneY;
  const toTaxiway: GroundPathPoint[] = isNorthRow
    ? [
        { ...spot, v: 30 },
        { x: spot.x, y: txY, v: 34 },
      ]
    : [
        { ...spot, v: 30 },
        { x: spot.x, y: laneY, v: 30 },
        { x: laneW, y: laneY, v: 34 },
        { x: laneW, y: txY, v: 34 },
      ];
  return [...toTaxiway, { x: HOLD_X, y: txY, v: 46 }, { x: HOLD_X, y: rwY, v: 24 }];
}

/** The take-off run: eastward, gaining speed evenly, until the aircraft flies. */
function airfieldRollPath(b: Entity, a: Aircraft): GroundPathPoint[] {
  const { rw1, rwY, liftoff } = AIRBASE_GEO;
  const speed = airLiftoffSpeed(a);
  const end = Math.max(ROTATE_X + 1, Math.min(rw1 + liftoff, ground.WORLD_W - AIR_ROLL_EDGE - b.x));
  return [
    { x: HOLD_X, y: rwY, v: AIR_ROLL_V0, acc: true },
    { x: ROTATE_X, y: rwY, v: speed * AIR_ROLL_ROTATE, acc: true },
    { x: end, y: rwY, v: speed },
  ];
}

/** From the end of the landing run to the parking place, always via the runway's east end. */
export function airfieldTaxiInPath(a: Aircraft, slot: number): GroundPathPoint[] {
  const { rollout, rwY, txY, laneE, laneY } = AIRBASE_GEO;
  const spot = spotOf(slot);
  return [
    { x: a.flight.airDir * rollout, y: rwY, v: 42 },
    { x: EXIT_X, y: rwY, v: 34 },
    { x: EXIT_X, y: txY, v: 30 },
    { x: laneE, y: txY, v: 30 },
    { x: laneE, y: laneY, v: 30 },
    { x: spot.x, y: laneY, v: 30 },
    { ...spot, v: 22 },
  ];
}

function spotOf(slot: number): Point {
  const { x, y } = AIRBASE_GEO.spots[slot] ?? AIRBASE_GEO.spots[0];
  return { x, y };
}

/** In px/s. */
function airLiftoffSpeed(a: Aircraft): number {
  const { def } = a;
  let speed = def.speed;
  if (def.carpetBomb) {
    const sweep = carpetSpeedMult(a);
    speed *= B120_STRAIGHT_MULT * (sweep > 0 && sweep <= 1 ? sweep : 1);
  }
  return Math.max(AIR_ROLL_MIN_LIFTOFF, speed);
}

/** Moves an aircraft along its `airPath`; true once it has reached the end. */
export function airFollowPath(a: Aircraft, b: Entity, dt: number): boolean {
  const path = a.flight.airPath;
  if (!path) return true;
  const last = path.length - 1;
  let i = Math.floor(a.flight.airPathT);
  if (i >= last) return true;
  let leg = legLength(path, i);
  let share = a.flight.airPathT - i;
  share += (speedAt(path[i], path[i + 1], share) * dt) / leg;
  while (share >= 1) {
    share -= 1;
    i++;
    if (i >= last) {
      a.flight.airPathT = last;
      standAt(a, b, path[last].x, path[last].y);
      return true;
    }
    const next = legLength(path, i);
    share *= leg / next;
    leg = next;
  }
  a.flight.airPathT = i + share;
  const from = path[i];
  const to = path[i + 1];
  standAt(a, b, from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share);
  turnOnGround(a, bearing(from, to), GROUND_TURN * dt);
  return false;
}

/** Turns an aircraft on its parking place to its parked heading; true when done. Only the south row has to turn. */
export function airTurnOnSpot(a: Aircraft, b: Entity, dt: number): boolean {
  const heading = airBaseSpotHeading(b, a.flight.landSlot ?? 0);
  const most = GROUND_TURN * dt;
  if (Math.abs(turnBetween(a.facingAngle, heading)) <= most) return true;
  turnOnGround(a, heading, most);
  return false;
}

function legLength(path: readonly GroundPathPoint[], i: number): number {
  const from = path[i];
  const to = path[i + 1];
  return Math.max(1, distBetween(to, from));
}

function speedAt(from: GroundPathPoint, to: GroundPathPoint, share: number): number {
  if (!from.acc) return from.v + (to.v - from.v) * share;
  return Math.sqrt(from.v * from.v + (to.v * to.v - from.v * from.v) * share);
}

function turnOnGround(a: Aircraft, heading: number, most: number): void {
  const turn = turnBetween(a.facingAngle, heading);
  a.facingAngle += Math.max(-most, Math.min(most, turn));
}

// ---------------------------------------------------------------- who gives way

/** Another aircraft taxis or waits close ahead. Where two lanes meet, the aircraft that set out earlier goes first. */
export function airGroundBlocked(a: Aircraft, b: Entity): boolean {
  const wing = carrierWing(b);
  for (let i = 0; i < wing.length; i++) {
    const o = wing[i];
    if (
      o === a ||
      o.dead ||
      o.state !== 'docked' ||
      !o.flight.airLeg ||
      o.flight.airLeg === 'roll' ||
      o.flight.airLeg === 'land'
    ) {
      continue;
    }
    const dx = o.x - a.x;
    const dy = o.y - a.y;
    if (dx * dx + dy * dy >= AIR_GROUND_GAP * AIR_GROUND_GAP || !isAhead(a, dx, dy)) continue;
    if (!isAhead(o, -dx, -dy) || !goesFirst(a, o)) return true;
  }
  return false;
}

function isAhead(a: Aircraft, dx: number, dy: number): boolean {
  return dx * Math.cos(a.facingAngle) + dy * Math.sin(a.facingAngle) > 0;
}

function goesFirst(a: Aircraft, o: Aircraft): boolean {
  return a.flight.taxiStart === o.flight.taxiStart ? a.id < o.id : a.flight.taxiStart < o.flight.taxiStart;
}

/** Whether an aircraft other than `except` is taking off, landing, or still rolling to the runway's exit. */
export function airRunwayBusy(b: Entity, except: Aircraft | null): boolean {
  const wing = carrierWing(b);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (a === except || a.dead || a.state !== 'docked') continue;
    if (
      a.flight.airLeg === 'roll' ||
      a.flight.airLeg === 'land' ||
      (a.flight.airLeg === 'taxiIn' && a.flight.airPathT < 1)
    )
      return true;
  }
  return false;
}
