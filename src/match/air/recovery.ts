import { dropRoute } from '../movement/route';
import { forgetOrder } from '../orders/moves';
import { type AirBase, type Aircraft, type Entity, getLivingAircraft } from '../world/entity';
import { turnBetween } from '../world/geometry';
import { peaceBlockedAt } from '../world/peace';
import type { GroundPathPoint } from '../world/records/orders';
import { clock, ground } from '../world/state';
import { airFollowPath, airfieldTaxiInPath, airGroundBlocked, airRunwayBusy, airTurnOnSpot } from './airfield';
import { airBaseDef, carrierDock, carrierFreeSlot, carrierWing } from './bases';
import { carrierSteer, recoverOnDeck } from './carrier-recovery';
import { AIRBASE_GEO } from './field-layout';
import { relaunchIfOrdered } from './launch-queue';

/*
 * How aircraft fly home and land. In the air, the base gives the aircraft a new point to fly to in every frame; from
 * touchdown on, the base moves the aircraft itself.
 *
 * An approach to an airfield begins at the entry fix, a point in line with the runway. `out` is an aircraft's distance
 * from the field's middle, px, measured along the runway against the landing direction.
 */

/** Aircraft are steered only to points at least this far inside the map, px. */
export const AIR_EDGE_IN = 24;

/** Waiting aircraft circle around the entry fix on three rings: the smallest radius and the step to the next, px. */
const AIR_HOLD_R0 = 42;
const AIR_HOLD_STEP = 18;
/** A waiting aircraft aims this far ahead along its ring, radians, and at least this far away, px. */
const RING_LEAD = 0.55;
const AIR_STACK_AIM = 40;
/** An approach begins within this distance of the entry fix, px. */
const FIX_REACH = 34;
/** How far ahead an aircraft on its final approach aims along the runway's line, px. */
const AIR_FINAL_LOOKAHEAD = 48;
/**
 * An aircraft leaves its ring for the final approach when its heading is less than `TURN_IN` off the runway's, radians,
 * and it is at most `TURN_IN_SLACK` px nearer to the touchdown point than the entry fix is.
 */
const TURN_IN = 0.6;
const TURN_IN_SLACK = 10;
/**
 * Limits for a touchdown: the heading error, radians; the distance from the runway's middle line, px; the greatest and
 * the least `out`. An aircraft whose `out` falls below `GO_AROUND` tries again.
 */
const TOUCH_HEADING = 0.35;
const TOUCH_ASIDE = 12;
const TOUCH_FROM = 159;
const TOUCH_TO = 110;
const GO_AROUND = 100;
/** Speeds at the touchdown and at the end of the landing run, px/s. */
const TOUCH_SPEED = 100;
const ROLLOUT_SPEED = 28;

// ---------------------------------------------------------------- the call home

/** Sends an airborne aircraft home to that base; false when either is lost or the aircraft has landed. */
export function carrierRecall(a: Aircraft | null | undefined, c: Entity | null | undefined): boolean {
  if (!a || a.dead || a.state === 'docked' || !c || c.dead) return false;
  a.flight.carrierReturn = true;
  a.returningToBase = true;
  dropRoute(a);
  a.targetId = null;
  forgetOrder(a);
  a.flight.airLoiter = null;
  a.flight.airLeg = null;
  a.flight.carpetRun = null;
  steerHome(a, c);
  return true;
}

/** Turns a returning aircraft to its base at once. */
export function steerHome(a: Aircraft, c: Entity): void {
  if (c.isBuilding) {
    airChooseDir(c, a);
    airfieldSteer(a, c, false);
  } else {
    carrierSteer(a, c, false);
  }
}

/** A base's landings for one frame. */
export function carrierRecoveryStep(c: AirBase, dt: number): void {
  if (c.isBuilding) airfieldRecoveryStep(c, dt);
  else recoverOnDeck(c, dt);
}

/** The aircraft is in the air and its base steers it. */
export function isReturner(a: Aircraft): boolean {
  return !a.dead && a.state !== 'docked' && a.flight.carrierReturn;
}

/** More aircraft belong here than fit, and every place is taken. */
export function isOverfull(c: Entity): boolean {
  const wing = carrierWing(c);
  return wing.length > (airBaseDef(c)?.capacity ?? 0) && carrierFreeSlot(c, wing) < 0;
}

/** An aircraft that was lost while it landed must not block the base. */
export function checkLander(c: AirBase): void {
  const a = getLivingAircraft(c.deck.landId);
  if (a?.state !== 'docked' || a.flight.deckPhase !== 'landing') c.deck.landId = null;
}

/** Sets the point that a returning aircraft flies to in this frame. The point never counts as reached. */
function flyAt(a: Aircraft, x: number, y: number): void {
  const onMapX = airOnMap(x, ground.WORLD_W);
  const onMapY = airOnMap(y, ground.WORLD_H);
  // The recall emptied the route, so a single point was set in the last frame and can be reused.
  if (a.path.length === 1) {
    a.path[0].x = onMapX;
    a.path[0].y = onMapY;
  } else {
    a.path = [{ x: onMapX, y: onMapY }];
  }
  a.pathIdx = 0;
  a.state = 'moving';
}

/** The coordinate, kept inside a map of that size. */
export function airOnMap(v: number, size: number): number {
  return Math.max(AIR_EDGE_IN, Math.min(size - AIR_EDGE_IN, v));
}

/** Begins a landing that ends on the parking place `slot`. */
export function beginLanding(a: Aircraft, c: AirBase, slot: number): void {
  a.state = 'docked';
  a.flight.deckPhase = 'landing';
  a.flight.deckT = 0;
  a.flight.landSlot = slot;
  a.flight.deckSlot = -1;
  a.flight.carrierReturn = false;
  a.returningToBase = false;
  dropRoute(a);
  a.vx = 0;
  a.vy = 0;
  a.targetId = null;
  c.deck.landId = a.id;
}

/** Parks an aircraft at the end of its landing; an order given during the landing sends it up again. */
export function endLanding(a: Aircraft, c: Entity): void {
  const slot = a.flight.landSlot ?? 0;
  const legs = a.order.waypoints;
  a.flight.landSlot = null;
  a.flight.landFrom = null;
  carrierDock(a, c, slot);
  relaunchIfOrdered(a, legs);
}

// ---------------------------------------------------------------- the runway's ends

/** Chooses from which end of the runway the aircraft lands: 1 eastbound, -1 westbound. */
function airChooseDir(b: Entity, a: Aircraft): void {
  let d: 1 | -1 = a.x < b.x ? 1 : -1;
  if (!fixFits(b, d)) d = -d as 1 | -1;
  const other = -d as 1 | -1;
  if (airFixBarred(b, a, d) && fixFits(b, other) && !airFixBarred(b, a, other)) d = other;
  a.flight.airDir = d;
}

/** The map has room for the rings around that end's entry fix. */
function fixFits(b: Entity, d: 1 | -1): boolean {
  const room = AIR_EDGE_IN + AIR_HOLD_R0 + 2 * AIR_HOLD_STEP;
  const x = b.x - d * AIRBASE_GEO.entry;
  return x >= room && x <= ground.WORLD_W - room;
}

/** Peace time closes that end's entry fix to the aircraft. */
function airFixBarred(b: Entity, a: Aircraft, d: 1 | -1): boolean {
  return peaceBlockedAt(a.side, b.x - d * AIRBASE_GEO.entry, b.y + AIRBASE_GEO.rwY);
}

// ---------------------------------------------------------------- approach

/** Steers a returning aircraft to an airfield for one frame; with `hold` it waits in the air. */
function airfieldSteer(a: Aircraft, b: Entity, hold: boolean): void {
  const fixX = b.x - a.flight.airDir * AIRBASE_GEO.entry;
  const fixY = b.y + AIRBASE_GEO.rwY;
  if (a.flight.airLeg !== 'final' && a.flight.airLeg !== 'stack' && isWithin(a, fixX, fixY, FIX_REACH)) {
    a.flight.airLeg = hold ? 'stack' : 'final';
  }
  if (a.flight.airLeg === 'stack') flyRing(a, b, fixX, fixY, hold);
  else if (a.flight.airLeg === 'final') flyFinal(a, b, hold);
  else flyAt(a, fixX, fixY);
}

function isWithin(a: Aircraft, x: number, y: number, reach: number): boolean {
  return (a.x - x) ** 2 + (a.y - y) ** 2 < reach * reach;
}

/**
 * Near the map's edge, the ring is moved inwards. The circling direction then depends on the edge, so that aircraft
 * leave the ring heading for the runway.
 */
function flyRing(a: Aircraft, b: Entity, fixX: number, fixY: number, hold: boolean): void {
  const r = AIR_HOLD_R0 + AIR_HOLD_STEP * (a.id % 3);
  const top = AIR_EDGE_IN + r;
  const bottom = ground.WORLD_H - AIR_EDGE_IN - r;
  const middleY = Math.min(Math.max(fixY, top), bottom);
  const turn = fixY < top ? a.flight.airDir : fixY > bottom ? -a.flight.airDir : 1;
  const bearing = Math.atan2(a.y - middleY, a.x - fixX) + RING_LEAD * turn;
  const x = airOnMap(fixX + Math.cos(bearing) * r, ground.WORLD_W);
  const y = airOnMap(middleY + Math.sin(bearing) * r, ground.WORLD_H);
  flyAhead(a, x, y);
  if (!hold && isLinedUp(a, TURN_IN) && isFartherThanFix(a, b, fixX, fixY)) a.flight.airLeg = 'final';
}

/** Steers the aircraft at the point, or past the point when that is too near. */
export function flyAhead(a: Aircraft, x: number, y: number): void {
  const dx = x - a.x;
  const dy = y - a.y;
  const distance = Math.hypot(dx, dy);
  if (distance >= AIR_STACK_AIM) {
    flyAt(a, x, y);
    return;
  }
  const isThere = distance < 1;
  const dirX = isThere ? Math.cos(a.facingAngle) : dx / distance;
  const dirY = isThere ? Math.sin(a.facingAngle) : dy / distance;
  flyAt(a, a.x + dirX * AIR_STACK_AIM, a.y + dirY * AIR_STACK_AIM);
}

function isLinedUp(a: Aircraft, within: number): boolean {
  return Math.abs(turnBetween(a.facingAngle, a.flight.airDir === 1 ? 0 : Math.PI)) < within;
}

function isFartherThanFix(a: Aircraft, b: Entity, fixX: number, fixY: number): boolean {
  const touchX = b.x - a.flight.airDir * AIRBASE_GEO.touchdown;
  return Math.hypot(a.x - touchX, a.y - fixY) > Math.abs(fixX - touchX) - TURN_IN_SLACK;
}

function flyFinal(a: Aircraft, b: Entity, hold: boolean): void {
  const out = distanceOut(a, b);
  flyAt(a, b.x - a.flight.airDir * (out - AIR_FINAL_LOOKAHEAD), b.y + AIRBASE_GEO.rwY);
  if (hold) a.flight.airLeg = 'stack';
  else if (out < GO_AROUND) a.flight.airLeg = null;
}

function distanceOut(a: Aircraft, b: Entity): number {
  return -a.flight.airDir * (a.x - b.x);
}

// ---------------------------------------------------------------- landing

/** The airfield's landings for one frame: one aircraft at a time, the others circle. */
function airfieldRecoveryStep(b: AirBase, dt: number): void {
  checkLander(b);
  takeIn(b);
  const wing = carrierWing(b);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (a.dead || a.state !== 'docked' || a.flight.deckPhase !== 'landing') continue;
    if (a.flight.airLeg === 'land') rollOut(a, b, dt);
    else if (a.flight.airLeg === 'taxiIn') taxiIn(a, b, dt);
  }
}

/** Steers the returning aircraft and lets the first that is ready touch down. */
function takeIn(b: AirBase): void {
  const wing = carrierWing(b);
  const isBusy = airRunwayBusy(b, null);
  const isFull = isOverfull(b);
  const isOneOnFinal = wing.some(isOnFinal);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (!isReturner(a)) continue;
    airfieldSteer(a, b, isBusy || isFull || (isOneOnFinal && a.flight.airLeg !== 'final'));
    if (isBusy || !isOverThreshold(a, b)) continue;
    const slot = carrierFreeSlot(b, wing);
    if (slot < 0) continue;
    touchDown(a, b, slot);
    return;
  }
}

function isOnFinal(a: Aircraft): boolean {
  return isReturner(a) && a.flight.airLeg === 'final';
}

function isOverThreshold(a: Aircraft, b: Entity): boolean {
  if (a.flight.airLeg !== 'final' || !isLinedUp(a, TOUCH_HEADING)) return false;
  if (Math.abs(a.y - b.y - AIRBASE_GEO.rwY) > TOUCH_ASIDE) return false;
  const out = distanceOut(a, b);
  return out > TOUCH_TO && out < TOUCH_FROM;
}

function touchDown(a: Aircraft, b: AirBase, slot: number): void {
  beginLanding(a, b, slot);
  a.flight.airLeg = 'land';
  a.flight.airPath = airfieldLandPath(a, b);
  a.flight.airPathT = 0;
  a.flight.airBingo = false;
}

/** From where the aircraft is to the end of its landing run. */
function airfieldLandPath(a: Aircraft, b: Entity): GroundPathPoint[] {
  const { touchdown, rollout, rwY } = AIRBASE_GEO;
  return [
    { x: a.x - b.x, y: a.y - b.y, v: a.def.speed },
    { x: -a.flight.airDir * touchdown, y: rwY, v: TOUCH_SPEED },
    { x: a.flight.airDir * rollout, y: rwY, v: ROLLOUT_SPEED },
  ];
}

function rollOut(a: Aircraft, b: AirBase, dt: number): void {
  if (!airFollowPath(a, b, dt)) return;
  a.flight.airLeg = 'taxiIn';
  a.flight.airPath = airfieldTaxiInPath(a, a.flight.landSlot ?? 0);
  a.flight.airPathT = 0;
  a.flight.taxiStart = clock.gameTime;
  if (b.deck.landId === a.id) b.deck.landId = null;
}

function taxiIn(a: Aircraft, b: Entity, dt: number): void {
  // An aircraft that is still on the runway doesn't wait for others, since the next one needs the runway.
  if (a.flight.airPathT >= 1 && airGroundBlocked(a, b)) return;
  if (airFollowPath(a, b, dt) && airTurnOnSpot(a, b, dt)) endLanding(a, b);
}
