import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Sends a few fast units at the enemy's economy when `harassTimer` has run out. Runs every tick and re-arms it. */
export function harassmentRaid(t: AITick): void {
  pending('harassmentRaid');
}

/** Sends aircraft at the enemy. Runs every tick and minds its own clock. */
export function airRaid(t: AITick): void {
  pending('airRaid');
}
