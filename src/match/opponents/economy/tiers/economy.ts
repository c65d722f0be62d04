import { BDEF } from '../../../world/buildings';
import { getOil } from '../../../world/oil';
import { match } from '../../../world/state';
import type { Turn } from '../../turn';
import { execQueue, type QueueItem, rearItem } from '../build-check/spending';
import { AI_PLATFORM_PER_CHECK, AI_PLATFORM_SPOT_FRESH_S, buildDerrick, buildPlatform } from '../extractors';
import {
  AI_PLATFORM_RAID_HALT,
  AI_PLATFORM_RAID_THRESH,
  AI_PLATFORM_RAID_WINDOW,
  aiRecentLosses,
} from '../extractors/losses';
import { aiPlatformTargetIsle } from '../extractors/reach';
import { AI_HOME_FULL_S } from '../saving';

/** With this many power plants, a nuclear one is worth its price. */
const PLANTS_BEFORE_NUCLEAR = 4;
const MAX_NUCLEAR = 2;
/** A nuclear plant is built with more oil than this and less free power than this. */
const NUCLEAR_BANK = 1200;
const NUCLEAR_SPARE_POWER = 15;

/** The first tier: buys power plants, derricks and platforms. */
export function runEconomyTier(t: Turn): void {
  const { check } = t;
  const queue: QueueItem[] = [];
  if (check.needMorePower) queue.push(rearItem(t, 'POWER_PLANT', 4, 8));
  if (check.numDerricks < check.derrickTarget) queue.push(derrickItem(t));
  for (let platforms = countPlatformsToBuy(t); platforms > 0; platforms--) queue.push(platformItem(t));
  if (wantsNuclearPlant(t)) queue.push(rearItem(t, 'NUCLEAR_PLANT', 3, 5));
  check.econSpent = execQueue(t, queue, check.econBudget);
}

function derrickItem(t: Turn): QueueItem {
  return { type: 'OIL_DERRICK', cost: BDEF.OIL_DERRICK.cost, fn: () => buildDerrick(t) };
}

function platformItem(t: Turn): QueueItem {
  return { type: 'OIL_PLATFORM', cost: BDEF.OIL_PLATFORM.cost, fn: () => buildPlatform(t) };
}

/** On land maps, platforms count toward the derrick target. Among islands they have a target of their own. */
function countPlatformsToBuy({ now, phase, pDef, check, saving, economy }: Turn): number {
  const { numDerricks, numPlatforms, derrickTarget } = check;
  saving.platReserve = 0;
  if (!match.islandMaps) return numDerricks + numPlatforms < derrickTarget ? 1 : 0;

  const cap = pDef.platformCap ?? Number.POSITIVE_INFINITY;
  const missing = Math.min(aiPlatformTargetIsle(phase, derrickTarget, numDerricks), cap) - numPlatforms;
  const raided = aiRecentLosses(economy.platformDestroyLog, now, AI_PLATFORM_RAID_WINDOW);
  const isSpotFree = now - economy.platformSpotAt < AI_PLATFORM_SPOT_FRESH_S;
  if (missing > 0 && raided < AI_PLATFORM_RAID_THRESH && isSpotFree) saving.platReserve = BDEF.OIL_PLATFORM.cost;
  return Math.min(missing, platformsPerCheck(raided));
}

/** Few platforms are bought during a raid: they would soon be lost. */
function platformsPerCheck(raided: number): number {
  if (raided >= AI_PLATFORM_RAID_HALT) return 0;
  return raided >= AI_PLATFORM_RAID_THRESH ? 1 : AI_PLATFORM_PER_CHECK;
}

function wantsNuclearPlant({ now, phase, side, economy, check }: Turn): boolean {
  const isHomeFull = match.islandMaps && now - economy.powerFullAt < AI_HOME_FULL_S;
  return (
    phase >= 2 &&
    (check.numPP >= PLANTS_BEFORE_NUCLEAR || isHomeFull) &&
    check.numNuclear < MAX_NUCLEAR &&
    getOil(side) > NUCLEAR_BANK &&
    check.aiPowerFree < NUCLEAR_SPARE_POWER
  );
}
