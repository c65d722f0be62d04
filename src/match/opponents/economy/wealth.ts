import type { Unit } from '../../world/entity';
import { AI_PERSONALITIES, type Personality, type PersonalityKey } from '../../world/personalities';

/** The oil at which the first tier of wealth begins; every doubling is a tier more. */
const AI_RICH_BANK = 12000;
const AI_RICH_MAX = 6;
/** What each tier adds to the army cap of a calm side that is provoked or very rich. */
const AI_RICH_ARMY_STEP = 20;
/** A calm side saves its oil for a war. With more than this, it enlarges its army even at peace. */
export const AI_CALM_CHEST_CAP = 60000;
/** A provoked calm side trains this many times as often as usual. */
export const AI_CALM_SURGE_RATE = 2;
/** The tier of wealth from which a side on a full island may exceed its caps. */
export const AI_ISLE_CAP_TIER = 2;
/** Ships and ground units slower than this, in px/s, don't go with a calm side's wave. */
const AI_CALM_WAVE_MIN_SPEED = 20;

/** A side's tier of wealth for the oil that it has, 0 to 6. */
export function aiRichTier(oil: number): number {
  if (!(oil >= AI_RICH_BANK)) return 0;
  return Math.min(AI_RICH_MAX, 1 + Math.floor(Math.log2(oil / AI_RICH_BANK)));
}

/** How many units a side may have; 0 is no limit. `surge`: a calm side is provoked or very rich. */
export function aiArmyCap(pDef: Readonly<Personality>, richTier: number, surge: boolean, isleExtra: number): number {
  const { armyCap = 0, calm } = pDef;
  if (armyCap === 0) return 0;
  if (!calm) return armyCap + isleExtra;
  // A calm side saves its oil for a war: without `surge`, its wealth doesn't enlarge the army.
  return surge ? armyCap + AI_RICH_ARMY_STEP * richTier : armyCap;
}

/** Whether a side may buy the late research levels: on a full island its oil has nowhere else to go. */
export function aiResearchSink(
  pDef: Readonly<Personality>,
  island: boolean,
  richTier: number,
  homeFull: boolean,
): boolean {
  return island && homeFull && !pDef.calm && !pDef.staysSmall && richTier >= AI_ISLE_CAP_TIER;
}

/**
 * Whether a side on an island map reserves a site for a Tech Center. An evolving side also does so when only a later
 * stage builds one.
 */
export function aiTechLotWanted(
  pDef: Readonly<Personality>,
  island: boolean,
  techCenters: number,
  ladder: readonly PersonalityKey[] = [],
): boolean {
  if (!island || techCenters > 0) return false;
  return !pDef.noTechCenter || ladder.some((step) => !AI_PERSONALITIES[step].noTechCenter);
}

/** Whether a unit is too slow to go with a calm side's wave. */
export function aiCalmTooSlowForWave(u: Unit): boolean {
  const { moveType, speed } = u.def;
  return moveType !== 'air' && speed < AI_CALM_WAVE_MIN_SPEED;
}
