import type { Building } from './entity';
import { type AttackType, type BaseService, inOneShape, trainedIn, UDEF, type UnitType } from './units';

/** Every building type, in the order of the table below. */
export type BuildingType =
  | 'COMMAND_CENTER'
  | 'OIL_PLATFORM'
  | 'OIL_DERRICK'
  | 'POWER_PLANT'
  | 'NUCLEAR_PLANT'
  | 'BARRACKS'
  | 'VEHICLE_FACTORY'
  | 'AIRFIELD'
  | 'NAVAL_DOCK'
  | 'GUN_TURRET'
  | 'AA_TURRET'
  | 'SAM_TOWER'
  | 'TESLA_COIL'
  | 'MISSILE_LAUNCHER'
  | 'SHADOW_LAUNCHER'
  | 'TACTICAL_LAUNCHER'
  | 'MISSILE_SHIELD'
  | 'RADAR'
  | 'BUNKER'
  | 'ARTILLERY_TOWER'
  | 'EXPERIMENTAL_FACTORY'
  | 'WALL'
  | 'TECH_CENTER';

/** A silo, a Shadow Launcher or a Tactical Launcher. */
export type LauncherKind = 'silo' | 'drone' | 'tactical';

/**
 * One building type. Distances are in tiles and times in seconds unless said otherwise; an absent field means that the
 * type lacks the trait.
 */
export interface BuildingDef {
  name: string;
  cost: number;
  hp: number;
  /** Footprint in tiles. */
  w: number;
  h: number;
  buildTime: number;
  /** The power that the building supplies or, if negative, uses. */
  power: number;
  /** Stops working without power. */
  needsPower?: boolean;
  vision: number;
  /** 'none' if the building doesn't fight; with any other value, it counts as armed. */
  attackType: AttackType;

  attack?: number;
  range?: number;
  /** Shots a second. */
  attackRate?: number;
  /** Blast radius in pixels. */
  aoeRadius?: number;
  maxAmmo?: number;
  /** Seconds to restock one missile or drone. */
  ammoReloadTime?: number;
  reactiveFire?: boolean;
  /** What it fires in place of bullets: anti-air missiles, lightning or shells. */
  weapon?: 'sam' | 'coil' | 'shell';
  /** Fires only when it is told to. A Tactical Launcher with Auto Target also picks its own targets. */
  manualOnly?: boolean;
  /** The kind of launcher, if it fires at a place on the map. */
  launcher?: LauncherKind;
  /** Its missiles are bought one by one. */
  paidAmmo?: boolean;
  missileCost?: number;
  missileBuildTime?: number;
  /** Shoots down missiles. */
  missileShield?: boolean;

  /** Oil a second. */
  income?: number;
  onOil?: boolean;
  onSeaOil?: boolean;
  nearWater?: boolean;
  /** The units that can be built here, in the order of their buttons. */
  canTrain?: readonly UnitType[];
  /** What opens for a new unit: a door for soldiers, or the gates of a bay, which open anew for each unit. */
  exit?: 'door' | 'bay';
  airbase?: BaseService & { spots: number };
  radarBonus?: boolean;
  researches?: boolean;
  garrisonCap?: number;
  /**
   * Walls are laid in lines and strengthened by research. Derricks and platforms must stand near a building of the
   * base, and a wall doesn't count as one.
   */
  wall?: boolean;
  /** Explodes like a nuclear bomb when it is destroyed. */
  meltsDown?: boolean;
  maxPerPlayer?: number;
}

/** What the levels of a building bring; every list but `upgradeCosts` starts with level 1. */
export interface UpgradeDef {
  maxLevel: number;
  /** Price of level 2, 3 and so on. */
  upgradeCosts: readonly number[];
  upgradeTime: number;
  income?: readonly number[];
  power?: readonly number[];
  radarRange?: readonly number[];
  range?: readonly number[];
  shots?: readonly number[];
  attack?: readonly number[];
  aoeRadius?: readonly number[];
  chainTargets?: readonly number[];
  maxAmmo?: readonly number[];
  reloadTime?: readonly number[];
  autoTarget?: readonly boolean[];
}

/** All building types. Their order is part of the wire format, where they follow the unit types. */
// biome-ignore format: a row reads as what it costs, how it stands, how it fights, what is special
export const BDEF: Readonly<Record<BuildingType, Readonly<BuildingDef>>> = inOneShape<BuildingType, BuildingDef>({
  COMMAND_CENTER: {
    name: 'Command Center', cost: 0, buildTime: 20,
    w: 3, h: 3, hp: 2500, vision: 10, power: -2,
    attackType: 'none',
  },
  OIL_PLATFORM: {
    name: 'Oil Platform', cost: 280, buildTime: 6,
    w: 1, h: 1, hp: 350, vision: 5, power: 0,
    attackType: 'none',
    income: 11, onSeaOil: true,
  },
  OIL_DERRICK: {
    name: 'Oil Derrick', cost: 150, buildTime: 4,
    w: 1, h: 1, hp: 300, vision: 4, power: 0,
    attackType: 'none',
    income: 8, onOil: true,
  },
  POWER_PLANT: {
    name: 'Power Plant', cost: 200, buildTime: 5,
    w: 2, h: 2, hp: 400, vision: 4, power: 10,
    attackType: 'none',
  },
  NUCLEAR_PLANT: {
    name: 'Nuclear Plant', cost: 600, buildTime: 14,
    w: 3, h: 2, hp: 700, vision: 5, power: 50,
    attackType: 'none',
    meltsDown: true,
  },
  BARRACKS: {
    name: 'Barracks', cost: 300, buildTime: 6,
    w: 2, h: 2, hp: 600, vision: 6, power: -2, needsPower: true,
    attackType: 'none',
    canTrain: trainedIn('BARRACKS'), exit: 'door',
  },
  VEHICLE_FACTORY: {
    name: 'Vehicle Factory', cost: 500, buildTime: 8,
    w: 3, h: 2, hp: 800, vision: 6, power: -3, needsPower: true,
    attackType: 'none',
    canTrain: trainedIn('VEHICLE_FACTORY'), exit: 'bay',
  },
  AIRFIELD: {
    name: 'Airfield', cost: 600, buildTime: 10,
    w: 8, h: 5, hp: 900, vision: 8, power: -4, needsPower: true,
    attackType: 'none',
    canTrain: trainedIn('AIRFIELD'),
    airbase: { capacity: 12, spots: 12, canTrain: trainedIn('AIRFIELD').filter((type) => UDEF[type].fixedWing), launchInterval: 1.5, refuelSec: 20, rearmPerSec: 1, repairHp: 8, repairEvery: 0.5, repairOil: 2, returnHp: 0.35 },
  },
  NAVAL_DOCK: {
    name: 'Naval Dock', cost: 600, buildTime: 10,
    w: 3, h: 2, hp: 800, vision: 7, power: -3, needsPower: true,
    attackType: 'none',
    canTrain: trainedIn('NAVAL_DOCK'),
    nearWater: true,
  },
  GUN_TURRET: {
    name: 'Gun Turret', cost: 200, buildTime: 4,
    w: 1, h: 1, hp: 400, vision: 7, power: -1, needsPower: true,
    attackType: 'land', range: 5, attack: 30, attackRate: 1.2,
    reactiveFire: true,
  },
  AA_TURRET: {
    name: 'AA Turret', cost: 250, buildTime: 4,
    w: 1, h: 1, hp: 350, vision: 12, power: -1, needsPower: true,
    attackType: 'air', range: 12, attack: 14, attackRate: 1.5,
    reactiveFire: true,
  },
  SAM_TOWER: {
    name: 'SAM Tower', cost: 800, buildTime: 10,
    w: 2, h: 2, hp: 500, vision: 2, power: -3, needsPower: true,
    attackType: 'air', range: 24, attack: 80, attackRate: 0.3,
    weapon: 'sam', maxAmmo: 8, ammoReloadTime: 8,
  },
  TESLA_COIL: {
    name: 'Tesla Coil', cost: 500, buildTime: 7,
    w: 1, h: 1, hp: 450, vision: 7, power: -4, needsPower: true,
    attackType: 'land', range: 7, attack: 60, attackRate: 0.6,
    weapon: 'coil',
  },
  MISSILE_LAUNCHER: {
    name: 'Missile Launcher', cost: 1200, buildTime: 20,
    w: 2, h: 2, hp: 550, vision: 2, power: -2, needsPower: true,
    attackType: 'both', range: 72, attack: 440, attackRate: 0.04,
    launcher: 'silo', aoeRadius: 180, manualOnly: true,
  },
  SHADOW_LAUNCHER: {
    name: 'Shadow Launcher', cost: 500, buildTime: 7,
    w: 1, h: 1, hp: 350, vision: 2, power: -1, needsPower: true,
    attackType: 'both', range: 9999, attack: 300, attackRate: 0.025,
    launcher: 'drone', aoeRadius: 150, manualOnly: true, maxAmmo: 1, ammoReloadTime: 20,
  },
  TACTICAL_LAUNCHER: {
    name: 'Tactical Launcher', cost: 700, buildTime: 9,
    w: 1, h: 1, hp: 400, vision: 2, power: -2, needsPower: true,
    attackType: 'both', range: 40, attack: 180, attackRate: 0.6,
    launcher: 'tactical', aoeRadius: 70, manualOnly: true, maxAmmo: 10, paidAmmo: true, missileCost: 150, missileBuildTime: 6,
  },
  MISSILE_SHIELD: {
    name: 'Missile Shield', cost: 1000, buildTime: 12,
    w: 1, h: 1, hp: 400, vision: 4, power: -2, needsPower: true,
    attackType: 'none', range: 28,
    missileShield: true, maxAmmo: 4, ammoReloadTime: 7.5,
  },
  RADAR: {
    name: 'Radar', cost: 300, buildTime: 6,
    w: 2, h: 2, hp: 400, vision: 14, power: -2, needsPower: true,
    attackType: 'none',
    radarBonus: true,
  },
  BUNKER: {
    name: 'Bunker', cost: 350, buildTime: 6,
    w: 2, h: 2, hp: 800, vision: 5, power: 0,
    attackType: 'land',
    garrisonCap: 4,
  },
  ARTILLERY_TOWER: {
    name: 'Artillery Tower', cost: 700, buildTime: 9,
    w: 1, h: 1, hp: 500, vision: 10, power: -3, needsPower: true,
    attackType: 'land', range: 18, attack: 120, attackRate: 0.18,
    weapon: 'shell', aoeRadius: 65,
  },
  EXPERIMENTAL_FACTORY: {
    name: 'Experimental Factory', cost: 1500, buildTime: 20,
    w: 3, h: 3, hp: 1200, vision: 6, power: -8, needsPower: true,
    attackType: 'none',
    canTrain: trainedIn('EXPERIMENTAL_FACTORY'), exit: 'bay',
  },
  WALL: {
    name: 'Wall', cost: 100, buildTime: 2,
    w: 1, h: 1, hp: 200, vision: 0, power: 0,
    attackType: 'none',
    wall: true,
  },
  TECH_CENTER: {
    name: 'Tech Center', cost: 800, buildTime: 12,
    w: 2, h: 2, hp: 700, vision: 5, power: -4, needsPower: true,
    attackType: 'none',
    researches: true, maxPerPlayer: 1,
  },
});

/** The levels at which a silo gets a longer range, a nuclear warhead, and a missile that splits. */
export const SILO_REACH_LEVEL = 2;
export const SILO_WARHEAD_LEVEL = 3;
export const SILO_SPLITTER_LEVEL = 4;

/** The types that can be upgraded. A value here takes the place of the same field in the type's own row. */
// biome-ignore format: price first, then what each level brings
export const UPGRADE_DATA: { readonly [type in BuildingType]?: Readonly<UpgradeDef> } = {
  OIL_PLATFORM: {
    maxLevel: 4, upgradeTime: 8, upgradeCosts: [240, 400, 620],
    income: [11, 19, 27, 36],
  },
  OIL_DERRICK: {
    maxLevel: 4, upgradeTime: 6, upgradeCosts: [200, 350, 550],
    income: [8, 15, 22, 30],
  },
  POWER_PLANT: {
    maxLevel: 3, upgradeTime: 8, upgradeCosts: [200, 300],
    power: [10, 18, 26],
  },
  NUCLEAR_PLANT: {
    maxLevel: 3, upgradeTime: 12, upgradeCosts: [500, 800],
    power: [50, 75, 100],
  },
  RADAR: {
    maxLevel: 3, upgradeTime: 8, upgradeCosts: [300, 500],
    radarRange: [14, 22, 29],
  },
  GUN_TURRET: {
    maxLevel: 3, upgradeTime: 6, upgradeCosts: [200, 350],
    range: [5, 7, 7], shots: [1, 2, 3],
  },
  AA_TURRET: {
    maxLevel: 3, upgradeTime: 6, upgradeCosts: [250, 400],
    range: [12, 14, 14], shots: [1, 2, 3],
  },
  SAM_TOWER: {
    maxLevel: 3, upgradeTime: 10, upgradeCosts: [500, 900],
    range: [24, 28, 28], shots: [2, 2, 4],
  },
  TESLA_COIL: {
    maxLevel: 3, upgradeTime: 8, upgradeCosts: [350, 600],
    range: [7, 9, 9], attack: [60, 80, 110], chainTargets: [2, 3, 4],
  },
  MISSILE_SHIELD: {
    maxLevel: 3, upgradeTime: 10, upgradeCosts: [600, 2500],
    range: [28, 36, 40], maxAmmo: [4, 4, 8],
  },
  MISSILE_LAUNCHER: {
    maxLevel: 4, upgradeTime: 12, upgradeCosts: [800, 5000, 6500],
    range: [72, 144, 234, 234], attack: [440, 660, 990, 990], aoeRadius: [180, 270, 405, 405],
    reloadTime: [0, 35, 120, 150],
  },
  TACTICAL_LAUNCHER: {
    maxLevel: 2, upgradeTime: 20, upgradeCosts: [6500],
    autoTarget: [false, true],
  },
  ARTILLERY_TOWER: {
    maxLevel: 2, upgradeTime: 10, upgradeCosts: [600],
    range: [18, 24], attack: [120, 180], aoeRadius: [65, 90],
  },
};

/** How much ammunition a building holds at its level. */
export function buildingMaxAmmo(building: Pick<Building, 'type' | 'upgradeLevel'>): number {
  const byLevel = UPGRADE_DATA[building.type]?.maxAmmo?.[(building.upgradeLevel || 1) - 1];
  return byLevel || BDEF[building.type].maxAmmo || 0;
}
