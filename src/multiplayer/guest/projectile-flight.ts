import { pending } from '../../match/world/pending';

/** Flies a guest's projectiles on by `dt` game seconds. */
export function mpAdvanceProjectiles(dt: number): void {
  pending('mpAdvanceProjectiles');
}
