import type { BuildingType } from '../../world/buildings';
import type { UnitType } from '../../world/units';
import type { Turn } from '../turn';
import type { BudgetTier, Directive } from './memory';

/** A side strategy can't push the budget multipliers of the main one out of this range. */
const AI_BUDGET_MULT_MIN = 0.3;
const AI_BUDGET_MULT_MAX = 3.0;

const TIERS: readonly BudgetTier[] = ['econ', 'prod', 'def', 'spec'];

/** The current plan; null if there is none or it has expired. */
export function liveDirective({ now, strategy }: Turn): Directive | null {
  return strategy.directive && now < strategy.directive.expires ? strategy.directive : null;
}

/**
 * Keeps the number of buildings that a strategy asks for while that strategy is chosen again and again. If the number
 * were calculated each time, it would grow with every finished building and never be reached.
 */
export function aiOverrideLatch(t: Turn, strategy: string, key: BuildingType, target: number): number {
  const id = `${strategy}.${key}`;
  const latched = t.strategy.overrideLatch.get(id) ?? t.strategy.overrideLatchPrev?.get(id) ?? target;
  t.strategy.overrideLatch.set(id, latched);
  return latched;
}

/**
 * Adds a side strategy to the main plan. The side strategy never holds the army back, sets aggression or forces a
 * nuclear strike.
 */
export function aiMergeDirective(main: Directive, extra: Directive | null): Directive {
  if (!extra) return main;
  const merged: Directive = {
    ...main,
    sideStrategy: extra.strategy === 'survival' ? undefined : extra.strategy,
    budgetMult: {},
    buildOverrides: { ...main.buildOverrides },
    unitWeightMult: { ...main.unitWeightMult },
  };
  for (const tier of TIERS) {
    merged.budgetMult[tier] = clampBudget((main.budgetMult[tier] ?? 1) * (extra.budgetMult[tier] ?? 1));
  }
  for (const [type, count] of Object.entries(extra.buildOverrides) as [BuildingType, number][]) {
    merged.buildOverrides[type] = Math.max(merged.buildOverrides[type] ?? 0, count);
  }
  for (const [type, mult] of Object.entries(extra.unitWeightMult) as [UnitType, number][]) {
    merged.unitWeightMult[type] = (merged.unitWeightMult[type] ?? 1) * mult;
  }
  if (extra.huntLaunchers) merged.huntLaunchers = true;
  return merged;
}

/** A multiplier of 0 switches a tier off, so it stays 0. */
function clampBudget(mult: number): number {
  return mult === 0 ? 0 : Math.min(AI_BUDGET_MULT_MAX, Math.max(AI_BUDGET_MULT_MIN, mult));
}
