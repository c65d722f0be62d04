import { airBaseDef, isFixedWing } from '../air/bases';
import { airTrainSideCancel } from '../air/missions';
import { carrierCanQueue } from '../air/wing-places';
import { BDEF } from '../world/buildings';
import type { Entity } from '../world/entity';
import { getOil, payOil } from '../world/oil';
import type { Refusal } from '../world/records/orders';
import { UDEF, type UnitType } from '../world/units';

/* Orders to train units in a factory or on a carrier. Each unit is paid for when it joins the queue. */

/** The most units in one building's queue; a carrier's is limited by its deck. */
export const QUEUE_MAX = 15;
/** The share paid back for a unit already in production; units that still wait are paid back in full. */
export const STARTED_SHARE = 0.75;

/** Pays for a unit and puts it in the queue. Returns null if that worked, else the reason for the refusal. */
export function orderUnit(producer: Entity, type: UnitType): Refusal | null {
  const refusal = trainingRefusal(producer, type);
  if (refusal) return refusal;
  payOil(producer.side, UDEF[type].cost);
  producer.trainQueue.push(type);
  return null;
}

/** Why the producer can't train another unit of the type now; null if it can. */
function trainingRefusal(producer: Entity, type: UnitType): Refusal | null {
  if (!trainableTypes(producer).includes(type)) return {};
  if (!hasQueueRoom(producer, type)) return { code: 'queue' };
  if (producer.constructing) return { code: 'busy' };
  if (lacksPower(producer)) return { code: 'power' };
  return getOil(producer.side) < UDEF[type].cost ? { code: 'oil' } : null;
}

function trainableTypes(producer: Entity): readonly UnitType[] {
  return (producer.isBuilding ? BDEF[producer.type].canTrain : producer.def.carrier?.canTrain) ?? [];
}

/**
 * Whether the queue has room for another unit when `extra` more are already ordered. A jet also needs a parking place.
 */
export function hasQueueRoom(producer: Entity, type: UnitType, extra = 0): boolean {
  if (producer.isBuilding && producer.trainQueue.length + extra >= QUEUE_MAX) return false;
  return !isFixedWing(type) || !airBaseDef(producer) || carrierCanQueue(producer, extra);
}

/** Whether production stands still because the building has no power. */
export function lacksPower(producer: Entity): boolean {
  return producer.isBuilding && BDEF[producer.type].needsPower === true && !producer.powered;
}

/**
 * Removes a unit of the type from the queue and pays it back. `slot` may come from an older state of the queue. Since
 * then, the unit can only have moved toward the front, so the search goes in that direction.
 */
export function cancelUnit(producer: Entity, type: UnitType, slot: number): Refusal | null {
  const at = producer.trainQueue.lastIndexOf(type, Math.max(0, slot));
  if (at < 0) return {};
  airTrainSideCancel(producer, at);
  producer.trainQueue.splice(at, 1);
  if (at === 0) producer.trainTimer = 0;
  payOil(producer.side, -trainRefund(type, at));
  return null;
}

/** What cancelling the unit at place `slot` of a queue pays back; the unit at place 0 is already in production. */
export function trainRefund(type: UnitType, slot: number): number {
  const cost = UDEF[type]?.cost ?? 0;
  return slot === 0 ? Math.floor(cost * STARTED_SHARE) : cost;
}
