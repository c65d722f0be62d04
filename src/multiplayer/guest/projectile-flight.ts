import { pending } from '../../match/world/pending';

/** Flies a guest's projectiles on by `dt` game seconds. */
export function _mpAdvanceProjectiles(dt: number): void {
  pending('_mpAdvanceProjectiles');
}
