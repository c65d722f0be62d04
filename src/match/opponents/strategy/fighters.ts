import type { Building, Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';

/** How much the enemy aircraft of a list threaten. */
export function _aiRapierThreatOf(units: readonly Unit[]): number {
  return pending('_aiRapierThreatOf', 0);
}

/** What is remembered of the air threat, given what is in sight now. */
export function _aiRapierThreatStep(prev: number, seen: number, dt: number): number {
  return pending('_aiRapierThreatStep', 0);
}

/** How many more Rapiers are wanted. */
export function _aiRapierWant(pDef: Readonly<Personality>, threat: number, count: number): number {
  return pending('_aiRapierWant', 0);
}

/** Whether production pauses to bank for a Rapier. */
export function _aiRapierSaveWant(pDef: Readonly<Personality>, threat: number, count: number, now: number): boolean {
  return pending('_aiRapierSaveWant', false);
}

/** The side's Rapiers, live and queued. */
export function _aiRapierCount(aiUnits: readonly Unit[], fields: readonly Building[]): number {
  return pending('_aiRapierCount', 0);
}
