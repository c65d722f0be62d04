import type { StrategyKey } from '../../world/personalities';
import type { Turn } from '../turn';
import type { Directive } from './memory';

import type { AnalystSnapshot } from './snapshot';
import * as plans from './strategies/directives';
import * as scores from './strategies/scores';

/** A way to play: whether it is possible now, how good it is now, and what directive it gives. */
interface StrategyDef {
  gate(snap: AnalystSnapshot): boolean;
  score(snap: AnalystSnapshot): number;
  directive(snap: AnalystSnapshot, t: Turn): Directive;
  /** A strategy with this slot is added to the main one and never replaces it. */
  slot?: 'side';
}

const always = () => true;

/** All strategies from which an opponent chooses. If two have the same score, the first wins. */
// biome-ignore format: a row reads as when, how good, what
export const AI_STRATEGIES: Readonly<Record<StrategyKey, StrategyDef>> = {
  missile_blitz: { gate: scores.mayBlitz, score: scores.scoreMissileBlitz, directive: plans.directiveMissileBlitz },
  shadow_swarm: { gate: scores.isPhase2, score: scores.scoreShadowSwarm, directive: plans.directiveShadowSwarm },
  economy_boom: { gate: always, score: scores.scoreEconomyBoom, directive: plans.directiveEconomyBoom },
  defensive_turtle: { gate: always, score: scores.scoreDefensiveTurtle, directive: plans.directiveDefensiveTurtle },
  all_out_assault: { gate: scores.isPhase2, score: scores.scoreAllOutAssault, directive: plans.directiveAllOutAssault },
  naval_dominance: { gate: scores.isIsland, score: scores.scoreNavalDominance, directive: plans.directiveNavalDominance },
  early_aggression: { gate: scores.isPhase1, score: scores.scoreEarlyAggression, directive: plans.directiveEarlyAggression },
  artillery_barrage: { gate: scores.isPhase3, score: scores.scoreArtilleryBarrage, directive: plans.directiveArtilleryBarrage },
  air_superiority: { gate: scores.hasWings, score: scores.scoreAirSuperiority, directive: plans.directiveAirSuperiority },
  fortress_garrison: { gate: scores.isPhase2, score: scores.scoreFortressGarrison, directive: plans.directiveFortressGarrison },
  tech_rush: { gate: scores.isPhase2, score: scores.scoreTechRush, directive: plans.directiveTechRush },
  blitz_combined_arms: { gate: scores.isPhase2, score: scores.scoreBlitzCombinedArms, directive: plans.directiveBlitzCombinedArms },
  amphibious_assault: { gate: scores.mayCross, score: scores.scoreAmphibiousAssault, directive: plans.directiveAmphibiousAssault },
  economic_raid: { gate: scores.isPhase2, score: scores.scoreEconomicRaid, directive: plans.directiveEconomicRaid, slot: 'side' },
  island_siege: { gate: scores.maySiege, score: scores.scoreIslandSiege, directive: plans.directiveIslandSiege },
  counter_air: { gate: scores.isPhase2, score: scores.scoreCounterAir, directive: plans.directiveCounterAir, slot: 'side' },
  launcher_hunt: { gate: scores.knowsLaunchers, score: scores.scoreLauncherHunt, directive: plans.directiveLauncherHunt, slot: 'side' },
};
