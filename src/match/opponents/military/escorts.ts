import { pending } from '../../world/pending';
import type { AITick, CapCount } from '../../world/records/opponents';

/** The weight of a fleet escort at a dock, for a navy of `fleet` other ships. */
export function _aiAegisWeight(fleet: number, have: number | CapCount, threat: boolean): number {
  return pending('_aiAegisWeight', 0);
}

/** Keeps the escorts with their fleet. Runs every 4 s. */
export function stationEscorts(t: AITick): void {
  pending('stationEscorts');
}
