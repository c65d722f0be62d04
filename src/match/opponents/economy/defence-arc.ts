import { pending } from '../../world/pending';
import type { AIBinding } from '../../world/records/opponents';

/** Works out the bearing of the threat and the arcs that defences cover. */
export function updateDefenseArc(ai: AIBinding): void {
  pending('updateDefenseArc');
}

/** Finds the narrow places on the way to the rivals. */
export function detectChokePoints(ai: AIBinding): void {
  pending('detectChokePoints');
}

/** One byte a tile: 0 for water, 1 for everything else. */
export function _getPassGrid(): Uint8Array {
  return pending('_getPassGrid', new Uint8Array(0));
}
