import type { Unit } from '../world/entity';
import { pending } from '../world/pending';

/** What an aircraft does to the ground where it comes down. */
export function _spawnAircraftCrashImpact(e: Unit): void {
  pending('_spawnAircraftCrashImpact');
}
