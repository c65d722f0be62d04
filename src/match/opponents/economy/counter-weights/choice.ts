import type { Entity } from '../../../world/entity';
import type { Personality } from '../../../world/personalities';
import { random } from '../../../world/random';
import { UDEF, type UnitType } from '../../../world/units';
import { canAffordUnit } from '../../own';
import type { Directive } from '../../strategy/memory';
import type { Turn } from '../../turn';

import { queueUnit } from '../unit-orders';

/** The unit types among which a producer chooses, each with its weight. */
type WeightList = [type: UnitType, weight: number][];
export type WeightTable = readonly (readonly [type: UnitType, weight: number])[];

/** Picks a random unit type from a table, weighted by what the side prefers, and orders it. */
export function trainFrom(t: Turn, producer: Entity, table: WeightTable): boolean {
  const type = drawUnit(weigh(t, table));
  return !!type && order(t, producer, type);
}

/** A copy of a table, with the weights adjusted to what this side prefers. */
export function weigh(t: Turn, table: WeightTable): WeightList {
  const list: WeightList = table.map(([type, weight]) => [type, weight]);
  applyUnitWeightMults(list, t.pDef, t.directive);
  return list;
}

/** Scales a weight list in place by what the personality and the directive favour. A factor of 0 bans a unit. */
function applyUnitWeightMults(list: WeightList, pDef: Readonly<Personality>, directive: Directive | null): void {
  for (const row of list) {
    row[1] = Math.round(row[1] * (pDef.unitWeights[row[0]] ?? 1));
    row[1] = Math.round(row[1] * (directive?.unitWeightMult[row[0]] ?? 1));
  }
}

/** Picks a random type by weight; null if no type has any weight. */
export function drawUnit(list: WeightTable): UnitType | null {
  let sum = 0;
  for (const [, weight] of list) sum += weight;
  if (sum <= 0) return null;
  let rest = random() * sum;
  let last: UnitType | null = null;
  for (const [type, weight] of list) {
    if (weight <= 0) continue;
    last = type;
    rest -= weight;
    if (rest <= 0) break;
  }
  return last;
}

/** Orders a unit if the side can pay for it and the producer can take it. */
export function order(t: Turn, producer: Entity, type: UnitType): boolean {
  const { cost } = UDEF[type];
  return canAffordUnit(t, cost) && queueUnit(t, producer, type);
}

/** A weight that counts only under a condition. */
export function when(condition: boolean, weight: number): number {
  return condition ? weight : 0;
}
