import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitType } from '../world/units';

/** What makes an Airfield or a carrier a base for aircraft. */
export interface AirBaseDef {
  /** Most aircraft it owns: in the air, parked and paid for. */
  capacity: number;
  deckSpots?: number;
  spots?: number;
  canTrain: readonly UnitType[];
  /** Seconds between two launches. */
  launchInterval: number;
  rearmPerSec: number;
  /** Seconds to fill an empty tank. */
  refuelSec?: number;
  /** Seconds between two repair steps, and what one brings and costs. */
  repairEvery: number;
  repairHp: number;
  repairOil: number;
  /** Share of the hit points below which an aircraft is sent home. */
  returnHp: number;
}

/** The wing of a base in numbers. */
export interface WingCounts {
  capacity: number;
  total: number;
  docked: number;
  ready: number;
  servicing: number;
  airborne: number;
  queued: number;
}

/** The base block of an entity, or null. */
export function airBaseDef(e: Entity): AirBaseDef | null {
  return pending('airBaseDef', null);
}

/** The same, looking for a carrier's first. */
export function carrierDef(e: Entity): AirBaseDef | null {
  return pending('carrierDef', null);
}

/** An Airfield or a carrier. */
export function isAirBase(e: Entity): boolean {
  return pending('isAirBase', false);
}

/** Takes an entity or a unit type. */
export function isFixedWing(u: Entity | string | null | undefined): boolean {
  return pending('isFixedWing', false);
}

export function carrierCounts(c: Entity): WingCounts {
  return pending('carrierCounts', {
    capacity: 0,
    total: 0,
    docked: 0,
    ready: 0,
    servicing: 0,
    airborne: 0,
    queued: 0,
  });
}

/** The lowest free parking place of the base, or -1; `air` is this frame's list of air units. */
export function carrierFreeSlot(c: Entity, air: readonly Unit[] | null = null): number {
  return pending('carrierFreeSlot', -1);
}

/** The living aircraft of the base's own side that are based on it, in the air or parked. */
export function carrierWingScan(c: Entity): Unit[] {
  return pending('carrierWingScan', []);
}

/** The base that the aircraft belongs to, while that stands and is of its side. */
export function carrierHomeFor(a: Unit): Entity | null {
  return pending('carrierHomeFor', null);
}

/** Parks the aircraft on that place. */
export function carrierDock(a: Unit, c: Entity, slot: number): void {
  pending('carrierDock');
}

/** Docked out of sight, below the deck. */
export { carrierInHangar } from '../world/rules';

/** The word for what the aircraft is doing. */
export function airStatus(a: Unit): string {
  return pending('airStatus', '');
}

/** Every base's step, after the units have moved. */
export function carrierFrame(dt: number): void {
  pending('carrierFrame');
}
