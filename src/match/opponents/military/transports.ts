import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Loads transports and sends them out. Runs every tick and minds its own clock. */
export function loadTransports(t: AITick): void {
  pending('loadTransports');
}

/** Lands, drops or recalls the transports under way. Runs every tick. */
export function landTransports(t: AITick): void {
  pending('landTransports');
}
