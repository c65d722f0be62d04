import { type AirBase, type Aircraft, type Entity, getLivingAircraft, makeUnit } from '../world/entity';
import { frameSideAddUnit } from '../world/grids';
import { statsTrained } from '../world/statistics';
import { keepInsideWorld } from '../world/tiles';
import { UDEF } from '../world/units';
import { airfieldLaunchStep } from './airfield';
import { CARRIER_DECK, carrierLocalToWorld, carrierSpotLocal, standAt } from './base-frames';
import { airBaseAccepts, airBaseDef, bases, carrierDock, carrierFreeSlot, carrierWingScan } from './bases';
import { awacsClear } from './early-warning';
import {
  carrierCancelLaunch,
  carrierFuelNote,
  carrierQueueLaunch,
  flyLaunchOrder,
  leaveBase,
  takeNextLaunch,
} from './launch-queue';
import { airOpRecallClear } from './missions';
import { carrierRecall } from './recovery';

// ---------------------------------------------------------------- production

/** A finished aircraft that finds no free parking place tries again after this many seconds. */
const RETRY_SECONDS = 1;

/** Trains the first aircraft in a carrier's queue. When finished, it appears on the deck. */
export function carrierProduce(c: Entity, dt: number): void {
  const type = c.trainQueue[0];
  if (type === undefined) {
    c.trainTimer = 0;
    return;
  }
  if (!airBaseAccepts(c, type)) {
    c.trainQueue.shift();
    c.trainTimer = 0;
    return;
  }
  c.trainTimer += dt;
  const { trainTime } = UDEF[type];
  if (c.trainTimer < trainTime) return;
  const slot = carrierFreeSlot(c);
  if (slot < 0) {
    c.trainTimer = trainTime - RETRY_SECONDS;
    return;
  }
  c.trainQueue.shift();
  c.trainTimer = 0;
  const a = makeUnit(type, c.x, c.y, c.side) as Aircraft;
  statsTrained(c.side, type);
  a.homeBaseId = c.id;
  carrierDock(a, c, slot);
  frameSideAddUnit(a);
  const { carrierWings } = bases;
  const wing = carrierWings.get(c.id);
  if (wing) wing.push(a);
  else carrierWings.set(c.id, [a]);
}

// ---------------------------------------------------------------- the catapult

/**
 * Seconds from the parking place to the catapult's far end, and the share of this time spent getting to the catapult.
 */
const CARRIER_LAUNCH_T = 0.9;
const HOOK_ON = 0.35;
/** A launched aircraft appears this far past the catapult; without an order it waits this far ahead, px. */
const OFF_THE_BOW = 20;
const WAIT_AHEAD = 128;

/** Launches the next aircraft: with a carrier's catapult, or from an airfield's runway. */
export function carrierLaunchStep(c: AirBase, dt: number): void {
  if (c.isBuilding) {
    airfieldLaunchStep(c, dt);
    return;
  }
  c.deck.catCool = Math.max(0, c.deck.catCool - dt);
  const a = onCatapult(c) ?? (c.deck.catCool <= 0 ? hookOn(c) : null);
  if (a) catapult(a, c, dt);
}

function onCatapult(c: AirBase): Aircraft | null {
  const a = getLivingAircraft(c.deck.catId);
  if (a?.state === 'docked' && a.flight.deckPhase === 'launching') return a;
  c.deck.catId = null;
  return null;
}

function hookOn(c: AirBase): Aircraft | null {
  const a = takeNextLaunch(c);
  if (!a) return null;
  const slot = a.flight.deckSlot ?? 0;
  // Aircraft from the hangar appear at the catapult.
  a.flight.launchFrom = slot < CARRIER_DECK.spots.length ? { ...carrierSpotLocal(slot) } : { ...CARRIER_DECK.cat0 };
  a.flight.deckPhase = 'launching';
  a.flight.deckSlot = -1;
  a.flight.deckT = 0;
  c.deck.catId = a.id;
  c.deck.catCool = airBaseDef(c)?.launchInterval ?? 1;
  return a;
}

function catapult(a: Aircraft, c: AirBase, dt: number): void {
  a.flight.deckT += dt;
  const k = Math.min(1, a.flight.deckT / CARRIER_LAUNCH_T);
  const { cat0, cat1 } = CARRIER_DECK;
  const from = k < HOOK_ON ? (a.flight.launchFrom ?? cat0) : cat0;
  const to = k < HOOK_ON ? cat0 : cat1;
  const share = k < HOOK_ON ? k / HOOK_ON : ((k - HOOK_ON) / (1 - HOOK_ON)) ** 2;
  standAt(a, c, from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share);
  a.facingAngle = c.facingAngle;
  if (k < 1) return;
  c.deck.catId = null;
  carrierAirborne(a, c);
}

function carrierAirborne(a: Aircraft, c: Entity): void {
  leaveBase(a);
  const { cat1 } = CARRIER_DECK;
  standAt(a, c, cat1.x + OFF_THE_BOW, cat1.y);
  a.facingAngle = c.facingAngle;
  keepInsideWorld(a);
  const ahead = carrierLocalToWorld(c, cat1.x + WAIT_AHEAD, 0);
  flyLaunchOrder(a, ahead.x, ahead.y);
}

// ---------------------------------------------------------------- all aircraft of a base

/** The LAUNCH ALL button. */
export function carrierLaunchAll(c: Entity): void {
  for (const a of carrierWingScan(c)) {
    if (a.state !== 'docked' || a.flight.deckPhase !== 'parked') continue;
    carrierQueueLaunch(a, a.flight.pendingOrder);
    carrierFuelNote(a);
  }
}

/** The RTB ALL button; returns the number of aircraft recalled. */
export function carrierRecallAll(c: AirBase): number {
  airOpRecallClear(c);
  let recalled = 0;
  for (const a of carrierWingScan(c)) {
    awacsClear(a);
    if (a.state === 'docked') carrierCancelLaunch(a);
    else if (carrierRecall(a, c)) recalled++;
  }
  return recalled;
}
