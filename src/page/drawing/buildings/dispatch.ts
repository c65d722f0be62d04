import type { BuildingType } from '../../../match/world/buildings';
import type { BuildingPainter } from '../types';
import { _drawBuilding_AIRFIELD } from './airfield';
import { _drawBuilding_ARTILLERY_TOWER } from './artillery-tower';
import { _drawBuilding_BARRACKS } from './barracks';
import { _drawBuilding_BUNKER } from './bunker';
import { _drawBuilding_COMMAND_CENTER } from './command-center';
import { _drawBuilding_EXPERIMENTAL_FACTORY } from './experimental-factory';
import { _drawBuilding_MISSILE_LAUNCHER } from './missile-launcher';
import { _drawBuilding_NAVAL_DOCK } from './naval-dock';
import { _drawBuilding_OIL_DERRICK, _drawBuilding_OIL_PLATFORM } from './oil';
import { _drawBuilding_NUCLEAR_PLANT } from './power/nuclear-plant';
import { _drawBuilding_POWER_PLANT } from './power/power-plant';
import { _drawBuilding_RADAR } from './radar';
import { _drawBuilding_MISSILE_SHIELD, _drawBuilding_TESLA_COIL } from './shield-tesla';
import { _drawBuilding_SHADOW_LAUNCHER, _drawBuilding_TACTICAL_LAUNCHER } from './special-launchers';
import { _drawBuilding_TECH_CENTER } from './tech-center';
import { _drawBuilding_AA_TURRET, _drawBuilding_GUN_TURRET, _drawBuilding_SAM_TOWER } from './towers';
import { _drawBuilding_VEHICLE_FACTORY } from './vehicle-factory';
import { _drawBuilding_WALL } from './walls/walls';

/** Who paints which building. The pipeline has set opacity, text alignment and the look before it asks. */
export const BUILDING_PAINTERS: Record<BuildingType, BuildingPainter> = {
  COMMAND_CENTER: _drawBuilding_COMMAND_CENTER,
  OIL_PLATFORM: _drawBuilding_OIL_PLATFORM,
  OIL_DERRICK: _drawBuilding_OIL_DERRICK,
  POWER_PLANT: _drawBuilding_POWER_PLANT,
  NUCLEAR_PLANT: _drawBuilding_NUCLEAR_PLANT,
  BARRACKS: _drawBuilding_BARRACKS,
  VEHICLE_FACTORY: _drawBuilding_VEHICLE_FACTORY,
  TECH_CENTER: _drawBuilding_TECH_CENTER,
  EXPERIMENTAL_FACTORY: _drawBuilding_EXPERIMENTAL_FACTORY,
  GUN_TURRET: _drawBuilding_GUN_TURRET,
  AA_TURRET: _drawBuilding_AA_TURRET,
  SAM_TOWER: _drawBuilding_SAM_TOWER,
  ARTILLERY_TOWER: _drawBuilding_ARTILLERY_TOWER,
  MISSILE_SHIELD: _drawBuilding_MISSILE_SHIELD,
  TESLA_COIL: _drawBuilding_TESLA_COIL,
  MISSILE_LAUNCHER: _drawBuilding_MISSILE_LAUNCHER,
  SHADOW_LAUNCHER: _drawBuilding_SHADOW_LAUNCHER,
  TACTICAL_LAUNCHER: _drawBuilding_TACTICAL_LAUNCHER,
  RADAR: _drawBuilding_RADAR,
  BUNKER: _drawBuilding_BUNKER,
  AIRFIELD: _drawBuilding_AIRFIELD,
  NAVAL_DOCK: _drawBuilding_NAVAL_DOCK,
  WALL: _drawBuilding_WALL,
};
