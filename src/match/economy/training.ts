import { airBaseDef, isFixedWing } from '../air/bases';
import { airTrainSideCancel } from '../air/missions';
import { carrierCanQueue } from '../air/wing-places';
import { BDEF } from '../world/buildings';
import type { Entity } from '../world/entity';
import { getOil, payOil } from '../world/oil';
import type { Refusal } from '../world/records/orders';
import { UDEF, type UnitType } from '../world/units';

/* What a factory or a carrier is told to train. Each unit is paid for as it joins the queue. */

/** The most units in one building's queue; a carrier's is limited by its deck. */
export const QUEUE_MAX = 15;
/** The share paid back for a unit already in production; units that still wait are paid back in full. */
export const STARTED_SHARE = 0.75;

/** Pays for a unit and puts it in the queue; null when that is done, else why not. */
export function orderUnit(producer: Entity, type: UnitType): Refusal | null {
  const refusal = trainingRefusal(producer, type);
  if (refusal) return refusal;
  payOil(producer.side, UDEF[type].cost);
  producer.trainQueue.push(type);
  return null;
}

/** Why the producer would not train another unit of the type now; null when it would. */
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

/** The queue takes another unit, with `extra` more already ordered; a jet also needs a parking place. */
export function hasQueueRoom(producer: Entity, type: UnitType, extra = 0): boolean {
  if (producer.isBuilding && producer.trainQueue.length + extra >= QUEUE_MAX) return false;
  return !isFixedWing(type) || !airBaseDef(producer) || carrierCanQueue(producer, extra);
}

/** Without power, production stands still. */
export function lacksPower(producer: Entity): boolean {
  return producer.isBuilding && BDEF[producer.type].needsPower === true && !producer.powered;
}

/**
 * Takes a unit of the type back out of the queue and pays it back. The player may have picked the slot from an older
 * queue: since then the unit can only have come nearer to the front.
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

/** What cancelling that slot of a train queue pays back; slot 0 is in production. */
export function trainRefund(type: UnitType, slot: number): number {
  const cost = UDEF[type]?.cost ?? 0;
  return slot === 0 ? Math.floor(cost * STARTED_SHARE) : cost;
}
