import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { NavalDeathOutcome } from '../world/records/effects';

/** The whole visible end of a vessel that died afloat; `budget` is the share of optional effects worth spawning. */
export function _spawnShipDeathParts(
  e: Unit,
  r: NavalDeathOutcome | null | undefined,
  offscreen: boolean,
  budget: number,
): void {
  pending('_spawnShipDeathParts');
}
