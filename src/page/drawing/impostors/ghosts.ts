import type { RememberedBuilding } from '../../../match/vision/remembered-buildings';
import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** Photographs an enemy building for the fog's memory; null when no picture could be made. */
export function _bakeBuildingGhost(e: Building, key: string): RememberedBuilding | null {
  return pending('_bakeBuildingGhost', null);
}

/** The enemy buildings that the player remembers but doesn't see. */
export function drawRememberedBuildings(): void {
  pending('drawRememberedBuildings');
}

/** Gives back the picture of a memory. */
export function _releaseBuildingGhost(g: RememberedBuilding): void {
  pending('_releaseBuildingGhost');
}
