import { pending } from '../world/pending';
import type { Remains } from '../world/records/effects';

/** Leaves something lying on the field; null when it was not taken. */
export function _addRemains<R extends Remains>(r: R): R | null {
  return pending('_addRemains', null);
}
