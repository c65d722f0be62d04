import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Launches Shadow Drones. Runs every tick and minds its own clock. */
export function raidWithShadowDrones(t: AITick): void {
  pending('raidWithShadowDrones');
}
