import { BDEF } from '../../../world/buildings';
import { getOil } from '../../../world/oil';
import { match } from '../../../world/state';
import type { BuildCheck } from '../build-check';
import { execQueue, type QueueItem, rearItem } from '../build-check/spending';
import { AI_PLATFORM_PER_CHECK, AI_PLATFORM_SPOT_FRESH_S } from '../extractors';
import {
  AI_PLATFORM_RAID_HALT,
  AI_PLATFORM_RAID_THRESH,
  AI_PLATFORM_RAID_WINDOW,
  aiRecentLosses,
} from '../extractors/losses';
import { aiPlatformTargetIsle } from '../extractors/reach';
import { AI_HOME_FULL_S } from '../saving';

/** Power plants after which a nuclear one is worth its price. */
const PLANTS_BEFORE_NUCLEAR = 4;
const MAX_NUCLEAR = 2;
/** The bank above which, and the free power below which, a nuclear plant is built. */
const NUCLEAR_BANK = 1200;
const NUCLEAR_SPARE_POWER = 15;

/** Buys power and oil: the first tier. */
export function runEconomyTier(check: BuildCheck): void {
  const queue: QueueItem[] = [];
  if (check.needMorePower) queue.push(rearItem(check, 'POWER_PLANT', 4, 8));
  if (check.numDerricks < check.derrickTarget) queue.push(derrickItem(check));
  for (let platforms = countPlatformsToBuy(check); platforms > 0; platforms--) queue.push(platformItem(check));
  if (wantsNuclearPlant(check)) queue.push(rearItem(check, 'NUCLEAR_PLANT', 3, 5));
  check.econSpent = execQueue(check, queue, check.econBudget);
}

function derrickItem(check: BuildCheck): QueueItem {
  return { type: 'OIL_DERRICK', cost: BDEF.OIL_DERRICK.cost, fn: () => check.t.h.buildDerrick() };
}

function platformItem(check: BuildCheck): QueueItem {
  return { type: 'OIL_PLATFORM', cost: BDEF.OIL_PLATFORM.cost, fn: () => check.t.h.buildPlatform() };
}

/** On land, oil at sea serves the same ambition as the derricks. Among islands it is a race of its own. */
function countPlatformsToBuy(check: BuildCheck): number {
  const { st, now, phase, pDef } = check.t;
  const { numDerricks, numPlatforms, derrickTarget } = check;
  st.platReserve = 0;
  if (!match.islandMaps) return numDerricks + numPlatforms < derrickTarget ? 1 : 0;

  const cap = pDef.platformCap ?? Number.POSITIVE_INFINITY;
  const missing = Math.min(aiPlatformTargetIsle(phase, derrickTarget, numDerricks), cap) - numPlatforms;
  const raided = aiRecentLosses(st.platformDestroyLog, now, AI_PLATFORM_RAID_WINDOW);
  const isSpotFree = now - st.platformSpotAt < AI_PLATFORM_SPOT_FRESH_S;
  if (missing > 0 && raided < AI_PLATFORM_RAID_THRESH && isSpotFree) st.platReserve = BDEF.OIL_PLATFORM.cost;
  return Math.min(missing, platformsPerCheck(raided));
}

/** What is built during a raid is soon lost. */
function platformsPerCheck(raided: number): number {
  if (raided >= AI_PLATFORM_RAID_HALT) return 0;
  return raided >= AI_PLATFORM_RAID_THRESH ? 1 : AI_PLATFORM_PER_CHECK;
}

function wantsNuclearPlant(check: BuildCheck): boolean {
  const { st, now, phase, side } = check.t;
  const isHomeFull = match.islandMaps && now - st.powerFullAt < AI_HOME_FULL_S;
  return (
    phase >= 2 &&
    (check.numPP >= PLANTS_BEFORE_NUCLEAR || isHomeFull) &&
    check.numNuclear < MAX_NUCLEAR &&
    getOil(side) > NUCLEAR_BANK &&
    check.aiPowerFree < NUCLEAR_SPARE_POWER
  );
}
