import type { Turn } from '../turn';

import { findBase } from './build-check/base-points';
import { countBuildings } from './build-check/census';
import { upgradeNextDerrick } from './build-check/derrick-reserve';
import { buyDeterrent } from './build-check/deterrent';
import { bookLostExtractors } from './build-check/extractor-losses';
import { freshCheck } from './build-check/findings';
import { balancePower } from './build-check/power';
import { runSaveChain } from './build-check/save-chain';
import { setBudgets } from './build-check/spending';
import { setTargets } from './build-check/targets';
import { aiNoteLosses } from './saving';
import { runDefenceTier } from './tiers/defence';
import { runEconomyTier } from './tiers/economy';
import { buyExperimentalFactory, runProductionTier } from './tiers/production';
import { runResearch } from './tiers/research';
import { runSpecialTiers } from './tiers/special';

/**
 * Decides what the side builds next. First it finds out what the base has and lacks, then how much may be spent. Then
 * it buys the most important things first. Runs more often when the side is rich.
 */
export function runBuildCheck(t: Turn): void {
  bookLostExtractors(t);
  aiNoteLosses(t);
  upgradeNextDerrick(t);

  t.check = freshCheck();
  countBuildings(t);
  setTargets(t);
  findBase(t);
  balancePower(t);
  setBudgets(t);
  runSaveChain(t);

  runEconomyTier(t);
  runProductionTier(t);
  buyExperimentalFactory(t);
  buyDeterrent(t);
  runResearch(t);
  runDefenceTier(t);
  runSpecialTiers(t);
}
