import { pending } from '../world/pending';

/** Flies everything in `field.missiles` for `dt` seconds. */
export function updateMissiles(dt: number): void {
  pending('updateMissiles');
}
