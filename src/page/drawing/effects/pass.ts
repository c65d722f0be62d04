import { pending } from '../../../match/world/pending';

/** Every pooled effect in view. */
export function drawEffects(): void {
  pending('drawEffects');
}

/** Some tile within the radius is in sight now; the caller has asked about lifted fog before. */
export function _fogAnyVisibleWithin(wx: number, wy: number, r: number): boolean {
  return pending('_fogAnyVisibleWithin', true);
}
