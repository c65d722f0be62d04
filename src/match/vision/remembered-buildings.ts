import type { SideKey } from '../world/match-setup';
import { pending } from '../world/pending';

/** An enemy building as it looked when the local player last saw it. */
export interface RememberedBuilding {
  /** The picture, which only the page can read; null once it is released. */
  cv: unknown;
  /** Half the picture's edge, world px. */
  half: number;
  /** The pixel density it was taken at. */
  dpr: number;
  bytes: number;
  /** What decides whether the building looks different. */
  key: string;
  /** The building's centre and footprint when taken, world px. */
  x: number;
  y: number;
  w: number;
  h: number;
  type: string;
  side: SideKey;
  /** The memory step in which it was last taken or confirmed. */
  tick: number;
}

/** Photographs the enemy buildings in vision and forgets those seen to be gone. */
export function updateBuildingMemory(): void {
  pending('updateBuildingMemory');
}

/** Starts an empty memory, for a new map. */
export function resetBuildingMemory(): void {
  pending('resetBuildingMemory');
}
