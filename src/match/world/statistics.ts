import type { Entity } from './entity';
import type { SeatKey, SideKey } from './match-setup';
import { perSeat, sides } from './state';
import { areAllies } from './teams';
import { FOOT_SOLDIERS } from './type-sets';
import { UDEF, type UnitType } from './units';

/** How a side stood at one moment. */
export interface HistorySample {
  /** Game time in whole seconds. */
  t: number;
  units: number;
  buildings: number;
  oil: number;
  kills: number;
  losses: number;
  earned: number;
  /** Price of the army. */
  value: number;
  /** Oil a second since the previous sample. */
  income: number;
}

/** What a side has done in the match. */
export interface SideStats {
  unitsKilled: number;
  unitsLost: number;
  buildingsDestroyed: number;
  buildingsLost: number;
  valueKilled: number;
  valueLost: number;
  killedAircraft: number;
  killedShips: number;
  damageDealt: number;
  damageTaken: number;
  totalOilEarned: number;
  /** Refunds are subtracted. */
  oilSpent: number;
  buildingsBuilt: number;
  upgradesDone: number;
  researchDone: number;
  unitsBuilt: number;
  trainedInfantry: number;
  trainedVehicles: number;
  trainedAircraft: number;
  trainedShips: number;
  trainedExperimental: number;
  /** Conventional silo launches. */
  missilesFired: number;
  nukesFired: number;
  tacticalFired: number;
  peakUnits: number;
  peakBuildings: number;
  peakArmyValue: number;
  peakIncome: number;
  /** Game time in whole seconds at which the side was eliminated; 0 while it plays. */
  eliminatedAt: number;
  history: HistorySample[];
}

export type GameStats = Record<SeatKey, SideStats> & {
  /** Counted for the player at this machine. */
  shared: { mouseClicks: number; hotkeysUsed: number };
  /** Game time of the next sample. */
  historyNext?: number;
};

/** Empty statistics for a new match. */
export function newGameStats(): GameStats {
  return { ...perSeat(newSideStats), shared: { mouseClicks: 0, hotkeysUsed: 0 } };
}

export function newSideStats(): SideStats {
  return {
    unitsKilled: 0,
    unitsLost: 0,
    buildingsDestroyed: 0,
    buildingsLost: 0,
    valueKilled: 0,
    valueLost: 0,
    killedAircraft: 0,
    killedShips: 0,
    damageDealt: 0,
    damageTaken: 0,
    totalOilEarned: 0,
    oilSpent: 0,
    buildingsBuilt: 0,
    upgradesDone: 0,
    researchDone: 0,
    unitsBuilt: 0,
    trainedInfantry: 0,
    trainedVehicles: 0,
    trainedAircraft: 0,
    trainedShips: 0,
    trainedExperimental: 0,
    missilesFired: 0,
    nukesFired: 0,
    tacticalFired: 0,
    peakUnits: 0,
    peakBuildings: 0,
    peakArmyValue: 0,
    peakIncome: 0,
    eliminatedAt: 0,
    history: [],
  };
}

/** A seat's statistics, which are created if they are missing. */
export function safeStats(side: SeatKey): SideStats {
  return (sides.gameStats[side] ??= newSideStats());
}

/** Counts a purchase; a negative amount counts as a refund. */
export function statsOilSpent(side: SideKey, amount: number): void {
  const stats = statsOf(side);
  if (stats && Number.isFinite(amount)) stats.oilSpent = Math.max(0, stats.oilSpent + amount);
}

export function statsTrained(side: SideKey, type: UnitType): void {
  const stats = statsOf(side);
  if (!stats) return;
  stats.unitsBuilt++;
  stats[classCounter(type)]++;
}

function classCounter(type: UnitType) {
  const { from, moveType } = UDEF[type];
  if (from === 'EXPERIMENTAL_FACTORY') return 'trainedExperimental';
  if (moveType === 'air') return 'trainedAircraft';
  if (moveType === 'sea') return 'trainedShips';
  return FOOT_SOLDIERS.has(type) ? 'trainedInfantry' : 'trainedVehicles';
}

export function statsBuildingPlaced(side: SideKey): void {
  const stats = statsOf(side);
  if (stats) stats.buildingsBuilt++;
}

/**
 * Counts a hit. Call this before the target loses hit points, since damage beyond its remaining hit points isn't
 * counted.
 */
export function statsDamage(
  target: Entity | null | undefined,
  amount: number,
  attacker: { side: SideKey } | null | undefined,
): void {
  if (!target || (!target.isBuilding && target.def.critter)) return;
  const landed = Math.min(amount, target.hp);
  if (!(landed > 0)) return;
  const taken = statsOf(target.side);
  if (taken) taken.damageTaken += landed;
  if (!attacker || isFriendlyFire(attacker.side, target.side)) return;
  const dealt = statsOf(attacker.side);
  if (dealt) dealt.damageDealt += landed;
}

/**
 * Whether the attacker hits its own side or an ally. Hits on civilians don't count as friendly fire, although civilians
 * are everyone's allies.
 */
export function isFriendlyFire(attacker: SideKey, target: SideKey): boolean {
  return attacker === target || (attacker !== 'neutral' && target !== 'neutral' && areAllies(attacker, target));
}

export function statsOf(side: SideKey): SideStats | undefined {
  return side === 'neutral' ? undefined : sides.gameStats[side];
}
