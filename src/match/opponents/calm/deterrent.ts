import { SILO_WARHEAD_LEVEL } from '../../world/buildings';
import type { Building } from '../../world/entity';
import type { SideKey } from '../../world/match-setup';
import type { Personality } from '../../world/personalities';
import type { Turn } from '../turn';
import { aiCalmOpenSide } from './grievances';
import type { Grudge } from './memory';

/*
 * A calm opponent holds warheads to deter its enemies. Its stock, its missile defence and its home fleet grow with the
 * match.
 */

/** The match second from which a calm side's warheads and shields increase. */
const AI_CALM_LATE_S = 600;

// ---------------------------------------------------------------- warheads

/** For a calm opponent that answers an attack: seconds between two warheads, and the least score of a target. */
export const AI_CALM_NUKE_REPLY_CD = 6;
export const AI_CALM_NUKE_REPLY_THRESH = 25;

/** The most warheads, by the side's income in oil a second. */
const AI_CALM_NUKE_STOCK = [
  { income: 400, most: 10 },
  { income: 300, most: 8 },
  { income: 200, most: 6 },
  { income: 100, most: 4 },
] as const;
const LEAST_STOCK = 2;
/** Seconds after which one more warhead is kept. */
const AI_CALM_NUKE_STEP_S = 240;

/** How many warheads a calm opponent keeps ready. */
export function aiCalmNukeTarget(now: number, income: number): number {
  if (now < AI_CALM_LATE_S) return 1;
  const most = AI_CALM_NUKE_STOCK.find((row) => income >= row.income)?.most ?? LEAST_STOCK;
  return Math.min(most, LEAST_STOCK + Math.floor((now - AI_CALM_LATE_S) / AI_CALM_NUKE_STEP_S));
}

/** Whether any of `launchers` has the level that warheads need, or is being upgraded to it. */
export function aiCalmNukeCapped(launchers: readonly Building[]): boolean {
  return launchers.some(
    ({ upgradeLevel, upgrading }) =>
      upgradeLevel >= SILO_WARHEAD_LEVEL || (upgradeLevel === SILO_WARHEAD_LEVEL - 1 && upgrading),
  );
}

// ---------------------------------------------------------------- missile defence

const AI_CALM_SHIELD_STEP = 2;
const AI_CALM_SHIELD_STEP_S = 300;
const AI_CALM_SHIELD_LATE_MAX = 20;
const AI_CALM_SENTINELS_LATE = [
  { from: 1500, count: 6 },
  { from: 900, count: 4 },
] as const;

/** The missile shields a calm side keeps late in a match, at match time `now`. */
export function aiCalmShieldLate(now: number): number {
  if (now < AI_CALM_LATE_S) return 0;
  const steps = 1 + Math.floor((now - AI_CALM_LATE_S) / AI_CALM_SHIELD_STEP_S);
  return Math.min(AI_CALM_SHIELD_LATE_MAX, steps * AI_CALM_SHIELD_STEP);
}

/** The Sentinels that a calm side keeps late in a match, at match time `now`. */
export function aiCalmSentinelLate(now: number): number {
  return AI_CALM_SENTINELS_LATE.find(({ from }) => now >= from)?.count ?? 0;
}

// ---------------------------------------------------------------- the fleet

/** Seconds between two purchases for the home fleet. */
export const AI_CALM_FLEET_REBUY_S = 75;

export type HomeFleetHull = 'DESTROYER' | 'AEGIS' | 'BATTLESHIP';

/** The ship to buy next for the home fleet, given the live and queued ones; null when the fleet is complete. */
export function aiCalmHomeFleetNext(
  have: Readonly<Record<HomeFleetHull, number>>,
  rich: boolean,
  threat: boolean,
): HomeFleetHull | null {
  const plan: readonly (readonly [hull: HomeFleetHull, count: number])[] = [
    ['DESTROYER', 1],
    ['AEGIS', 1],
    ['DESTROYER', 2],
    ['AEGIS', rich || threat ? 2 : 1],
    ['BATTLESHIP', rich ? 1 : 0],
  ];
  return plan.find(([hull, count]) => have[hull] < count)?.[0] ?? null;
}

/** Whether it is time to save for a Zeus, given how many other warships the side has. */
export function aiZeusDue({ zeusAfter }: Readonly<Personality>, now: number, warships: number): boolean {
  return !zeusAfter || (now >= zeusAfter.time && warships >= zeusAfter.fleet);
}

/** The attacks after which the Zeus may fire. */
const RELEASING = ['missile', 'shelling', 'nuke'] as const;

/** Whether a calm opponent's Zeus holds its fire now. */
export function aiCalmZeusHold({ now, military, calm }: Turn): boolean {
  if (now < military.rageCooldownUntil) return false;
  if (calm.calmEsc && calm.calmEsc.level >= 1 && now < calm.calmEsc.until) return false;
  return !RELEASING.some((cls) => owes(calm.grudge, cls));
}

function owes(grudge: ReadonlyMap<SideKey, Grudge>, cls: (typeof RELEASING)[number]): boolean {
  return aiCalmOpenSide(grudge, cls) !== null;
}
