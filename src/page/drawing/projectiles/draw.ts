import { pending } from '../../../match/world/pending';
import type { Missile } from '../../../match/world/records/strikes';

/** The missiles that pass the filter, or all of them. */
export function drawMissiles(filter?: (m: Missile) => boolean): void {
  pending('drawMissiles');
}

/** Shells and grenades with their ground shadows. */
export function drawShells(): void {
  pending('drawShells');
}
