import type { Building, Entity } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AIState, AITick, CapCount, CapCountKey } from '../../world/records/opponents';
import type { UnitType } from '../../world/units';

/** Orders units at every producer. Runs every tick and minds its own clock. */
export function produceUnits(t: AITick): void {
  pending('produceUnits');
}

/** The only way a pass orders a unit: pays, and refuses without power, deck space or army room. */
export function _queueUnit(t: AITick, producer: Entity, type: UnitType, cost: number): boolean {
  return pending('_queueUnit', false);
}

/** Counts the live and queued units of a capped kind; `pred` is asked with a record that has only a type. */
export function _aiCapCount(
  st: AIState,
  key: CapCountKey,
  live: number,
  buildings: readonly Building[],
  pred: (unit: { type: UnitType }) => boolean,
): CapCount {
  return pending('_aiCapCount', { owned: live, dropped: false, have: () => live, record: () => {} });
}
