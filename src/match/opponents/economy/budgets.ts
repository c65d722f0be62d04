import { pending } from '../../world/pending';
import type { Personality } from '../../world/personalities';
import type { DeterrentNeed, Phase } from '../../world/records/opponents';

/** How many buildings each tier may start in one build check. */
export interface TierBudgets {
  boost: number;
  econ: number;
  prod: number;
  def: number;
  spec: number;
}

/** The budgets for a phase and a bank. */
export function _aiTierBudgets(phase: Phase, oil: number, pDef: Readonly<Personality>): TierBudgets {
  return pending('_aiTierBudgets', { boost: 0, econ: 1, prod: 1, def: 1, spec: 0 });
}

/** The budgets of a side that saves for something: its economy still grows, the rest waits. */
export function _aiFreezeBudgets(): TierBudgets {
  return pending('_aiFreezeBudgets', { boost: 0, econ: 1, prod: 0, def: 0, spec: 0 });
}

/** The defence slots that the bank can pay for. */
export function _aiAffordableSlots(slots: number, oil: number, unitCost: number): number {
  return pending('_aiAffordableSlots', slots);
}

/** The next step toward the deterrent, given one level for each launcher the side owns. */
export function _aiDeterrentNeed(
  levels: readonly number[],
  buildCost: number,
  upgradeCost: number,
  nukeCost: number,
  launcherAllowed: boolean,
  nukeAllowed: boolean,
  want: number,
): DeterrentNeed | null {
  return pending('_aiDeterrentNeed', null);
}
