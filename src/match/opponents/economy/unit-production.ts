import type { Entity } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';
import type { UnitType } from '../../world/units';

/** Orders units at every producer. Runs every tick and minds its own clock. */
export function produceUnits(t: AITick): void {
  pending('produceUnits');
}

/** The only way a pass orders a unit: pays, and refuses without power, deck space or army room. */
export function _queueUnit(t: AITick, producer: Entity, type: UnitType, cost: number): boolean {
  return pending('_queueUnit', false);
}
