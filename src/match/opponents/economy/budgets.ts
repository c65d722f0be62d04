import { SILO_REACH_LEVEL, SILO_WARHEAD_LEVEL } from '../../world/buildings';
import type { Personality } from '../../world/personalities';
import type { Phase } from '../turn';
import type { DeterrentNeed } from './memory';

/** How many buildings each tier may start in one build check. */
interface TierBudgets {
  econ: number;
  prod: number;
  def: number;
  spec: number;
}

/** A tier may start one more building for each of these amounts that the oil exceeds, so that no oil piles up. */
const BOOST_BANKS = [800, 1500, 3000, 5000] as const;

/**
 * The budgets for a phase and an amount of oil. The profile scales the phase's part, but not the extra for much oil.
 */
export function aiTierBudgets(phase: Phase, oil: number, pDef: Readonly<Personality>): TierBudgets {
  const boost = BOOST_BANKS.filter((bank) => oil > bank).length;
  const slots = (base: number, taste: number) => Math.max(1, Math.round(base * taste)) + boost;
  return {
    econ: slots(phase === 3 ? 3 : 2, pDef.econMult),
    prod: slots(phase, pDef.prodMult),
    def: slots(phase, pDef.defMult),
    spec: phase >= 2 ? 1 + Math.min(boost, 1) : 0,
  };
}

/** The budgets of a side that saves for something: its economy still grows, the rest waits. */
export function aiFreezeBudgets(): TierBudgets {
  return { econ: 1, prod: 0, def: 0, spec: 0 };
}

/** The defence slots that the side can pay for, but never fewer than one. */
export function aiAffordableSlots(slots: number, oil: number, unitCost: number): number {
  return unitCost > 0 ? Math.max(1, Math.min(slots, Math.floor(oil / unitCost))) : slots;
}

/** The next step toward the deterrent, given the levels of the side's launchers. */
export function aiDeterrentNeed(
  levels: readonly number[],
  buildCost: number,
  upgradeCost: number,
  nukeCost: number,
  launcherAllowed: boolean,
  nukeAllowed: boolean,
  want: number,
): DeterrentNeed | null {
  const wanted = want > 0 ? want : 1;
  const unarmed = levels.filter((level) => level < SILO_WARHEAD_LEVEL);
  if (levels.length - unarmed.length >= wanted) return null;
  if (unarmed.length === 0) return launcherAllowed ? { goal: 'DETERRENT_BUILD', cost: buildCost } : null;
  if (unarmed.some((level) => level < SILO_REACH_LEVEL)) return { goal: 'DETERRENT_REACH', cost: upgradeCost };
  return nukeAllowed ? { goal: 'DETERRENT_NUKE', cost: nukeCost } : null;
}
