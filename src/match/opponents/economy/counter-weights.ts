import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { AITick, Directive } from '../../world/records/opponents';
import type { UnitType } from '../../world/units';

/** What a producer may draw from, each type with its weight. */
export type WeightList = [type: UnitType, weight: number][];

/** Scales a weight list in place by what the personality and the directive favour. */
export function _applyUnitWeightMults(
  list: WeightList,
  pDef: Readonly<Personality>,
  directive: Directive | null,
): void {
  pending('_applyUnitWeightMults');
}

/** Draws and orders units at every producer with room, as an answer to what the enemy fields. */
export function trainCounterMix(t: AITick): void {
  pending('trainCounterMix');
}
