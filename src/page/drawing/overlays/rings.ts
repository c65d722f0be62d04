import type { BuildingDef } from '../../../match/world/buildings';
import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { RingCircle, RingGroups, RingStyle } from '../types';

/** Queues one ring; `vw`, `vh` is the view in world pixels, so that rings outside it are dropped. */
export function _pushRing(
  groups: RingGroups,
  style: string,
  type: string,
  bx: number,
  by: number,
  r: number,
  vw: number,
  vh: number,
): void {
  pending('_pushRing');
}

/** The range ring of a building, or null. */
export function _ringFor(e: Building, bdef: BuildingDef): { style: string; r: number } | null {
  return pending('_ringFor', null);
}

/** Draws circles as one merged outline; the key names it in the cache. */
export function drawMergedRings(st: RingStyle, circles: RingCircle[], vw: number, vh: number, key = ''): void {
  pending('drawMergedRings');
}
