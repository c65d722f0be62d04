import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

/** Applies a cheat for a side on the machine that simulates. */
export function dbgApply(cheat: string, side: SideKey, argument?: string | number): void {
  pending('dbgApply');
}
