import type { Building, Entity, Unit } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { AIState, Phase } from '../../world/records/opponents';

/** The match second from which a personality thinks of a carrier; Infinity is never. */
export function _aiCarrierRollAt(pDef: Readonly<Personality>, rand: () => number): number {
  return pending('_aiCarrierRollAt', Number.POSITIVE_INFINITY);
}

/** The same after an evolving opponent has climbed; never earlier than before. */
export function _aiCarrierReroll(prev: number, pDef: Readonly<Personality>, rand: () => number): number {
  return pending('_aiCarrierReroll', Number.POSITIVE_INFINITY);
}

/** Whether a unit is a carrier. */
export function _aiIsCarrierUnit(u: { type: string } | null | undefined): boolean {
  return pending('_aiIsCarrierUnit', false);
}

/** The ships and carriers among some enemy units. */
export function _aiCarrierEnemyNavy(side: SideKey, list: readonly Unit[]): { ships: number; carriers: number } {
  return pending('_aiCarrierEnemyNavy', { ships: 0, carriers: 0 });
}

/** What to do about a carrier now. */
export function _aiCarrierPlan(
  st: AIState,
  pDef: Readonly<Personality>,
  now: number,
  phase: Phase,
  derricks: number,
  docks: readonly Building[],
  aiUnits: readonly Unit[],
  islandMaps: boolean,
  side: SideKey,
  list: readonly Unit[],
  reserve?: number,
  hasRoom?: (carrier: Unit) => boolean,
): 'none' | 'save' | 'buy' {
  return pending('_aiCarrierPlan', 'none');
}

/** The finished derricks and platforms in a list. */
export function _aiCarrierOilCount(buildings: readonly Building[]): number {
  return pending('_aiCarrierOilCount', 0);
}

/** The dock to build a carrier at. */
export function _aiCarrierDock(docks: readonly Building[]): Building | null {
  return pending('_aiCarrierDock', null);
}

/** Orders fighters for the carriers' wings; answers how many. */
export function _aiCarrierFill(
  carriers: readonly Unit[],
  canQueue: (carrier: Unit) => boolean,
  afford: (cost: number) => boolean,
  cost: number,
  queue: (carrier: Entity) => boolean,
): number {
  return pending('_aiCarrierFill', 0);
}
