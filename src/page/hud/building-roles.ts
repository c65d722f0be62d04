import type { BuildingType } from '../../match/world/buildings';

/** What each building is for, in one line: for the build button's hover text and the selection panel. */
export const BUILDING_ROLE: Readonly<Record<BuildingType, string>> = {
  COMMAND_CENTER: 'Headquarters. Lose it and the match is lost.',
  OIL_PLATFORM: 'Pumps oil from an offshore field.',
  OIL_DERRICK: 'Pumps oil from a field.',
  POWER_PLANT: 'Generates power for the base.',
  NUCLEAR_PLANT: 'Generates a lot of power. Goes up with a bang.',
  BARRACKS: 'Trains infantry.',
  VEHICLE_FACTORY: 'Builds vehicles.',
  AIRFIELD: 'Builds and rearms aircraft.',
  NAVAL_DOCK: 'Builds ships.',
  GUN_TURRET: 'Ground defence.',
  AA_TURRET: 'Anti-air defence.',
  SAM_TOWER: 'Long-range anti-air missiles.',
  TESLA_COIL: 'Short-range defence that arcs between targets.',
  MISSILE_LAUNCHER: 'Long-range missile silo.',
  SHADOW_LAUNCHER: 'Launches a stealth drone.',
  TACTICAL_LAUNCHER: 'Precision strikes on a spot you pick.',
  MISSILE_SHIELD: 'Intercepts incoming missiles.',
  RADAR: 'Reveals a wide area around it while powered.',
  BUNKER: 'Garrisons infantry behind walls.',
  ARTILLERY_TOWER: 'Long-range ground bombardment.',
  EXPERIMENTAL_FACTORY: 'Builds experimental units.',
  WALL: 'Blocks movement.',
  TECH_CENTER: 'Researches upgrades.',
};
