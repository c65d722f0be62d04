import type { Entity } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Up to this many units the meter must be full, and a directive's hold binds the attacks. */
export const AI_RAGE_STOCK_FROM = 150;

/** Counts a death toward the rage of the side that lost it. */
export function aiRageNoteDeath(victim: Entity): void {
  pending('aiRageNoteDeath');
}

/** The value of the meter at which a rage wave goes; a large army lowers it. */
export function _aiRageBar(threshold: number, armySize: number, calm: boolean): number {
  return pending('_aiRageBar', threshold);
}

/** Fills the rage meter and unleashes the wave. Runs every tick and minds its own clock. */
export function updateRage(t: AITick): void {
  pending('updateRage');
}
