import { aiMissileLauncherAllowed } from '../../strikes/siting';
import type { AnalystSnapshot } from '../snapshot';

/*
 * What each strategy is worth in a situation. A main strategy needs at least 20 points to be chosen, and two conditions
 * in its favour are usually enough for that.
 */

function when(holds: boolean, points: number): number {
  return holds ? points : 0;
}

// ---------------------------------------------------------------- when a strategy is open at all

export const isPhase1 = ({ myPhase }: AnalystSnapshot) => myPhase === 1;
export const isPhase2 = ({ myPhase }: AnalystSnapshot) => myPhase >= 2;
export const isPhase3 = ({ myPhase }: AnalystSnapshot) => myPhase >= 3;
export const isIsland = ({ isIsland }: AnalystSnapshot) => isIsland;
export const mayCross = (s: AnalystSnapshot) => s.isIsland && s.myPhase >= 2;
export const maySiege = (s: AnalystSnapshot) => s.isIsland && s.myPhase >= 3;
export const hasWings = (s: AnalystSnapshot) => s.myPhase >= 2 && s.myAirfield;
export const knowsLaunchers = (s: AnalystSnapshot) => s.myPhase >= 2 && s.enemyLaunchers >= 2;

/** After this many blitzes without a finished launcher, a side gives up on them. */
const FRUITLESS_BLITZES = 2;

export function mayBlitz({ myPhase, gameTime, myMissileLaunchers, mlBlitzFailCount }: AnalystSnapshot): boolean {
  // Before launchers are allowed at all, each try would be fruitless.
  const mayTry = aiMissileLauncherAllowed(gameTime) && mlBlitzFailCount < FRUITLESS_BLITZES;
  return myPhase >= 2 && (myMissileLaunchers.total > 0 || mayTry);
}

// ---------------------------------------------------------------- attack

export function scoreMissileBlitz(s: AnalystSnapshot): number {
  if (!mayBlitz(s)) return 0;
  const { lv3, total } = s.myMissileLaunchers;
  return (
    10 +
    when(total === 0, -20) +
    when(s.myDerricks >= 5, 20) +
    when(s.myDerricks >= 8, 10) +
    when(s.enemyShields === 0, 20) +
    when(s.enemyShields === 1, 10) +
    when(lv3 > 0, 15) +
    when(lv3 === 0 && total >= 2, 8) +
    when(s.enemyClustered, 15) +
    when(s.myPhase === 3, 15)
  );
}

export function scoreShadowSwarm(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  return (
    10 +
    when(s.enemyShields === 0, 30) +
    when(s.enemyShields === 1, 15) +
    when(s.myShadowLaunchers === 0, -10) +
    when(s.myShadowLaunchers >= 3, 20) +
    when(s.myShadowLaunchers >= 6, 15) +
    when(s.enemyAA < 3, 20) +
    when(s.enemyClustered, 20)
  );
}

export function scoreAllOutAssault(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  return (
    10 +
    when(s.myUnits > s.enemyUnitsRival * 1.5, 25) +
    when(s.myUnits > s.enemyUnitsRival * 2, 15) +
    when(s.aggression > 0.7, 20) +
    when(s.myIdleUnits > 15, 15) +
    when(s.myOil > 1000, 10) +
    when(s.enemyBuildings > 20, -10)
  );
}

export function scoreEarlyAggression(s: AnalystSnapshot): number {
  if (!isPhase1(s)) return 0;
  return 15 + when(s.myUnits >= 5, 20) + when(s.myUnits >= 8, 10) + when(s.enemyBuildings < 6, 15);
}

export function scoreArtilleryBarrage(s: AnalystSnapshot): number {
  if (!isPhase3(s)) return 0;
  return (
    5 +
    when(s.myFactories >= 2, 15) +
    when(s.enemyBuildings >= 15, 20) +
    when(s.enemyBuildings >= 25, 10) +
    when(s.myUnits < s.enemyUnits, 15) +
    when(s.myDerricks >= 8, 10)
  );
}

export function scoreAirSuperiority(s: AnalystSnapshot): number {
  if (!hasWings(s)) return 0;
  return (
    10 +
    when(s.enemyAA < 4, 25) +
    when(s.enemyAA < 2, 10) +
    when(s.myAirUnits >= 3, 15) +
    when(s.myAirUnits >= 8, 10) +
    when(s.myDerricks >= 6, 10) +
    when(s.enemyBuildings >= 10, 10)
  );
}

export function scoreBlitzCombinedArms(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  return (
    10 +
    when(s.myUnits > s.enemyUnitsRival * 0.8, 15) +
    when(s.myFactories > 0 && s.myAirfield, 15) +
    when(s.myIdleUnits > 20, 20) +
    when(s.myIdleUnits > 35, 10) +
    when(s.aggression > 0.5, 10) +
    when(s.myOil > 500, 5)
  );
}

// ---------------------------------------------------------------- growth and defence

/** A weak economy is a reason to grow, but not while the side is under attack. */
export function scoreEconomyBoom(s: AnalystSnapshot): number {
  return (
    when(s.myDerricks < 4, 25) +
    when(s.myDerricks < s.enemyDerricks, 20) +
    when(s.myOil < 500, 15) +
    when(s.myOil > 3000, -15) +
    when(s.myPhase === 1, 8) +
    when(s.gameTime < 60, 5) +
    when(s.threatLevel >= 2, -25) +
    when(s.threatLevel >= 3, -20) +
    when(s.recentLosses, -10)
  );
}

export function scoreDefensiveTurtle(s: AnalystSnapshot): number {
  return (
    when(s.isDefensive, 15) +
    when(s.threatLevel >= 2, 25) +
    when(s.threatLevel >= 3, 15) +
    when(s.recentLosses, 20) +
    when(s.myUnits < s.enemyUnitsRival * 0.6, 20) +
    when(s.myUnits > s.enemyUnitsRival * 2, -15) +
    when(s.myBuildings < 10, 15)
  );
}

export function scoreFortressGarrison(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  return (
    when(s.isDefensive, 15) +
    when(s.threatLevel >= 2, 25) +
    when(s.threatLevel >= 3, 15) +
    when(s.recentLosses, 15) +
    when(s.myUnits < s.enemyUnitsRival * 0.5, 20) +
    when(s.myBuildings > 15, 10)
  );
}

export function scoreTechRush(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  return (
    5 +
    when(s.myDerricks >= 8, 20) +
    when(s.myOil > 800, 15) +
    when(s.myExpFactory === 0, 10) +
    when(s.myExpUnits < 3, 15) +
    when(s.enemyAA < 5, 10) +
    when(s.myPhase === 3, 10)
  );
}

// ---------------------------------------------------------------- islands

export function scoreNavalDominance(s: AnalystSnapshot): number {
  if (!isIsland(s)) return 0;
  return (
    30 +
    when(s.myPhase >= 2, 15) +
    (s.myNavalDock ? 5 : 10) +
    when(s.myNavalUnits > s.enemyNavalUnits, 15) +
    when(s.myNavalUnits >= 5, 10) +
    when(s.enemyBuildings > 3, 10) +
    Math.round(15 * s.threatProfile.naval)
  );
}

export function scoreAmphibiousAssault(s: AnalystSnapshot): number {
  if (!mayCross(s)) return 0;
  return (
    20 +
    when(s.myAirfield, 20) +
    when(s.myNavalDock, 15) +
    when(!s.myNavalDock && !s.myAirfield, -15) +
    when(s.myIdleUnits >= 8, 15) +
    when(s.crossWaterSuppressions >= 3, 10)
  );
}

export function scoreIslandSiege(s: AnalystSnapshot): number {
  if (!maySiege(s)) return 0;
  const launchers = s.myMissileLaunchers.total;
  return (
    10 +
    when(launchers >= 2, 20) +
    when(s.myShadowLaunchers >= 3, 20) +
    when(launchers === 0 && s.myShadowLaunchers === 0, -15) +
    when(s.myNavalUnits >= 3, 15) +
    when(s.enemyBuildings >= 15, 10)
  );
}

// ---------------------------------------------------------------- side strategies

export function scoreEconomicRaid(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  return (
    5 +
    when(s.enemyDerricks >= 6, 20) +
    when(s.myUnits < s.enemyUnits, 15) +
    when(s.aggression > 0.5, 15) +
    when(s.myAirfield, 10) +
    when(s.enemyBuildings > 20, 10) +
    when(s.enemyAA >= 8, -10)
  );
}

export function scoreCounterAir(s: AnalystSnapshot): number {
  if (!isPhase2(s)) return 0;
  const { air } = s.threatProfile;
  return (
    Math.round(30 * air) + when(s.enemyAA < 3, 15) + when(s.recentLosses && air >= 0.3, 10) + when(air < 0.15, -20)
  );
}

export function scoreLauncherHunt(s: AnalystSnapshot): number {
  if (!knowsLaunchers(s)) return 0;
  return 20 + Math.round(20 * s.threatProfile.missile) + when(s.myMissileShields < s.enemyLaunchers / 2, 20);
}
