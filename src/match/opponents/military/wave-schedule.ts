import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Sends the first units of a rushing side. Runs every tick until its first attack. */
export function earlyRush(t: AITick): void {
  pending('earlyRush');
}

/** Sends the next wave when `attackTimer` says so, or at once at a rival to punish. Runs every tick. */
export function scheduledWave(t: AITick): void {
  pending('scheduledWave');
}
