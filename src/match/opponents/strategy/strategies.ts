import type { StrategyKey } from '../../world/personalities';
import type { AIState, Directive } from '../../world/records/opponents';
import type { AnalystSnapshot } from './snapshot';
import * as plans from './strategies/directives';
import * as scores from './strategies/scores';

/** A way to play: when it is open at all, what it is worth now, and what it asks of the opponent. */
interface StrategyDef {
  gate(snap: AnalystSnapshot): boolean;
  score(snap: AnalystSnapshot): number;
  directive(snap: AnalystSnapshot, st: AIState): Directive;
  /** A side strategy rides along with the main one; it never competes for its place. */
  slot?: 'side';
}

const always = () => true;

/** Every strategy between which an opponent chooses. Of equal ones the first wins. */
// biome-ignore format: a row reads as when, how good, what
export const AI_STRATEGIES: Readonly<Record<StrategyKey, StrategyDef>> = {
  missile_blitz: { gate: scores.mayBlitz, score: scores._scoreMissileBlitz, directive: plans._directiveMissileBlitz },
  shadow_swarm: { gate: scores.isPhase2, score: scores._scoreShadowSwarm, directive: plans._directiveShadowSwarm },
  economy_boom: { gate: always, score: scores._scoreEconomyBoom, directive: plans._directiveEconomyBoom },
  defensive_turtle: { gate: always, score: scores._scoreDefensiveTurtle, directive: plans._directiveDefensiveTurtle },
  all_out_assault: { gate: scores.isPhase2, score: scores._scoreAllOutAssault, directive: plans._directiveAllOutAssault },
  naval_dominance: { gate: scores.isIsland, score: scores._scoreNavalDominance, directive: plans._directiveNavalDominance },
  early_aggression: { gate: scores.isPhase1, score: scores._scoreEarlyAggression, directive: plans._directiveEarlyAggression },
  artillery_barrage: { gate: scores.isPhase3, score: scores._scoreArtilleryBarrage, directive: plans._directiveArtilleryBarrage },
  air_superiority: { gate: scores.hasWings, score: scores._scoreAirSuperiority, directive: plans._directiveAirSuperiority },
  fortress_garrison: { gate: scores.isPhase2, score: scores._scoreFortressGarrison, directive: plans._directiveFortressGarrison },
  tech_rush: { gate: scores.isPhase2, score: scores._scoreTechRush, directive: plans._directiveTechRush },
  blitz_combined_arms: { gate: scores.isPhase2, score: scores._scoreBlitzCombinedArms, directive: plans._directiveBlitzCombinedArms },
  amphibious_assault: { gate: scores.mayCross, score: scores._scoreAmphibiousAssault, directive: plans._directiveAmphibiousAssault },
  economic_raid: { gate: scores.isPhase2, score: scores._scoreEconomicRaid, directive: plans._directiveEconomicRaid, slot: 'side' },
  island_siege: { gate: scores.maySiege, score: scores._scoreIslandSiege, directive: plans._directiveIslandSiege },
  counter_air: { gate: scores.isPhase2, score: scores._scoreCounterAir, directive: plans._directiveCounterAir, slot: 'side' },
  launcher_hunt: { gate: scores.knowsLaunchers, score: scores._scoreLauncherHunt, directive: plans._directiveLauncherHunt, slot: 'side' },
};
