import { issueAttack } from '../orders/attacks';
import { setPatrol } from '../orders/formations';
import { issueMove } from '../orders/moves';
import {
  type AirBase,
  type Aircraft,
  type Entity,
  getById,
  getLivingAircraft,
  isAircraft,
  type Unit,
} from '../world/entity';
import { hooks } from '../world/hooks';
import type { LaunchOrder } from '../world/records/orders';
import type { UnitOrder } from '../world/records/unit-order';
import { match } from '../world/state';
import { REFUSED } from '../world/tones';
import { airBaseDef, airFuelFull, isServiceable } from './bases';
import { issueCarpetRun } from './carpet-bombing';
import { airStartMission } from './missions';

/*
 * A parked aircraft can't fly an order: its base keeps the order, sends the aircraft up when its turn has come, and
 * gives it the order in the air.
 */

// ---------------------------------------------------------------- orders to parked aircraft

/** Keeps an order for a docked aircraft until it has taken off; false when the aircraft isn't docked. */
export function carrierDeferOrder(a: Unit, order: LaunchOrder, keepsLegs = false): boolean {
  if (a.state !== 'docked' || !isAircraft(a)) return false;
  if (!keepsLegs) a.order.waypoints = null;
  a.flight.airOpHold = false;
  if (a.flight.deckPhase === 'launching') {
    a.flight.pendingOrder = order;
    return true;
  }
  carrierFuelNote(a);
  if (a.flight.deckPhase === 'landing') {
    a.flight.pendingOrder = order;
    a.flight.launchAfterLanding = true;
  } else {
    carrierQueueLaunch(a, order);
  }
  return true;
}

/**
 * Puts a parked aircraft in the queue, or replaces the order of one that already waits there. False when its base is
 * gone.
 */
export function carrierQueueLaunch(a: Aircraft, order: LaunchOrder | null): boolean {
  a.flight.pendingOrder = order;
  a.flight.airOpHold = false;
  const base = getById(a.homeBaseId);
  if (!base?.deck?.launchQueue || base.dead) return false;
  if (!base.deck.launchQueue.includes(a.id)) base.deck.launchQueue.push(a.id);
  return true;
}

/**
 * Cancels a docked aircraft's launch, unless the aircraft has already left its parking place. False when it isn't
 * docked.
 */
export function carrierCancelLaunch(a: Unit): boolean {
  if (a.state !== 'docked' || !isAircraft(a)) return false;
  a.flight.pendingOrder = null;
  a.flight.launchAfterLanding = false;
  a.order.waypoints = null;
  const queue = getById(a.homeBaseId)?.deck?.launchQueue;
  const place = queue ? queue.indexOf(a.id) : -1;
  if (place >= 0) queue!.splice(place, 1);
  return true;
}

/** Launches an aircraft that got an order during its landing; `legs` were queued behind that order. */
export function relaunchIfOrdered(a: Aircraft, legs: UnitOrder['waypoints']): void {
  if (!a.flight.launchAfterLanding) return;
  a.flight.launchAfterLanding = false;
  a.order.waypoints = legs;
  carrierQueueLaunch(a, a.flight.pendingOrder);
}

// ---------------------------------------------------------------- who has to wait

/** Whether the aircraft is so damaged that its base would call it back at once, and its order would be lost. */
function airLaunchWaitsHurt(a: Aircraft, b: Entity | null): boolean {
  const returnHp = b ? (airBaseDef(b)?.returnHp ?? 0) : 0;
  return a.hp < a.maxHp * returnHp;
}

/** The aircraft has to be repaired or refuelled first. If its base can't refuel it, it starts with the fuel it has. */
function airLaunchWaitsFuel(a: Aircraft, b: Entity | null): boolean {
  if (!b || airLaunchWaitsHurt(a, b)) return true;
  return !airFuelFull(a) && isServiceable(b);
}

/** Tells the local player why his aircraft doesn't start. */
export function carrierFuelNote(a: Aircraft): void {
  if (a.side !== match.localSide) return;
  const base = getById(a.homeBaseId);
  if (!airLaunchWaitsFuel(a, base)) return;
  const reason = airLaunchWaitsHurt(a, base)
    ? 'is too damaged to fly: it launches when repaired'
    : 'is refuelling: it launches when full';
  hooks.showNotification?.(`${a.def.name} ${reason}`, REFUSED, 2500);
}

/**
 * Removes from the base's queue the first aircraft that can start, and returns it. Those that still wait keep their
 * places.
 */
export function takeNextLaunch(b: AirBase): Aircraft | null {
  const queue = b.deck.launchQueue;
  if (!queue) return null;
  let place = 0;
  while (place < queue.length) {
    const a = getLivingAircraft(queue[place]);
    const isHere = a?.state === 'docked' && a.flight.deckPhase === 'parked' && a.homeBaseId === b.id;
    if (isHere && airLaunchWaitsFuel(a, b)) {
      place++;
      continue;
    }
    queue.splice(place, 1);
    if (isHere) return a;
  }
  return null;
}

// ---------------------------------------------------------------- in the air

/** Puts the aircraft into the air, idle. */
export function leaveBase(a: Aircraft): void {
  a.state = 'idle';
  a.flight.deckPhase = null;
  a.flight.deckSlot = null;
  a.flight.deckT = 0;
  a.flight.launchFrom = null;
  a.ammoReloadTimer = 0;
  a.vx = 0;
  a.vy = 0;
}

/** Gives the aircraft the order that it took off with; without one it flies to (x, y) and waits there. */
export function flyLaunchOrder(a: Aircraft, x: number, y: number): void {
  const order = a.flight.pendingOrder;
  a.flight.pendingOrder = null;
  if (!order || !startOrder(a, order)) waitAt(a, x, y);
  // With `playerOrder` set, an aircraft on patrol would ignore enemies.
  if (order?.playerOrder && a.state !== 'patrol') a.order.playerOrder = true;
}

/** Starts the order and keeps the orders queued behind it. False when its target is gone. */
function startOrder(a: Aircraft, order: LaunchOrder): boolean {
  switch (order.kind) {
    case 'move':
      issueMove(a, order.x, order.y, false, 'legs');
      return true;
    case 'attack': {
      const target = getById(order.id);
      if (!target || target.dead) return false;
      issueAttack(a, order.id, false, 'legs');
      return true;
    }
    case 'patrol':
      setPatrol(a, order.x, order.y, 'legs');
      return true;
    case 'attackground':
      issueMove(a, order.x, order.y, false, 'legs');
      a.state = 'attackground';
      a.order.attackGroundX = order.x;
      a.order.attackGroundY = order.y;
      return true;
    case 'mission':
      airStartMission(a, order);
      return true;
    case 'carpet':
      issueCarpetRun(a, order.cx, order.cy, order.ang, 'legs');
      return true;
  }
}

/** Sends the aircraft to wait at (x, y). An early-warning aircraft doesn't make that point its station. */
function waitAt(a: Aircraft, x: number, y: number): void {
  a.flight.awacsAuto = true;
  issueMove(a, x, y, false, 'legs');
  a.flight.awacsAuto = false;
}
