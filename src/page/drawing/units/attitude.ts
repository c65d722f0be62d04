import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** Advances and answers the bank at which the early-warning aircraft is drawn, in radians. */
export function awacsBankTick(e: Unit): number {
  return pending('awacsBankTick', 0);
}
