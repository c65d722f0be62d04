import type { BuildingType } from '../../world/buildings';
import { NEVER } from '../../world/entity-fields';
import type { SideKey } from '../../world/match-setup';
import type { StrategyKey } from '../../world/personalities';
import { randomBetween } from '../../world/random';
import type { UnitType } from '../../world/units';

export type BudgetTier = 'econ' | 'prod' | 'def' | 'spec';

/** What the strategist asks of a computer opponent until `expires`. */
export interface Directive {
  strategy: StrategyKey | 'survival';
  /** Multipliers of the spending tiers; 1 when absent. */
  budgetMult: { [tier in BudgetTier]?: number };
  /** The least number of buildings of a type to aim for. */
  buildOverrides: { [type in BuildingType]?: number };
  /** Multipliers of production weights; 1 when absent. */
  unitWeightMult: { [type in UnitType]?: number };
  attackHold: boolean;
  /** 0 to 1; null doesn't change the aggression. */
  aggressionOverride: number | null;
  forceNuke: boolean;
  expires: number;
  huntLaunchers?: boolean;
  /** A wave of this size may leave, even if the usual minimum is larger. */
  minWaveOverride?: number;
  sideStrategy?: StrategyKey;
  focusSide?: SideKey | null;
}

export interface LedgerEntry {
  penalty: number;
  t: number;
  fruitless: number;
}

/** The figures at the start of a strategy. The strategy is judged by how they have changed. */
export interface StrategyBase {
  name: StrategyKey;
  killed0: number;
  lost0: number;
  derricks0: number;
}

/** What an opponent's strategist remembers. */
export type Strategy = ReturnType<typeof freshStrategy>;

export function freshStrategy() {
  return {
    // The plan
    directive: null as Directive | null,
    analystTimer: randomBetween(0, 20),
    analystFirstRun: false,
    lastAnalystRun: NEVER,
    analystLastBldCount: null as number | null,
    /** The numbers of buildings that strategies asked for in the latest analysis, and in the one before it. */
    overrideLatch: new Map<string, number>(),
    overrideLatchPrev: null as Map<string, number> | null,
    stratLedger: new Map<StrategyKey, LedgerEntry>(),
    stratBase: null as StrategyBase | null,

    // Signs that the side is losing
    survivalLastUnits: null as number | null,
    survivalCount: 0,
    peakDerricks: 0,
    prevBuildingsSeen: null as number | null,
    crisisRing: [] as { lost: number; derricks: number }[],
    crisisPrevThreat: 0,

    // Which rival to attack
    valueLostTo: new Map<SideKey, number>(),
    lastLossBy: null as SideKey | null,
    lastLossAt: NEVER,
    armyKilledOf: new Map<SideKey, number>(),
    focusSide: null as SideKey | null,
    focusLostPrev: new Map<SideKey, number>(),
    focusHurt: new Map<SideKey, number>(),
    punishRing: [] as Map<SideKey, number>[],
    /** A rival whose army has just been destroyed: until `punishUntil`, one wave may attack it at once. */
    punishSide: null as SideKey | null,
    punishUntil: NEVER,
    lastPunishT: NEVER,

    // Carriers and large bombers
    carrierFallback: new Map<number, boolean>(),
    carrierStrikeAt: new Map<number, number>(),
    b120StrikeAt: NEVER,
    b120HoldLog: NEVER,
    b2StrikeAt: NEVER,
  };
}
