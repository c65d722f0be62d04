import { pending } from '../world/pending';

/** One fog pass: what the local side and its allies see now. */
export function updateFog(): void {
  pending('updateFog');
}

/** Something about the radars has changed; the next pass works out their reach again. */
export function invalidateRadarCache(): void {
  pending('invalidateRadarCache');
}
