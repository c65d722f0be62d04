import { pending } from '../world/pending';

/** `sent` is a guest's answer: the host decides. */
export type TacticalStrikeResult = 'fired' | 'queued' | 'refused' | 'sent';

/** One strike at a world point with the given launchers. */
export function tacticalStrike(launcherIds: readonly number[], wx: number, wy: number): TacticalStrikeResult {
  return pending('tacticalStrike', 'refused' as TacticalStrikeResult);
}
