import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** An aircraft parked on its base, at its parking size; nothing for one in a hangar. */
export function _drawDockedAircraft(e: Unit): void {
  pending('_drawDockedAircraft');
}
