import type { BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AIBinding } from '../../world/records/opponents';

/** Finds ground for a building, pays for it and queues its placement; (px, py) is the tile it would like best. */
export function build(
  ai: AIBinding,
  type: BuildingType,
  px?: number,
  py?: number,
  onPlaced?: (building: Building) => void,
): boolean {
  return pending('build', false);
}
