import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Loads and fires the Tactical Launchers. Runs every tick and minds its own clock. */
export function strikeWithTacticals(t: AITick): void {
  pending('strikeWithTacticals');
}
