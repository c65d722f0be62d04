import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { AircraftDeathOutcome, Effect } from '../world/records/effects';

/** The pieces that leave an aircraft at its death; `budget` is the share of optional effects worth spawning. */
export function _spawnAircraftDeathParts(
  e: Unit,
  outcome: AircraftDeathOutcome,
  offscreen: boolean,
  budget: number,
): void {
  pending('_spawnAircraftDeathParts');
}

/** One more piece leaves a falling aircraft. */
export function _shedAircraftPart(e: Unit): void {
  pending('_shedAircraftPart');
}

/** True when a flying airframe piece broke in two this frame. */
export function _airPartBreak(ef: Effect): boolean {
  return pending('_airPartBreak', false);
}
