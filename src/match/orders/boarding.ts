import { crossTerrainTarget } from '../movement/path/terrain-bodies';
import { BDEF } from '../world/buildings';
import { type Building, type Entity, getById, type Unit } from '../world/entity';
import { distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import type { CargoType, UnitOrder } from '../world/records/unit-order';
import { isAISlot } from '../world/seats';
import { field } from '../world/state';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../world/type-sets';
import { UDEF } from '../world/units';
import { haltUnit, issueMove } from './moves';

/* Sends units into bunkers, and sends transports to pick units up. The units get in on arrival. */

/** Sends the nearest soldiers to a bunker, as many as it has free places; returns all that are on their way. */
export function sendToBunker(soldiers: readonly Unit[], bunker: Building): Unit[] {
  const isComing = (e: Entity) => isOnWayInto(e, bunker);
  const taken = (bunker.garrisoned?.length ?? 0) + field.entities.filter(isComing).length;
  const free = Math.max(0, (BDEF[bunker.type].garrisonCap ?? 0) - taken);

  const fit = soldiers.filter((unit) => FOOT_SOLDIERS.has(unit.type) && unit.state !== 'garrisoned');
  const coming = fit.filter(isComing);
  const waiting = fit.filter((soldier) => !isComing(soldier));
  const sent = waiting.sort((a, b) => distSq(a, bunker) - distSq(b, bunker)).slice(0, free);
  for (const soldier of sent) {
    soldier.order.garrisonTarget = bunker.id;
    issueMove(soldier, bunker.x, bunker.y);
    soldier.order.pressesOn = true;
  }
  return [...coming, ...sent];
}

/** Whether an entity is on its way into this bunker or transport. */
export function isOnWayInto(e: Entity, host: Entity): boolean {
  return !e.dead && e.order?.garrisonTarget === host.id && e.state === 'moving';
}

/** A unit can board a transport within this distance, in px between their centres. */
export const BOARDING_REACH = 4 * TILE;
/** A unit waits where it is if the transport will stop within this many px of it. Otherwise, it goes to that place. */
const WAITS_WITHIN = 2 * TILE;

/**
 * Sends a transport to the first of the passengers, to take as many as it has room for; returns the units that it will
 * take. Skips passengers that other transports are about to take, unless no others are left.
 */
export function sendToFetch(transport: Unit, passengers: readonly Unit[], kind: CargoType): Unit[] {
  if (carriesOther(transport, kind)) return [];
  const fit = passengers.filter((unit) => unit.state !== 'garrisoned' && cargoTypeOf(unit) === kind);
  const taken = takenByOthers(transport);
  const waiting = fit.filter(({ id }) => !taken.has(id));
  const free = waiting.length > 0 ? waiting : fit;
  const fetched = free.filter((unit) => getsTo(unit, free[0])).slice(0, freePlaces(transport, kind));
  transport.order.loadTargets = fetched.map(({ id }) => id);
  transport.order.loadType = kind;
  const [first] = fetched;
  if (!first) return fetched;
  issueMove(transport, first.x, first.y);
  transport.order.pressesOn = true;
  for (const unit of fetched) {
    if (distSq(unit, first) <= WAITS_WITHIN ** 2) {
      waitFor(transport, unit);
      continue;
    }
    unit.order.garrisonTarget = transport.id;
    issueMove(unit, first.x, first.y, true);
    unit.order.pressesOn = true;
  }
  return fetched;
}

/** Whether a passenger can get into a transport that lands beside the first one: no shore may lie in between. */
function getsTo(unit: Unit, first: Unit): boolean {
  return distSq(unit, first) <= BOARDING_REACH ** 2 || !crossTerrainTarget(unit, first.x, first.y);
}

/** Makes a unit wait where it is until the transport comes for it. */
export function waitFor(transport: Unit, unit: Unit): void {
  haltUnit(unit, true);
  unit.order.waitsFor = transport.id;
}

/** Whether the unit still waits for a transport: any other order clears its `holdPos`. */
export function isWaiting({ order }: Unit): boolean {
  return order.waitsFor !== null && order.holdPos !== null;
}

/**
 * Whether any unit is still on its way to the place where the transport is now. Units that go to a place which the
 * transport has left don't count. Call this rarely, since it looks at every entity.
 */
export function hasLatecomers(transport: Unit): boolean {
  return field.entities.some((e) => isOnWayInto(e, transport) && leadsTo(e.order, transport));
}

function leadsTo(order: UnitOrder | null, { x, y }: Unit): boolean {
  if (!order || order.pathGoalX === null || order.pathGoalY === null) return false;
  const end = { x: (order.pathGoalX + 0.5) * TILE, y: (order.pathGoalY + 0.5) * TILE };
  return distSq(end, { x, y }) <= BOARDING_REACH ** 2;
}

/** The units that other transports are coming for, and those on their way into another transport or a bunker. */
export function takenByOthers(transport: Unit): Set<number> {
  const ids = new Set<number>();
  for (const e of field.entities) {
    if (e.isBuilding || e.dead || e === transport) continue;
    for (const id of e.order.loadTargets ?? []) ids.add(id);
    const host = e.state === 'moving' ? getById(e.order.garrisonTarget) : null;
    if (host && !host.dead && host !== transport) ids.add(e.id);
  }
  return ids;
}

/** The kind of cargo that the unit is; null if no transport can carry it. */
export function cargoTypeOf(unit: Unit): CargoType | null {
  if (FOOT_SOLDIERS.has(unit.type)) return 'infantry';
  return unit.moveType === 'land' ? 'vehicle' : null;
}

/** Soldiers and vehicles never share a transport. */
export function carriesOther(transport: Unit, kind: CargoType): boolean {
  return !!transport.cargo?.length && transport.cargoType !== kind;
}

/** How many more units of a kind a transport can take. */
export function freePlaces({ type, cargo }: Unit, kind: CargoType): number {
  const { carryCapInf = 0, carryCapVeh = 0 } = UDEF[type];
  return Math.max(0, (kind === 'infantry' ? carryCapInf : carryCapVeh) - (cargo?.length ?? 0));
}

export function isTransport({ type }: Unit): boolean {
  return TRANSPORT_TYPES.has(type);
}

/** Whether a transport is bringing troops to their target. It then neither chases enemies nor fights back. */
export function transportDelivering(e: Entity): boolean {
  if (e.isBuilding || !TRANSPORT_TYPES.has(e.type) || !e.cargo?.length) return false;
  return e.state === 'moving' || (e.state === 'idle' && isAISlot(e.side));
}
