import { pending } from '../world/pending';

/** One fog pass: what the local side and its allies see now. */
export function updateFog(): void {
  pending('updateFog');
}

/** Something about the radars has changed; the next pass works out their reach again. */
export function invalidateRadarCache(): void {
  pending('invalidateRadarCache');
}

/** Forgets what the last match saw: the next pass is a match's first. */
export function resetFog(): void {
  pending('resetFog');
}
