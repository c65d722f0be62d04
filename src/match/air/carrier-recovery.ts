import { type AirBase, type Aircraft, type Entity, getLivingAircraft } from '../world/entity';
import { distBetween } from '../world/geometry';
import { peaceBlockedAt } from '../world/peace';
import type { Point } from '../world/records/geometry';
import { clock, ground } from '../world/state';
import { CARRIER_DECK, carrierLocalToWorld, carrierSpotLocal, carrierWorldToLocal, standAt } from './base-frames';
import { carrierFreeSlot, carrierWing } from './bases';
import { airOnMap, beginLanding, checkLander, endLanding, flyAhead, isOverfull, isReturner } from './recovery';

/** Waiting aircraft circle behind the ship: smallest radius and step to the next circle, px, and speed, rad/s. */
const CARRIER_HOLD_R = 70;
const HOLD_STEP = 28;
const HOLD_TURN = 0.9;
/** Waiting aircraft begin to circle this many radii from the approach point. */
const HOLD_FROM = 1.6;
/** A returning aircraft can begin to land within this distance of the approach point, px. */
const CARRIER_CAPTURE = 40;
/**
 * Seconds from the approach point to the parking place, and the shares of this time until touchdown and until the stop.
 */
const CARRIER_LAND_T = 1.4;
const TOUCHDOWN_AT = 0.35;
const STOP_AT = 0.75;

/** The carrier's landings for one frame. */
export function recoverOnDeck(c: AirBase, dt: number): void {
  checkLander(c);
  const nearest = steerReturners(c);
  if (nearest && c.deck.landId === null) {
    const slot = carrierFreeSlot(c, carrierWing(c));
    if (slot >= 0) catchReturner(nearest, c, slot);
  }
  moveLander(c, dt);
}

/** Steers all returning aircraft; returns the nearest one that can land now. */
function steerReturners(c: AirBase): Aircraft | null {
  const wing = carrierWing(c);
  const at = carrierApproachPt(c);
  const x = airOnMap(at.x, ground.WORLD_W);
  const y = airOnMap(at.y, ground.WORLD_H);
  const hold = c.deck.landId !== null || isOverfull(c);
  let nearest: Aircraft | null = null;
  let nearestSq = CARRIER_CAPTURE * CARRIER_CAPTURE;
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (!isReturner(a)) continue;
    steerTo(a, at, hold);
    const dSq = (a.x - x) ** 2 + (a.y - y) ** 2;
    if (nearest ? dSq >= nearestSq : dSq > nearestSq) continue;
    nearest = a;
    nearestSq = dSq;
  }
  return nearest;
}

/** Where returning aircraft line up: behind the ship, or nearer to the ship if peace time closes the usual point. */
function carrierApproachPt(c: Entity): Point {
  const { approach, touchdown } = CARRIER_DECK;
  for (let x = approach.x; x <= touchdown.x - 16; x += 16) {
    const point = carrierLocalToWorld(c, x, approach.y);
    if (!peaceBlockedAt(c.side, point.x, point.y)) return point;
  }
  return carrierLocalToWorld(c, approach.x, approach.y);
}

/** Steers a returning aircraft to a carrier for one frame; with `hold` it waits in the air. */
export function carrierSteer(a: Aircraft, c: Entity, hold: boolean): void {
  steerTo(a, carrierApproachPt(c), hold);
}

function steerTo(a: Aircraft, at: Readonly<Point>, hold: boolean): void {
  const r = CARRIER_HOLD_R + HOLD_STEP * (a.id % 3);
  if (!hold || distBetween(a, at) > HOLD_FROM * r) {
    flyAhead(a, at.x, at.y);
    return;
  }
  // Each aircraft follows a point of its own, which moves along the circle.
  const angle = clock.gameTime * HOLD_TURN + a.id;
  flyAhead(a, at.x + Math.cos(angle) * r, at.y + Math.sin(angle) * r);
}

function catchReturner(a: Aircraft, c: AirBase, slot: number): void {
  a.flight.landFrom = carrierWorldToLocal(c, a.x, a.y);
  beginLanding(a, c, slot);
}

/** Moves the landing aircraft in the ship's own coordinates, since the ship may be moving and turning. */
function moveLander(c: AirBase, dt: number): void {
  const a = getLivingAircraft(c.deck.landId);
  if (!a) return;
  a.flight.deckT += dt;
  const k = Math.min(1, a.flight.deckT / CARRIER_LAND_T);
  const { touchdown, rollout } = CARRIER_DECK;
  if (k < TOUCHDOWN_AT) {
    standBetween(a, c, a.flight.landFrom ?? touchdown, touchdown, k / TOUCHDOWN_AT);
  } else if (k < STOP_AT) {
    const u = (k - TOUCHDOWN_AT) / (STOP_AT - TOUCHDOWN_AT);
    standBetween(a, c, touchdown, rollout, 1 - (1 - u) ** 2);
  } else {
    standBetween(a, c, rollout, carrierSpotLocal(a.flight.landSlot ?? 0), (k - STOP_AT) / (1 - STOP_AT));
  }
  a.facingAngle = c.facingAngle;
  if (k < 1) return;
  c.deck.landId = null;
  endLanding(a, c);
}

function standBetween(a: Aircraft, c: Entity, from: Readonly<Point>, to: Readonly<Point>, share: number): void {
  standAt(a, c, from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share);
}
