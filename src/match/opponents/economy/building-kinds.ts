import type { BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';

/**
 * Buildings of these types don't make a landmass part of the base: extractors stand wherever there is oil, and walls
 * only surround the base.
 */
const AI_EXTRACTORS: ReadonlySet<BuildingType> = new Set<BuildingType>(['OIL_DERRICK', 'OIL_PLATFORM', 'WALL']);

/** A side with one of these on a landmass has a base there. */
export const AI_BASE_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'COMMAND_CENTER',
  'BARRACKS',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'NAVAL_DOCK',
  'EXPERIMENTAL_FACTORY',
]);

/** A profile with `lanes` leaves two free tiles around these instead of one, so that its army gets out. */
export const AI_LANE_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'COMMAND_CENTER',
  'BARRACKS',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'EXPERIMENTAL_FACTORY',
]);

export const AI_POWER_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>(['POWER_PLANT', 'NUCLEAR_PLANT']);

export const AI_LAUNCHER_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'MISSILE_LAUNCHER',
  'SHADOW_LAUNCHER',
  'TACTICAL_LAUNCHER',
]);

/** Types that may go to another island when the home island is full. */
export const AI_OUTPOST_PROD_TYPES: ReadonlySet<BuildingType> = new Set<BuildingType>([
  'BARRACKS',
  'VEHICLE_FACTORY',
  'AIRFIELD',
  'NAVAL_DOCK',
  'EXPERIMENTAL_FACTORY',
  'TECH_CENTER',
]);

/** Whether a building makes the landmass under it part of its side's base. Walls, extractors and their guards don't. */
export function settlesLand(building: Building): boolean {
  return !AI_EXTRACTORS.has(building.type) && !building.derrickGuard;
}
