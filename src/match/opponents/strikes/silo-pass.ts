import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Fires silo missiles, warheads and Splitters. Runs every tick and minds its own clocks. */
export function strikeWithSilos(t: AITick): void {
  pending('strikeWithSilos');
}
