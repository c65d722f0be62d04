import type { Remains } from '../world/records/effects';
import { field } from '../world/state';
import { MAX_REMAINS } from './tuning';

/** Leaves something lying on the field; null when it was not taken. */
export function addRemains<R extends Remains>(r: R): R | null {
  const { remains } = field;
  if (r.kind === 'corpse' || r.kind === 'wreck') dropEarlier(r.kind, r.e);
  // The list is as long as a battle leaves it; the first to come is the first to go, whatever its age.
  if (remains.length >= MAX_REMAINS) remains.splice(0, remains.length - MAX_REMAINS + 1);
  remains.push(r);
  return r;
}

/** Whoever dies a second time leaves one body all the same. */
function dropEarlier(kind: Remains['kind'], entity: object): void {
  const { remains } = field;
  const place = remains.findIndex((old) => old.kind === kind && 'e' in old && old.e === entity);
  if (place >= 0) remains.splice(place, 1);
}
