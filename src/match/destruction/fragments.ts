import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { DeathContext, Effect, VehicleDeathOutcome } from '../world/records/effects';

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

/** A Mega Tank ends in a blast of its own, with more of its hull in the air. */
export function megaTankDeath(e: Unit, cause: DeathContext, offscreen: boolean, budget: number): void {
  pending('megaTankDeath');
}
