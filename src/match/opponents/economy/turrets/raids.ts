import type { Turn } from '../../turn';

/*
 * What raids teach a side about its defences: air raids call for more anti-air sites while they last, and a derrick
 * that can't be held gets no more guards.
 */

/** Seconds in which the memory of air damage halves. */
const AI_AIR_PRESS_HALF_LIFE = 120;
/** Damage that asks for one more anti-air site, and the most sites it asks for. */
const AI_AA_DMG_PER_SITE = 1500;
const AI_AA_PRESS_MAX = 16;

/** The most guards that one derrick gets within this many seconds. */
const AI_GUARD_MAX = 3;
export const AI_GUARD_WINDOW_S = 600;

/** The damage aircraft have done to the base lately. */
export function aiAirPressAt({ now, economy }: Turn): number {
  if (economy.airPress === 0) return 0;
  return economy.airPress * 0.5 ** (Math.max(0, now - economy.airPressAt) / AI_AIR_PRESS_HALF_LIFE);
}

/** Adds damage done by an aircraft. */
export function aiAirPressAdd(t: Turn, amount: number): void {
  const { now, economy } = t;
  economy.airPress = aiAirPressAt(t) + amount;
  economy.airPressAt = now;
}

/** How many more anti-air sites a pressure asks for. */
export function aiAirPressSites(pressure: number): number {
  return Math.min(AI_AA_PRESS_MAX, Math.floor(pressure / AI_AA_DMG_PER_SITE));
}

/** Whether a derrick with that history of guards may be guarded again. */
export function aiGuardAllowed(log: readonly number[] | undefined, now: number): boolean {
  let recent = 0;
  for (const t of log ?? []) if (now - t <= AI_GUARD_WINDOW_S) recent++;
  return recent < AI_GUARD_MAX;
}
