import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

/** Notes what a computer opponent decided. */
export function aiLog(side: SideKey, message: string): void {
  pending('aiLog');
}

/** Starts fresh log files for a new match. */
export function aiLogRollForNewMatch(): void {
  pending('aiLogRollForNewMatch');
}
