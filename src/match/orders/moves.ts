import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';

/** Sends a unit to a world point; `viaQueue` lets the search wait its turn. False when it can't go. */
export function issueMove(unit: Entity, wx: number, wy: number, viaQueue = false): boolean {
  return pending('issueMove', false);
}

/** STOP, or HOLD with `hold`. */
export function _haltUnit(u: Unit, hold: boolean): void {
  pending('_haltUnit');
}
