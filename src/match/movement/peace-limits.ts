import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';

/** May `side` move a unit from (x0, y0) to (x1, y1) while peace time holds the borders? World px. */
export function _peaceStepOk(side: SideKey, x0: number, y0: number, x1: number, y1: number): boolean {
  return pending('_peaceStepOk', true);
}

/** How deep in a closed zone the point lies for the side, px. */
export function _peaceDepth(side: SideKey, wx: number, wy: number): number {
  return pending('_peaceDepth', 0);
}
