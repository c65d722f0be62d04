import { carrierWingScan } from '../../match/air/bases';
import { flyLaunchOrder } from '../../match/air/launch-queue';
import { isComingFor } from '../../match/movement/boarding';
import { findLeg, startQueuedLeg } from '../../match/movement/patrol';
import { dropRoute, routeEnded } from '../../match/movement/route';
import { isKeptOff, waypointReach } from '../../match/movement/steering';
import { isInReach } from '../../match/orders/attacks';
import { forgetBoarding, forgetParticulars } from '../../match/orders/moves';
import { type Entity, getById, isAircraft, type Unit } from '../../match/world/entity';
import { distSq } from '../../match/world/geometry';
import { getOil, setOil } from '../../match/world/oil';
import type { Point } from '../../match/world/records/geometry';
import type { SentRecord } from '../../match/world/records/guest-records';
import { field, match, selection } from '../../match/world/state';
import { UDEF } from '../../match/world/units';
import { amount } from '../checks';
import { machine } from '../hooks';
import type { CmdMessage } from '../messages';
import { following } from '../net';
import type { OrderUnderWay } from '../records/orders';
import type { SentSnapshot } from '../wire/snapshot';
import { guestNotes } from './notes';
import { mpApplyRecord } from './reconcile';

/*
 * A guest shows its player's orders at once. The next snapshots don't know of the order yet and must not undo it. So
 * they don't change what the order has changed here, until a snapshot shows the outcome.
 */

/** Call this for every order that is sent. */
export function mpNoteGuestOrder(message: CmdMessage, paid: number): void {
  const number = message.cmdId!;
  const addressees = addresseesOf(message);
  for (const one of addressees) guestNotes(one).mpOrder = number;
  following.mpOrders.set(number, {
    message,
    addressees,
    paid,
    sentAt: Number.POSITIVE_INFINITY,
    doneAt: Number.POSITIVE_INFINITY,
    isRefused: false,
  });
}

/** The members of an order that name its units and buildings. */
const NAMING = ['unitIds', 'launcherIds', 'buildingId', 'hawkId', 'baseId', 'carrierId'] as const;

type Named = { readonly action: string } & {
  readonly [member in (typeof NAMING)[number]]?: number | readonly number[];
};

function addresseesOf(order: Named): Entity[] {
  const ids = NAMING.flatMap((member) => order[member] ?? []);
  const named = ids.map(getById).filter((one) => one !== null);
  // An order whose name begins with `CARRIER_` may go to all aircraft of a base.
  return order.action.startsWith('CARRIER_') ? [...named, ...named.flatMap(carrierWingScan)] : named;
}

/** The host has dealt with an order, at moment `ht` of its clock. */
export function mpNoteAnswer(number: number, ht: number, isRefused: boolean): void {
  const order = following.mpOrders.get(number);
  if (!order) return;
  order.doneAt = ht;
  order.isRefused = isRefused;
  tickMarker(order);
}

/** From now on, the order's marker shows that the host has the order. */
function tickMarker({ message, addressees }: OrderUnderWay): void {
  const places: readonly Readonly<Point>[] = 'wx' in message ? [{ x: message.wx, y: message.wy }] : addressees;
  for (const effect of field.effects) {
    if (effect.type !== 'move_marker' || effect.mpAck !== undefined) continue;
    if (places.some(({ x, y }) => x === effect.x && y === effect.y)) effect.mpAck = effect.age;
  }
}

// ---------------------------------------------------------------- while it is under way

/** Whether an entity follows an order whose outcome no snapshot shows yet. */
export function mpIsOrdered(one: Entity): boolean {
  return following.mpOrders.has(guestNotes(one).mpOrder);
}

/** The oil that the player has already spent, but that the snapshots still count. */
export function mpPromisedOil(): number {
  let sum = 0;
  for (const { paid } of following.mpOrders.values()) sum += paid;
  return sum;
}

/**
 * An unanswered order that isn't repeated counts as lost after this many ms. A lost connection is noticed earlier: then
 * the order is kept, and sent again once the connection is back.
 */
export const LOST_MS = 3000;

/** Removes the orders whose outcome this snapshot shows, and lost ones. Returns the entities that followed them. */
export function mpSettleOrders(snapshot: SentSnapshot): Entity[] {
  const free: Entity[] = [];
  if (following.mpOrders.size === 0) return free;
  const told = new Set(snapshot.entities.map(({ id }) => id));
  const tellsOfSite = snapshot.entities.some(({ id, isBuilding }) => isBuilding && !getById(id));
  const tellsAll = snapshot.full === true || snapshot.reset === true;
  const tellsOf = ({ message, addressees }: OrderUnderWay) =>
    message.action === 'BUILD' ? tellsOfSite : addressees.every(({ id }) => told.has(id) || !getById(id));

  for (const [number, order] of following.mpOrders) {
    const isPast = following.mpLatestHt > order.doneAt;
    if (isPast) order.paid = 0;
    // A snapshot with the outcome may have been lost. So the order stays until new records of its entities have come.
    const isKnown = isPast && (tellsAll || order.isRefused || tellsOf(order));
    const isAwaited = following.mpPendingAcks.has(number) || machine.now() - order.sentAt < LOST_MS;
    if (isKnown || !isAwaited) free.push(...release(number, order));
  }
  return free;
}

function release(number: number, { addressees }: OrderUnderWay): Entity[] {
  following.mpOrders.delete(number);
  return addressees.filter((one) => guestNotes(one).mpOrder === number && getById(one.id) === one);
}

/** Undoes an order that the host has refused because of a pause: until the pause ends, no snapshot would correct it. */
export function mpTakeBack(number: number): void {
  const order = following.mpOrders.get(number);
  if (!order) return;
  setOil(match.localSide, getOil(match.localSide) + order.paid);
  // An old record must cause no effects and no announcements.
  const frame = { entry: { ht: 0, at: 0, ev: [], shown: {} }, feedback: { deq: [], born: [] } };
  for (const entity of release(number, order)) {
    const { mpSe } = guestNotes(entity);
    if (mpSe) mpApplyRecord(mpSe, frame);
    // No record tells which units hold their positions.
    if (order.message.action === 'HOLD' && !entity.isBuilding) entity.order.holdPos = null;
  }
}

// ---------------------------------------------------------------- routes

/** Updates the drawn route and the queued legs of one of this player's units. Only the host moves the unit. */
export function mpGuestOrderSync(unit: Unit, record: SentRecord): void {
  if (unit.dead) {
    dropRoute(unit);
    unit.order.waypoints = null;
    return;
  }
  // After take-off, an aircraft follows the order that it got on the ground.
  if (isAircraft(unit) && unit.flight.pendingOrder && unit.state !== 'docked')
    showWay(unit, () => flyLaunchOrder(unit, unit.x, unit.y));
  if (!mpIsOrdered(unit)) {
    forgetTheDone(unit);
    dropLegs(unit, record);
    if ((unit.state === 'idle' && unit.targetId === null) || firesFromHere(unit)) dropRoute(unit);
    if (unit.state === 'patrol' && unit.order.patrolB) turnWithHost(unit, record);
  }
  while (!routeEnded(unit) && hasPassed(unit, record)) unit.pathIdx++;
}

/** Whether the target is in reach: then the unit has stopped on the host and fires. */
function firesFromHere(unit: Unit): boolean {
  const target = unit.state === 'attacking' && !unit.def.fixedWing ? getById(unit.targetId) : null;
  return target !== null && !target.dead && isInReach(unit, target);
}

/** In these states, a unit no longer holds a position, fires at the ground or patrols. */
const NEW_TASKS: ReadonlySet<Unit['state']> = new Set(['moving', 'garrisoned', 'docked']);

/** Drops orders that the unit no longer follows on the host: they are done, or the seat's partner gave new ones. */
function forgetTheDone(unit: Unit): void {
  const { waitsFor } = unit.order;
  if (unit.state !== 'moving') forgetBoarding(unit);
  // No record tells which units wait for a transport. An idle unit counts as waiting while its transport is on the way.
  if (unit.state === 'idle' && waitsFor !== null) {
    unit.order.waitsFor = waitsFor;
    if (!isComingFor(unit)) {
      unit.order.waitsFor = null;
      unit.order.holdPos = null;
    }
  }
  if (NEW_TASKS.has(unit.state) || unit.returningToBase) forgetParticulars(unit);
  else if (unit.state === 'patrol') unit.order.holdPos = null;
}

/** Shows the patrol's route to the end point that the unit heads for on the host. */
function turnWithHost(unit: Unit, { pb }: SentRecord): void {
  const dir = pb === 1 ? -1 : 1;
  if (unit.order.patrolDir !== dir) dropRoute(unit);
  unit.order.patrolDir = dir;
  if (unit.path.length === 0 && unit.targetId === null) findLeg(unit);
}

/** Drops the queued legs that the unit has already begun on the host, and shows the route of the latest one. */
function dropLegs(unit: Unit, { wq, state }: SentRecord): void {
  // A fight moves the legs to `interrupted`. On a guest, nothing else would bring them back.
  const { order, interrupted } = unit;
  if (interrupted?.waypoints) {
    order.waypoints = [...(order.waypoints ?? []), ...interrupted.waypoints];
    interrupted.waypoints = null;
  }
  const { waypoints: legs } = order;
  const left = amount(wq);
  if (!legs || legs.length <= left) return;
  legs.splice(0, legs.length - left - 1);
  dropRoute(unit);
  // Routes are drawn only for selected units.
  const isShown = selection.selectedIds.has(unit.id) && (state === 'moving' || state === 'attacking');
  if (isShown) showWay(unit, () => startQueuedLeg(unit));
  else unit.order.waypoints = left > 0 ? legs.slice(1) : null;
}

/** Calls `setOff` only to get a route that can be drawn. The unit's state and target still come from the host. */
function showWay(unit: Unit, setOff: () => void): void {
  const { state, targetId } = unit;
  setOff();
  unit.state = state;
  unit.targetId = targetId;
}

/** Whether the unit has passed the next point of the route drawn here. Its route on the host may differ. */
function hasPassed(unit: Unit, at: Readonly<Point>): boolean {
  const { type, path, pathIdx } = unit;
  const next = path[pathIdx];
  const reach = waypointReach(UDEF[type], pathIdx === path.length - 1);
  if (distSq(at, next) < reach * reach || isKeptOff(unit, at)) return true;
  const last = path[pathIdx - 1];
  return last !== undefined && (at.x - next.x) * (next.x - last.x) + (at.y - next.y) * (next.y - last.y) > 0;
}
