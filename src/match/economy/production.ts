import type { Building } from '../world/entity';
import { pending } from '../world/pending';

/** Trains the head of a building's queue by `dt` seconds and lets the finished unit out. */
export function trainUnits(e: Building, dt: number): void {
  pending('trainUnits');
}
