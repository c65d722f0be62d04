import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Replaces cheap soldiers by better units at the army cap. Runs every tick and minds its own clock. */
export function reequip(t: AITick): void {
  pending('reequip');
}
