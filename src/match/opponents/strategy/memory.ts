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
  /** The penalty at match second `t`. It fades from then on. */
  penalty: number;
  t: number;
  /** Only for `missile_blitz`: how often it has been chosen since the side last had a launcher. */
  fruitless: number;
}

/** The figures at the start of a strategy. The strategy is judged by how they have changed. */
export interface StrategyBase {
  name: StrategyKey;
  killed0: number;
  lost0: number;
  derricks0: number;
}

/** What an opponent's strategist remembers. Moments are match seconds, `analystTimer` counts seconds. */
export type Strategy = ReturnType<typeof freshStrategy>;

export function freshStrategy() {
  return {
    // The plan
    directive: null as Directive | null,
    analystTimer: randomBetween(0, 20),
    /** The strategist has run at least once. */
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
    /** At each of the last checks: the value lost so far, in oil, and the number of derricks. */
    crisisRing: [] as { lost: number; derricks: number }[],
    crisisPrevThreat: 0,

    // Which rival to attack
    valueLostTo: new Map<SideKey, number>(),
    lastLossBy: null as SideKey | null,
    lastLossAt: NEVER,
    /** The value, in oil, of each rival's units that this side has destroyed. */
    armyKilledOf: new Map<SideKey, number>(),
    focusSide: null as SideKey | null,
    /** By rival: `valueLostTo` at the last choice of `focusSide`, and how much the rival has hurt the side lately. */
    focusLostPrev: new Map<SideKey, number>(),
    focusHurt: new Map<SideKey, number>(),
    /** Copies of `armyKilledOf` from the last checks, the oldest first. */
    punishRing: [] as Map<SideKey, number>[],
    /** A rival whose army has just been destroyed: until `punishUntil`, one wave may attack it at once. */
    punishSide: null as SideKey | null,
    punishUntil: NEVER,
    lastPunishT: NEVER,

    // Carriers and large bombers
    /** By the carrier's id: whether it has fallen back because of damage, and when its aircraft may strike next. */
    carrierFallback: new Map<number, boolean>(),
    carrierStrikeAt: new Map<number, number>(),
    /** When the B-120 bombers may strike next. */
    b120StrikeAt: NEVER,
    b120HoldLog: NEVER,
    /** When the B-2 bombers may strike next. */
    b2StrikeAt: NEVER,
  };
}
