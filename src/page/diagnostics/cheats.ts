import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

/** Applies a cheat for a side on the machine that simulates. */
export function dbgApply(cheat: string, side: SideKey, argument?: unknown): void {
  pending('dbgApply');
}

/** Tells everybody in a multiplayer match that a seat has cheated, and how. */
export function dbgAnnounce(seat: SideKey, cheat: string, argument: unknown): void {
  pending('dbgAnnounce');
}

/** What is said of a cheat; null for one that this build doesn't know. */
export function dbgCheatText(seat: SideKey, cheat: unknown, argument: unknown): string | null {
  return pending('dbgCheatText', null);
}
