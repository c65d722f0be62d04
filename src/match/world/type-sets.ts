import type { BuildingType } from './buildings';
import type { UnitType } from './units';

/** Everything that walks on its own feet. */
export const FOOT_SOLDIERS: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'INFANTRY',
  'RANGER',
  'SNIPER',
  'ENGINEER',
  'MEDIC',
  'ROCKET_LAUNCHER',
  'GRENADIER',
  'MORTAR',
  'ROBOT_DOG',
  'BASTION',
  'CIVILIAN',
  'RABBIT',
  'SHEEP',
  'DEER',
]);

/** Their turrets turn apart from the hull. */
export const TURRETED: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'TANK',
  'HEAVY_TANK',
  'APC',
  'SCOUT',
  'TESLA_TANK',
  'ANTIAIR',
  'SPIDER_ARTILLERY',
  'PRISM_TANK',
  'MEGA_TANK',
  'BATTLESHIP',
  'DREADNOUGHT',
]);

export const NAVAL_TYPES: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'SUBMARINE',
  'DESTROYER',
  'BATTLESHIP',
  'PT_BOAT',
  'AEGIS',
  'AIRCRAFT_CARRIER',
  'ZEUS_SUB',
  'DREADNOUGHT',
]);

export const AMPHIBIOUS_TYPES: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>(['ACV']);

export const TRANSPORT_TYPES: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>(['THUNDERHAWK', 'ACV']);

export const TRACKED_TYPES: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'TANK',
  'HEAVY_TANK',
  'TESLA_TANK',
  'MOBILE_RADAR',
  'MEGA_TANK',
  'PRISM_TANK',
]);

export const WHEELED_TYPES: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'APC',
  'SCOUT',
  'ANTIAIR',
  'HIMARS',
  'ARTILLERY',
  'SCUD',
  'SENTINEL',
]);

export const ROTOR_UNITS: ReadonlySet<UnitType | BuildingType> = new Set<UnitType>([
  'HELICOPTER',
  'GUNSHIP',
  'HARPOON',
  'SPY_DRONE',
  'DRONE_CARRIER',
  'THUNDERHAWK',
]);

/** Buildings that have a drawing by hand. */
export const PROCEDURAL_BUILDINGS: ReadonlySet<UnitType | BuildingType> = new Set<BuildingType>([
  'GUN_TURRET',
  'AA_TURRET',
  'SAM_TOWER',
  'TESLA_COIL',
  'OIL_DERRICK',
  'RADAR',
  'MISSILE_LAUNCHER',
  'MISSILE_SHIELD',
  'POWER_PLANT',
  'NUCLEAR_PLANT',
  'EXPERIMENTAL_FACTORY',
  'SHADOW_LAUNCHER',
  'ARTILLERY_TOWER',
  'WALL',
  'BARRACKS',
  'COMMAND_CENTER',
]);

/** Buildings that do not keep a side alive when its base decides the match. */
export const VICTORY_OUTLYING: ReadonlySet<UnitType | BuildingType> = new Set<BuildingType>([
  'OIL_DERRICK',
  'OIL_PLATFORM',
  'WALL',
]);

/** How much ground a type covers: the radius of its selection ring in pixels. Types without one have their reader's own. */
export const selRings: { readonly [type in UnitType | BuildingType]?: number } = {
  TANK: 16,
  HEAVY_TANK: 20,
  ARTILLERY: 16,
  SCOUT: 12,
  FIGHTER: 22,
  HELICOPTER: 20,
  BOMBER: 26,
  GUNSHIP: 24,
  HARPOON: 18,
  DESTROYER: 26,
  BATTLESHIP: 40,
  PT_BOAT: 18,
  AEGIS: 30,
  SUBMARINE: 20,
  ZEUS_SUB: 45,
  DREADNOUGHT: 67,
  OIL_PLATFORM: 14,
  SNIPER: 10,
  ENGINEER: 10,
  APC: 14,
  ANTIAIR: 14,
  INFANTRY: 10,
  RANGER: 11,
  TESLA_TANK: 18,
  SPY_DRONE: 9,
  SCUD: 18,
  HIMARS: 18,
  SENTINEL: 21,
  ROCKET_LAUNCHER: 11,
  GRENADIER: 11,
  MORTAR: 11,
  DRONE_CARRIER: 36,
  THUNDERHAWK: 30,
  MINI_DRONE: 8,
  ROBOT_DOG: 10,
  BASTION: 18,
  DEATHRAY: 42,
  SPIDER_ARTILLERY: 96,
  ACV: 28,
  PRISM_TANK: 18,
  MEGA_TANK: 55,
  RABBIT: 5,
  SHEEP: 7,
  DEER: 10,
  AIRCRAFT_CARRIER: 70,
  STEALTH_BOMBER: 28,
  RAPIER: 26,
  B2: 30,
  AWACS: 44,
};

/** A ship's wake: how long it lives in seconds, the rest in pixels. */
interface WakeGeometry {
  maxAge: number;
  spawnDist: number;
  stern: number;
  beam: number;
  len: number;
  bow: number;
}

export const WAKE_GEO: { readonly [type in UnitType | BuildingType]?: Readonly<WakeGeometry> } = {
  PT_BOAT: { maxAge: 3.0, spawnDist: 6, stern: 18, beam: 14, len: 36, bow: 18 },
  SUBMARINE: { maxAge: 3.2, spawnDist: 8, stern: 25, beam: 14, len: 51, bow: 26 },
  DESTROYER: { maxAge: 4.0, spawnDist: 8, stern: 28, beam: 22, len: 56, bow: 28 },
  BATTLESHIP: { maxAge: 5.4, spawnDist: 8, stern: 48, beam: 34, len: 94, bow: 46 },
  AEGIS: { maxAge: 4.2, spawnDist: 8, stern: 30, beam: 22, len: 62, bow: 32 },
  ACV: { maxAge: 3.4, spawnDist: 7, stern: 20, beam: 30, len: 44, bow: 22 },
  AIRCRAFT_CARRIER: { maxAge: 8.1, spawnDist: 8, stern: 84, beam: 48, len: 176, bow: 90 },
  ZEUS_SUB: { maxAge: 4.5, spawnDist: 8, stern: 35, beam: 20, len: 70, bow: 35 },
  DREADNOUGHT: { maxAge: 8.5, spawnDist: 8, stern: 84, beam: 50, len: 176, bow: 90 },
};

/** Left edges of a vehicle's two tracks and their width, in pixels across the hull. Boot prints have none. */
export interface TrackGeometry {
  lx?: number;
  rx?: number;
  w?: number;
  tracked: boolean;
  h?: number;
  squash?: number;
}

export const TRACK_GEO: { readonly [type in UnitType | BuildingType]?: Readonly<TrackGeometry> } = {
  TANK: { lx: -12, rx: 7, w: 5, tracked: true },
  HEAVY_TANK: { lx: -15, rx: 9, w: 6, tracked: true },
  TESLA_TANK: { lx: -13, rx: 8, w: 5, tracked: true },
  MOBILE_RADAR: { lx: -10, rx: 5, w: 4, tracked: true },
  PRISM_TANK: { lx: -12, rx: 8, w: 4, tracked: true },
  MEGA_TANK: { lx: -25, rx: 14, w: 10, tracked: true, h: 14 },
  APC: { lx: -15, rx: 10, w: 5, tracked: false, squash: 0.65 },
  ANTIAIR: { lx: -15, rx: 10, w: 5, tracked: false },
  SCOUT: { lx: -6, rx: 6, w: 3, tracked: false, squash: 0.65 },
  HIMARS: { lx: -11, rx: 7, w: 4, tracked: false },
  ARTILLERY: { lx: -12, rx: 8, w: 4, tracked: false },
  SCUD: { lx: -12, rx: 8, w: 4, tracked: false },
  SENTINEL: { lx: -11, rx: 7, w: 4, tracked: false },
  BASTION: { tracked: false },
};

/** Mouths of the exhaust pipes on the hull (x across, y to the rear) and the seconds between two puffs. */
interface ExhaustConfig {
  pipes: readonly { x: number; y: number }[];
  rate: number;
  /** Squash and height of the pipes on hulls that are drawn from a sheet. */
  squash?: number;
  z?: number;
}

// biome-ignore format: one type a line
export const EXHAUST_CFG: { readonly [type in UnitType | BuildingType]?: Readonly<ExhaustConfig> } = {
  HEAVY_TANK: { pipes: [{ x: 0, y: 16 }], rate: 0.13 },
  TANK: { pipes: [{ x: 7, y: 12 }], rate: 0.15 },
  ARTILLERY: { pipes: [{ x: 6, y: -5 }], rate: 0.18 },
  TESLA_TANK: { pipes: [{ x: -7, y: 12 }, { x: 7, y: 12 }], rate: 0.15 },
  PRISM_TANK: { pipes: [{ x: -6, y: 12 }, { x: 6, y: 12 }], rate: 0.18 },
  APC: { pipes: [{ x: 6, y: 16 }], rate: 0.18, squash: 0.65, z: 8.4 },
  ANTIAIR: { pipes: [{ x: 6, y: 14 }], rate: 0.18 },
  SCOUT: { pipes: [{ x: 4, y: 8 }], rate: 0.23, squash: 0.65, z: 3.4 },
  SCUD: { pipes: [{ x: -9, y: -8 }], rate: 0.2 },
  HIMARS: { pipes: [{ x: 6, y: 16 }, { x: -6, y: 16 }], rate: 0.2 },
  SENTINEL: { pipes: [{ x: 6, y: -9 }, { x: -6, y: -9 }], rate: 0.22 },
  MOBILE_RADAR: { pipes: [{ x: 4, y: 14 }, { x: -4, y: 14 }], rate: 0.22 },
  SPIDER_ARTILLERY: { pipes: [{ x: -8, y: 16 }, { x: 8, y: 16 }], rate: 0.12 },
  MEGA_TANK: { pipes: [{ x: 12, y: 32 }], rate: 0.1 },
  ACV: { pipes: [{ x: -18, y: -9 }, { x: -18, y: 9 }], rate: 0.22 },
};

/** Decoys that an aircraft carries. */
export const FLARE_STOCK: { readonly [type in UnitType | BuildingType]?: number } = {
  FIGHTER: 4,
  BOMBER: 6,
  STEALTH_BOMBER: 8,
  AWACS: 10,
  RAPIER: 4,
  B2: 8,
};
export const CHAFF_STOCK: { readonly [type in UnitType | BuildingType]?: number } = { RAPIER: 6 };
export const FLARE_GAP = 0.5;
export const FLARE_DECOY_CHANCE = 0.5;
export const FLARE_TRIGGER_R = 160;
export const FLARE_LURE_MAX = 1.2;
export const CHAFF_GAP = 0.5;
export const CHAFF_DECOY_CHANCE = 0.5;

/** The silo missile that parts in flight: where it does so, and what its warheads are and do. Distances in pixels. */
export const SPLITTER = {
  /** Share of the way. */
  splitAt: 0.7,
  nukes: 3,
  nukeDamage: 600,
  nukeAoe: 240,
  nukeFx: 0.6,
  nukeRing: 130,
  convs: 6,
  convDamage: 220,
  convAoe: 90,
  convFx: 1.25,
  convRing: 250,
  nukeSpeed: 470,
  convSpeed: 560,
  minFlight: 0.7,
  /** Chance that it still parts when it is shot down. */
  hitSplitChance: 0.6,
} as const;

export const GAME_VERSION = '0.9.72';
/** Version of the snapshots; machines with different ones can't play together. */
export const MP_WIRE_VERSION = 35;
/** Seconds between a host's snapshots. */
export const MP_SNAPSHOT_INTERVAL = 0.066;

export const HIMARS_DEPLOY_TIME = 1.5;
export const HIMARS_RETRACT_TIME = 1.2;
export const HIMARS_SALVO_COUNT = 6;
export const HIMARS_SALVO_SPACING = 0.3;
export const HIMARS_SCATTER_PX = 80;
/** Off the rail, px/s. */
export const HIMARS_ROCKET_SPEED_MIN = 70;
export const HIMARS_ROCKET_ACCEL = 520;
export const HIMARS_ROCKET_SPEED_MAX = 420;
export const HIMARS_TRAIL_INTERVAL = 0.03;

/** Seconds for one tube. */
export const ZEUS_SILO_RELOAD_S = 15;
export const ZEUS_SALVO_SPACING = 1.0;
/** After this long an awaited round is written off. */
export const ZEUS_WAIT_MAX_S = 12;
export const ZEUS_HULL_SCALE = 0.75;

/** Volume of a SCUD launch. */
export const SCUD_LAUNCH_VOL = 0.5;

/** A silo's lid: the round leaves when it has opened. */
export const SILO_DOOR_OPEN = 0.9;
export const SILO_DOOR_HOLD = 1.4;
export const SILO_DOOR_CLOSE = 0.9;

/** How far the aim points of a group strike may lie apart; a match begins with 1. */
export const STRIKE_SPREAD_MAX = 2;
export const STRIKE_SPREAD_STEP = 0.1;

export const RALLY_MAX_LEGS = 8;

/** Map pings, in seconds. */
export const PING_LIFETIME = 10;
export const PING_COOLDOWN = 0.5;
/** No second alert so near and so soon. */
export const ALERT_PING_NEAR_TILES = 12;
export const ALERT_PING_NEAR_S = 20;

/** Ground marks: how long they last, and how many are left of how many when there are too many. */
export const TRACK_MAX_AGE = 60;
export const TRACK_CAP = 600;
export const TRACK_CAP_HI = 700;
export const TRACK_TRIM_MARGIN = 96;
export const WAKE_CAP = 700;
export const WAKE_CAP_HI = 800;
export const WAKE_TRIM_MARGIN = 150;

/** Optional effects: all are spawned up to the first number, then fewer and fewer down to the least share. */
export const EFFECT_BUDGET_FREE = 240;
export const EFFECT_BUDGET_SPAN = 360;
export const EFFECT_BUDGET_FLOOR = 0.35;
export const SCORCH_RADIUS = 24;

/** Copies what lies still on the ground from pictures; so much is kept of them, and so many are made a frame. */
export const REMAINS_CACHE: boolean = true;
export const REMAINS_CACHE_BYTES = 32 * 1024 * 1024;
export const REMAINS_CACHE_BAKES = 24;
/** Draws the Dreadnought from pictures of its hull. */
export const DREAD_HULL_CACHE = true;
