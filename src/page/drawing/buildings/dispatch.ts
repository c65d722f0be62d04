import type { BuildingType } from '../../../match/world/buildings';
import type { BuildingPainter } from '../types';
import { drawBuilding_AIRFIELD } from './airfield';
import { drawBuilding_ARTILLERY_TOWER } from './artillery-tower';
import { drawBuilding_BARRACKS } from './barracks';
import { drawBuilding_BUNKER } from './bunker';
import { drawBuilding_COMMAND_CENTER } from './command-center';
import { drawBuilding_EXPERIMENTAL_FACTORY } from './experimental-factory';
import { drawBuilding_MISSILE_LAUNCHER } from './missile-launcher';
import { drawBuilding_NAVAL_DOCK } from './naval-dock';
import { drawBuilding_OIL_DERRICK, drawBuilding_OIL_PLATFORM } from './oil';
import { drawBuilding_NUCLEAR_PLANT } from './power/nuclear-plant';
import { drawBuilding_POWER_PLANT } from './power/power-plant';
import { drawBuilding_RADAR } from './radar';
import { drawBuilding_MISSILE_SHIELD, drawBuilding_TESLA_COIL } from './shield-tesla';
import { drawBuilding_SHADOW_LAUNCHER, drawBuilding_TACTICAL_LAUNCHER } from './special-launchers';
import { drawBuilding_TECH_CENTER } from './tech-center';
import { drawBuilding_AA_TURRET, drawBuilding_GUN_TURRET, drawBuilding_SAM_TOWER, GUN_REST, SKY_REST } from './towers';
import { drawBuilding_VEHICLE_FACTORY } from './vehicle-factory';
import { drawBuilding_WALL } from './walls/walls';

/** The painter of each building. Before the call, the pipeline sets the text alignment and fills in the look. */
export const BUILDING_PAINTERS: Record<BuildingType, BuildingPainter> = {
  COMMAND_CENTER: drawBuilding_COMMAND_CENTER,
  OIL_PLATFORM: drawBuilding_OIL_PLATFORM,
  OIL_DERRICK: drawBuilding_OIL_DERRICK,
  POWER_PLANT: drawBuilding_POWER_PLANT,
  NUCLEAR_PLANT: drawBuilding_NUCLEAR_PLANT,
  BARRACKS: drawBuilding_BARRACKS,
  VEHICLE_FACTORY: drawBuilding_VEHICLE_FACTORY,
  TECH_CENTER: drawBuilding_TECH_CENTER,
  EXPERIMENTAL_FACTORY: drawBuilding_EXPERIMENTAL_FACTORY,
  GUN_TURRET: drawBuilding_GUN_TURRET,
  AA_TURRET: drawBuilding_AA_TURRET,
  SAM_TOWER: drawBuilding_SAM_TOWER,
  ARTILLERY_TOWER: drawBuilding_ARTILLERY_TOWER,
  MISSILE_SHIELD: drawBuilding_MISSILE_SHIELD,
  TESLA_COIL: drawBuilding_TESLA_COIL,
  MISSILE_LAUNCHER: drawBuilding_MISSILE_LAUNCHER,
  SHADOW_LAUNCHER: drawBuilding_SHADOW_LAUNCHER,
  TACTICAL_LAUNCHER: drawBuilding_TACTICAL_LAUNCHER,
  RADAR: drawBuilding_RADAR,
  BUNKER: drawBuilding_BUNKER,
  AIRFIELD: drawBuilding_AIRFIELD,
  NAVAL_DOCK: drawBuilding_NAVAL_DOCK,
  WALL: drawBuilding_WALL,
};

/** How far outside a building's footprint its bars and selection are drawn, px; more for larger art. */
export interface ArtMargins {
  /** How far the bars reach to either side, the health bar's distance above, and the training bar's distance below. */
  barSide: number;
  barAbove: number;
  pipBelow: number;
  /** The selection's rectangle: its distance to either side and above, and how much taller than the footprint it is. */
  side: number;
  above: number;
  height: number;
}

interface BuildingArt {
  /**
   * `slab`: the pipeline draws a plain slab under the art and an outline around it. `outlined`: it draws only the
   * outline, and the painter draws the ground. `own`: the painter draws everything.
   */
  ground: 'slab' | 'own' | 'outlined';
  /** Where the barrel points before its first shot, in radians; absent for 0. */
  restAim?: number;
  /** The building's tile seeds its ground and the timing of its animation. */
  isTileSeeded?: true;
  margins?: Readonly<ArtMargins>;
}

/** What other code has to know about each building's art. */
// biome-ignore format: a row reads as one line
export const BUILDING_ART: Readonly<Record<BuildingType, Readonly<BuildingArt>>> = {
  COMMAND_CENTER: { ground: 'own' },
  OIL_PLATFORM: { ground: 'slab', isTileSeeded: true },
  OIL_DERRICK: { ground: 'slab', isTileSeeded: true },
  POWER_PLANT: { ground: 'own', isTileSeeded: true },
  NUCLEAR_PLANT: { ground: 'own', margins: { barSide: 28, barAbove: 50, pipBelow: 1, side: 30, above: 48, height: 60 } },
  BARRACKS: { ground: 'own' },
  VEHICLE_FACTORY: { ground: 'own' },
  TECH_CENTER: { ground: 'own' },
  EXPERIMENTAL_FACTORY: { ground: 'own', margins: { barSide: 18, barAbove: 20, pipBelow: 14, side: 20, above: 18, height: 34 } },
  GUN_TURRET: { ground: 'own', restAim: GUN_REST },
  AA_TURRET: { ground: 'own', restAim: SKY_REST },
  SAM_TOWER: { ground: 'outlined', restAim: SKY_REST },
  ARTILLERY_TOWER: { ground: 'slab' },
  MISSILE_SHIELD: { ground: 'slab' },
  TESLA_COIL: { ground: 'slab' },
  MISSILE_LAUNCHER: { ground: 'slab' },
  SHADOW_LAUNCHER: { ground: 'slab' },
  TACTICAL_LAUNCHER: { ground: 'slab' },
  RADAR: { ground: 'own' },
  BUNKER: { ground: 'slab' },
  AIRFIELD: { ground: 'outlined' },
  NAVAL_DOCK: { ground: 'own' },
  WALL: { ground: 'own' },
};
