import type { Turn } from '../../turn';

/*
 * How raids change a side's defences for a while: after air raids it wants more anti-air turrets, and a derrick that
 * keeps losing its guards gets no new ones.
 */

/** The remembered damage by aircraft halves within this many seconds. */
const AI_AIR_PRESS_HALF_LIFE = 120;
/** The damage for which one more anti-air turret is wanted, and the most that are added in this way. */
const AI_AA_DMG_PER_SITE = 1500;
const AI_AA_PRESS_MAX = 16;

/** One derrick gets at most this many guards within this many seconds. */
const AI_GUARD_MAX = 3;
export const AI_GUARD_WINDOW_S = 600;

/** The damage that aircraft have done to the base lately. */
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

/** How many more anti-air turrets are wanted after this much damage. */
export function aiAirPressSites(pressure: number): number {
  return Math.min(AI_AA_PRESS_MAX, Math.floor(pressure / AI_AA_DMG_PER_SITE));
}

/** Whether a derrick may get another guard; `log` holds the times at which it got the earlier ones. */
export function aiGuardAllowed(log: readonly number[] | undefined, now: number): boolean {
  let recent = 0;
  for (const t of log ?? []) if (now - t <= AI_GUARD_WINDOW_S) recent++;
  return recent < AI_GUARD_MAX;
}
