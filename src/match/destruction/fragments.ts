import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Effect, VehicleDeathOutcome } from '../world/records/effects';

/** Everything a destroyed vehicle throws; `budget` is the share of optional effects worth spawning. */
export function _spawnVehicleDeathParts(
  e: Unit,
  r: VehicleDeathOutcome | null | undefined,
  offscreen: boolean,
  budget: number,
  extraChunks: number,
): void {
  pending('_spawnVehicleDeathParts');
}

/** One frame of a vehicle's flying piece. */
export function _vehPartFlight(ef: Effect, dt: number): void {
  pending('_vehPartFlight');
}
