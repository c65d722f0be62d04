import { pending } from '../../match/world/pending';

/** Opens or closes the console. */
export function toggleDebug(): void {
  pending('toggleDebug');
}

/** Refreshes the console's live part. */
export function updateDebugStats(): void {
  pending('updateDebugStats');
}

/** Writes the state of god mode on its button. */
export function dbgSyncGodBtn(): void {
  pending('dbgSyncGodBtn');
}
