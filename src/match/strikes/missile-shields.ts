import { pending } from '../world/pending';

/** Lets the Missile Shields launch at what comes into their reach. */
export function updateMissileShields(dt: number): void {
  pending('updateMissileShields');
}
