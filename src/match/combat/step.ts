import { pending } from '../world/pending';

/** Everything that shoots, heals or blows up in one simulated step of `dt` seconds. */
export function updateCombat(dt: number): void {
  pending('updateCombat');
}
