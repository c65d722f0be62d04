import { BDEF, type BuildingType, UPGRADE_DATA } from '../../world/buildings';
import { trainedIn, type UnitType } from '../../world/units';

export type SpawnType = UnitType | BuildingType;

/** What the sandbox offers to place, in the order of its buttons. */
export const SB_CATS = {
  infantry: 'Infantry',
  vehicles: 'Vehicles',
  air: 'Air',
  naval: 'Naval',
  experimental: 'Experimental',
  buildings: 'Buildings',
} as const;
export type SpawnCategory = keyof typeof SB_CATS;

/** Units are listed under the building that trains them. */
const TRAINED_IN: Readonly<Record<Exclude<SpawnCategory, 'buildings'>, BuildingType>> = {
  infantry: 'BARRACKS',
  vehicles: 'VEHICLE_FACTORY',
  air: 'AIRFIELD',
  naval: 'NAVAL_DOCK',
  experimental: 'EXPERIMENTAL_FACTORY',
};

/** Every type of a category, in the order of the game's tables. */
export function sbTypes(category: SpawnCategory): readonly SpawnType[] {
  return category === 'buildings' ? (Object.keys(BDEF) as BuildingType[]) : trainedIn(TRAINED_IN[category]);
}

export function isBuildingType(type: SpawnType): type is BuildingType {
  return Object.hasOwn(BDEF, type);
}

/** The names of the veterancy levels, from 0. */
export const SB_VET_NAMES: readonly string[] = ['Rookie', 'Vet 1', 'Vet 2', 'Elite'];

/** The highest level that a building can be placed at. */
export function sbMaxLevel(type: BuildingType): number {
  return UPGRADE_DATA[type]?.maxLevel ?? 1;
}
