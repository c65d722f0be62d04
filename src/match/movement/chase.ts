import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Path } from '../world/records/orders';

/** Counts a stuck unit's new search toward (gx, gy), world px; false when it has used up its tries. */
export function _stuckRetry(e: Unit, gx: number, gy: number): boolean {
  return pending('_stuckRetry', false);
}

/** Takes the new path of a unit that was stuck on a plain move. */
export function _onStuckRepath(unit: Unit, path: Path): void {
  pending('_onStuckRepath');
}

/** Takes the new path of a unit that was stuck on its patrol. */
export function _onPatrolStuckRepath(unit: Unit, path: Path): void {
  pending('_onPatrolStuckRepath');
}
