import type { BuildingType } from '../../../match/world/buildings';
import type { UnitType } from '../../../match/world/units';
import { surface } from '../surface';

/** Types of units that have a still picture, with its name and the scale at which it is drawn. */
export const UNIT_SPRITES: { readonly [type in UnitType]?: { readonly key: string; readonly scale: number } } = {
  SUBMARINE: { key: 'ship_submarine', scale: 0.7 },
  DESTROYER: { key: 'ship_destroyer', scale: 1 },
  PT_BOAT: { key: 'ship_ptboat', scale: 1.3 },
};

const BUILDING_SPRITES: { readonly [type in BuildingType]?: string } = {
  COMMAND_CENTER: 'bldg_command_center',
  VEHICLE_FACTORY: 'bldg_vehicle_factory',
  POWER_PLANT: 'bldg_power_plant',
  BARRACKS: 'bldg_barracks',
  RADAR: 'bldg_radar',
  OIL_DERRICK: 'bldg_oil_derrick',
  GUN_TURRET: 'bldg_gun_turret',
  AA_TURRET: 'bldg_aa_turret',
  NAVAL_DOCK: 'bldg_naval_dock',
  BUNKER: 'bldg_bunker',
};

const LOOSE_SPRITES = ['ship_destroyer_gun', 'ship_battleship_gun'];

let haveStarted = false;

/** Fetches all still pictures, once. */
export function loadSprites(): void {
  if (haveStarted) return;
  haveStarted = true;
  const keys = [
    ...Object.values(UNIT_SPRITES).map((row) => row.key),
    ...Object.values(BUILDING_SPRITES),
    ...LOOSE_SPRITES,
  ];
  let left = keys.length;
  const settle = () => {
    if (--left === 0) surface.spritesReady = true;
  };
  for (const key of keys) {
    const image = new Image();
    image.onload = () => {
      surface.SPRITES[key] = image;
      settle();
    };
    image.onerror = settle;
    image.src = `assets/sprites/${key}.png`;
  }
}

/** The loaded picture of a unit type, or null. */
export function getUnitSprite(type: UnitType): HTMLImageElement | null {
  const row = UNIT_SPRITES[type];
  return row ? (surface.SPRITES[row.key] ?? null) : null;
}

/** The loaded picture of a building type, or null. */
export function getBuildingSprite(type: BuildingType): HTMLImageElement | null {
  const key = BUILDING_SPRITES[type];
  return key ? (surface.SPRITES[key] ?? null) : null;
}
