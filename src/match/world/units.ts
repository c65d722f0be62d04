import type { BuildingType } from './buildings';
import type { InterceptorFlight } from './records/strikes';

/** Every unit type, in the order of the table below. */
export type UnitType =
  | 'CIVILIAN'
  | 'RABBIT'
  | 'SHEEP'
  | 'DEER'
  | 'INFANTRY'
  | 'RANGER'
  | 'SNIPER'
  | 'ENGINEER'
  | 'MEDIC'
  | 'ROCKET_LAUNCHER'
  | 'GRENADIER'
  | 'MORTAR'
  | 'ROBOT_DOG'
  | 'BASTION'
  | 'TANK'
  | 'APC'
  | 'ANTIAIR'
  | 'HEAVY_TANK'
  | 'ARTILLERY'
  | 'SCOUT'
  | 'TESLA_TANK'
  | 'SCUD'
  | 'HIMARS'
  | 'SENTINEL'
  | 'MOBILE_RADAR'
  | 'PRISM_TANK'
  | 'HELICOPTER'
  | 'FIGHTER'
  | 'BOMBER'
  | 'GUNSHIP'
  | 'HARPOON'
  | 'SPY_DRONE'
  | 'DRONE_CARRIER'
  | 'MINI_DRONE'
  | 'SHADOW_DRONE'
  | 'THUNDERHAWK'
  | 'DEATHRAY'
  | 'SPIDER_ARTILLERY'
  | 'MEGA_TANK'
  | 'ZEUS_SUB'
  | 'SUBMARINE'
  | 'DESTROYER'
  | 'BATTLESHIP'
  | 'PT_BOAT'
  | 'ACV'
  | 'AEGIS'
  | 'AIRCRAFT_CARRIER'
  | 'DREADNOUGHT'
  | 'STEALTH_BOMBER'
  | 'AWACS'
  | 'RAPIER'
  | 'B2';

/** Where something moves, and its class as a target. */
export type MoveType = 'land' | 'sea' | 'air' | 'amphibious';
/** How a unit crosses the map. With `stride`, it walks on land, and also over the buildings there. */
export type Tread = MoveType | 'stride';

export function treadOf(moveType: MoveType, { body }: Readonly<UnitDef>): Tread {
  return body === 'legs' ? 'stride' : moveType;
}

/**
 * The kind of body that a unit has: a person, another walker (an animal, a Robot Dog or a Bastion), a vehicle on
 * tracks, wheels or legs, a ship's hull, or an aircraft with or without rotors.
 */
type Body = 'person' | 'walker' | 'tracks' | 'wheels' | 'legs' | 'hull' | 'rotors' | 'airframe';

/** What a weapon may engage. */
export type AttackType = 'land' | 'air' | 'sea' | 'both' | 'none';

/** Interceptor battery of a Sentinel or a warship; ranges in tiles, times in seconds. */
export interface InterceptorBattery {
  max: number;
  interval: number;
  reload: number;
  range: number;
  detectRange?: number;
  linkRange?: number;
  airRange: number;
  /** The kinds of missile that it engages besides the ordinary ones. */
  extraThreats: readonly ('himarsRocket' | 'battleshipMissile')[];
  rangeResearch: 'sentinelRange' | 'aegisRange';
  rateResearch: 'sentinelRate' | 'aegisRate';
  speedResearch: 'sentinelSpeed' | 'aegisSpeed';
  launchSound: string;
  /** How its interceptors' flight differs from the usual one. */
  flight?: Partial<InterceptorFlight>;
  /** Damage to an aircraft, and the chance to destroy a Shadow Drone outright. */
  airDamage?: number;
  shadowKill?: number;
  /** Layout of the launch cells on the hull, in pixels. */
  cells: { x0: number; dx: number; dy: number; cols: number; y0?: number; scale?: number };
}

/** What an Airfield or a carrier does for its aircraft. */
export interface BaseService {
  capacity: number;
  canTrain: readonly UnitType[];
  launchInterval: number;
  refuelSec: number;
  rearmPerSec: number;
  repairHp: number;
  repairEvery: number;
  repairOil: number;
  /** Share of its hit points below which an aircraft turns home. */
  returnHp: number;
}

/**
 * One unit type. Distances are in tiles, speeds in pixels a second and times in seconds unless said otherwise. An
 * absent field is not 0: the type lacks the trait, or the code that reads the field has a default for it.
 */
export interface UnitDef {
  name: string;
  /** Price in oil, which is also the type's value in all calculations; 0 for types that can't be bought. */
  cost: number;
  hp: number;
  /** For a submarine, `speed`, `vision` and `range` are the values while it is dived. */
  speed: number;
  /** Radians a second. Types with 10 or more count as moving on foot, types below 2 as slow turners. */
  turnRate: number;
  moveType: MoveType;
  body: Body;
  /** How much ground it covers: the radius of its selection ring in pixels. */
  ring: number;
  /**
   * The building that trains it; 'NONE' for drones that a carrier or a launcher releases, null for animals and
   * civilians.
   */
  from: BuildingType | 'NONE' | null;
  trainTime: number;
  vision: number;
  range: number;
  /** Damage of one shot, shell, rocket, bomb or volley. */
  attack: number;
  /** Shots a second. It is 0 for a type without a weapon, so check `attack` before you divide by `attackRate`. */
  attackRate: number;
  attackType: AttackType;

  /** Blast radius in pixels. */
  aoeRadius?: number;
  minRange?: number;
  /** Its turret turns independently of the hull. */
  turreted?: boolean;
  /** How fast the turret turns toward a target, in radians a second. */
  turretSpeed?: number;
  maxAmmo?: number;
  /** Seconds of flight on a full tank. */
  fuel?: number;
  /** The set of spoken answers that it uses. */
  voice?: string;
  /** Fires only at ordered targets. A deployed HIMARS also fires at any enemy in reach. */
  manualOnly?: boolean;
  critter?: boolean;
  civilian?: boolean;

  healer?: boolean;
  infantryOnly?: boolean;
  vehicleOnly?: boolean;
  healRange?: number;
  healRate?: number;
  healInterval?: number;

  sniperRifle?: boolean;
  grenadeThrow?: boolean;
  mortarShell?: boolean;
  infantryRocket?: boolean;
  dualRocket?: boolean;
  robotDog?: boolean;
  dualGatling?: boolean;
  /** Fires shells straight at its target. */
  tankGun?: 'light' | 'heavy';
  artShell?: boolean;
  teslaCoil?: boolean;
  prismBeam?: boolean;
  scudMissile?: boolean;
  rocketSalvo?: boolean;
  fighterMissile?: boolean;
  torpedoDrop?: boolean;
  bombDrop?: boolean;
  deathrayBeam?: boolean;
  spiderMissile?: boolean;
  destroyerBarrage?: boolean;
  battleshipCannons?: boolean;
  megaTank?: boolean;
  dreadnought?: boolean;

  /** Walks, but takes hits like a vehicle. */
  mechanicalInfantry?: boolean;
  selfDestructDamage?: number;
  chargeTime?: number;
  /** Fires only while deployed. */
  deployable?: boolean;
  /** Sees with its radar only while deployed. */
  mobileRadar?: boolean;
  deployTime?: number;
  retractTime?: number;
  /** Retracting always takes the full `retractTime`, even if the unit wasn't fully deployed yet. */
  retractsFromTop?: boolean;

  /** Places for foot soldiers and for vehicles. */
  carryCapInf?: number;
  carryCapVeh?: number;
  /** Speed on water in pixels a second, for a type that also drives on land. */
  waterSpeed?: number;

  fixedWing?: boolean;
  /** Bombs per release. */
  bombStick?: number;
  /**
   * How many flares and how much chaff it carries as decoys. Flares need their research first, unless `flaresBuiltIn`
   * is set.
   */
  flares?: number;
  chaff?: number;
  flaresBuiltIn?: boolean;
  /** Enemies can see the aircraft only from within this many tiles. */
  stealth?: number;
  awacs?: boolean;
  /** Radius of the early-warning orbit in pixels. */
  orbitR?: number;
  radarRange?: number;
  maxDrones?: number;
  droneType?: UnitType;
  /** A guided weapon: its destruction counts neither as a loss nor as a kill. */
  shadowDrone?: boolean;

  subDive?: boolean;
  zeusSub?: boolean;
  surfaceSpeed?: number;
  surfaceVision?: number;
  surfaceRange?: number;
  surfaceAttack?: number;
  surfaceAoe?: number;
  surfaceAttackRate?: number;
  siloCount?: number;
  /** How fast the silo missiles turn towards their target, in radians a second. */
  zeusHomingTurn?: number;
  torpMag?: number;
  torpReload?: number;

  barrageCount?: number;
  aaBarrageCount?: number;
  barrageInterval?: number;
  barrageAoe?: number;
  aaAttackMult?: number;
  barrageFxScale?: number;

  missileRange?: number;
  missileAttack?: number;
  missileAoe?: number;
  missileSalvo?: number;
  missileMaxAmmo?: number;
  missileReloadTime?: number;
  samAmmo?: number;
  samReloadTime?: number;
  samRange?: number;
  samDamage?: number;

  interceptors?: InterceptorBattery;
  carrier?: BaseService & { deckSpots: number };
  /**
   * Air-to-air missiles: the long-range ones, the short-range ones, and the distance that the aircraft keeps from its
   * target.
   */
  a2a?: {
    long: { n: number; range: number; damage: number };
    short: { n: number; range: number; damage: number; flareChance: number; speedMult: number };
    standoff: number;
  };
  carpetBomb?: { len: number; width: number; bombs: number; approach: number };
  moab?: { fall: number };
  /** Tactical missile tubes; `aoe` is the blast radius in pixels. */
  tactical?: { max: number; reload: number; range: number; aoe: number };
  /** Close-in guns against missiles; `slew` in radians a second. */
  ciws?: {
    mounts: number;
    range: number;
    killTime: number;
    burst: number;
    cooldown: number;
    ammo: number;
    reload: number;
    slew: number;
  };
}

/**
 * All unit types. Their order is part of the wire format: an entity's type is sent as its index in these keys. So add a
 * new type at the end, here and in `UnitType`; the type check then names every table that needs a row.
 *
 * When a type proves too strong or too weak, change its cost first, then its attack, then its hit points. Be careful
 * with speed, range and turn rate: other code also uses them to classify a type (raider, siege gun, slow turner).
 */
// biome-ignore format: a row reads as what it costs, how it moves, how it fights, what is special
const ROWS = {
  CIVILIAN: {
    name: 'Civilian', from: null, cost: 0, trainTime: 0,
    hp: 60, moveType: 'land', body: 'person', ring: 12, speed: 30, turnRate: 12, vision: 3,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    civilian: true,
  },
  RABBIT: {
    name: 'Rabbit', from: null, cost: 0, trainTime: 0,
    hp: 10, moveType: 'land', body: 'walker', ring: 5, speed: 45, turnRate: 12, vision: 3,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    critter: true,
  },
  SHEEP: {
    name: 'Sheep', from: null, cost: 0, trainTime: 0,
    hp: 30, moveType: 'land', body: 'walker', ring: 7, speed: 22, turnRate: 12, vision: 3,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    critter: true,
  },
  DEER: {
    name: 'Deer', from: null, cost: 0, trainTime: 0,
    hp: 40, moveType: 'land', body: 'walker', ring: 10, speed: 48, turnRate: 12, vision: 3,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    critter: true,
  },
  INFANTRY: {
    name: 'Infantry', from: 'BARRACKS', cost: 75, trainTime: 5,
    hp: 100, moveType: 'land', body: 'person', ring: 10, speed: 52, turnRate: 12, vision: 5,
    attackType: 'land', range: 3, attack: 8, attackRate: 1.5,
  },
  RANGER: {
    name: 'Ranger', from: 'BARRACKS', cost: 120, trainTime: 7,
    hp: 130, moveType: 'land', body: 'person', ring: 11, speed: 58, turnRate: 12, vision: 6,
    attackType: 'land', range: 3.5, attack: 11, attackRate: 2,
  },
  SNIPER: {
    name: 'Sniper', from: 'BARRACKS', cost: 250, trainTime: 12,
    hp: 80, moveType: 'land', body: 'person', ring: 10, speed: 46, turnRate: 12, vision: 12,
    attackType: 'land', range: 12, attack: 200, attackRate: 0.25,
    sniperRifle: true,
  },
  ENGINEER: {
    name: 'Engineer', from: 'BARRACKS', cost: 150, trainTime: 8,
    hp: 90, moveType: 'land', body: 'person', ring: 10, speed: 50, turnRate: 12, vision: 5,
    attackType: 'land', range: 1.2, attack: 6, attackRate: 0.5,
    healer: true, healRange: 2.5, healRate: 10, vehicleOnly: true,
  },
  MEDIC: {
    name: 'Medic', from: 'BARRACKS', cost: 150, trainTime: 8,
    hp: 90, moveType: 'land', body: 'person', ring: 12, speed: 54, turnRate: 12, vision: 5,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    healer: true, healRange: 3, healRate: 8, healInterval: 1, infantryOnly: true,
  },
  ROCKET_LAUNCHER: {
    name: 'Rocket Soldier', from: 'BARRACKS', cost: 180, trainTime: 9,
    hp: 110, moveType: 'land', body: 'person', ring: 11, speed: 45, turnRate: 12, vision: 6,
    attackType: 'both', range: 5, attack: 55, attackRate: 0.4,
    infantryRocket: true, aoeRadius: 30,
  },
  GRENADIER: {
    name: 'Grenadier', from: 'BARRACKS', cost: 150, trainTime: 8,
    hp: 110, moveType: 'land', body: 'person', ring: 11, speed: 50, turnRate: 12, vision: 5,
    attackType: 'land', range: 3.5, attack: 40, attackRate: 0.4,
    grenadeThrow: true, aoeRadius: 40,
  },
  MORTAR: {
    name: 'Mortar', from: 'BARRACKS', cost: 220, trainTime: 11,
    hp: 100, moveType: 'land', body: 'person', ring: 11, speed: 38, turnRate: 12, vision: 7,
    attackType: 'land', range: 6.5, attack: 55, attackRate: 0.25,
    mortarShell: true, minRange: 2.5, aoeRadius: 50,
  },
  ROBOT_DOG: {
    name: 'Robot Dog', from: 'BARRACKS', cost: 200, trainTime: 9,
    hp: 160, moveType: 'land', body: 'walker', ring: 10, speed: 85, turnRate: 12, vision: 6,
    attackType: 'land', range: 1.5, attack: 18, attackRate: 1.5,
    robotDog: true, selfDestructDamage: 400, aoeRadius: 100,
  },
  BASTION: {
    name: 'Bastion', from: 'BARRACKS', cost: 1500, trainTime: 38,
    hp: 900, moveType: 'land', body: 'walker', ring: 18, speed: 30, turnRate: 4, vision: 7,
    attackType: 'land', range: 4.5, attack: 24, attackRate: 6,
    dualGatling: true, mechanicalInfantry: true,
  },
  TANK: {
    name: 'Tank', from: 'VEHICLE_FACTORY', cost: 400, trainTime: 16,
    hp: 500, moveType: 'land', body: 'tracks', ring: 16, speed: 40, turnRate: 1.6, vision: 6,
    attackType: 'land', range: 3, attack: 45, attackRate: 0.8, turreted: true,
    tankGun: 'light',
  },
  APC: {
    name: 'APC', from: 'VEHICLE_FACTORY', cost: 300, trainTime: 13,
    hp: 420, moveType: 'land', body: 'wheels', ring: 14, speed: 62, turnRate: 2.4, vision: 6,
    attackType: 'land', range: 3.5, attack: 10, attackRate: 2.5, turreted: true,
  },
  ANTIAIR: {
    name: 'Anti-Air', from: 'VEHICLE_FACTORY', cost: 350, trainTime: 15,
    hp: 350, moveType: 'land', body: 'wheels', ring: 14, speed: 46, turnRate: 2.2, vision: 9,
    attackType: 'air', range: 7.5, attack: 14, attackRate: 4, turreted: true,
  },
  HEAVY_TANK: {
    name: 'Heavy Tank', from: 'VEHICLE_FACTORY', cost: 700, trainTime: 24,
    hp: 1000, moveType: 'land', body: 'tracks', ring: 20, speed: 30, turnRate: 1.2, vision: 6,
    attackType: 'land', range: 3.5, attack: 75, attackRate: 0.7, turreted: true,
    tankGun: 'heavy',
  },
  ARTILLERY: {
    name: 'Artillery', from: 'VEHICLE_FACTORY', cost: 600, trainTime: 22,
    hp: 280, moveType: 'land', body: 'wheels', ring: 16, speed: 26, turnRate: 0.5, vision: 7,
    attackType: 'land', range: 14, attack: 150, attackRate: 0.2,
    artShell: true, aoeRadius: 60,
  },
  SCOUT: {
    name: 'Scout', from: 'VEHICLE_FACTORY', cost: 200, trainTime: 9,
    hp: 180, moveType: 'land', body: 'wheels', ring: 12, speed: 115, turnRate: 4, vision: 10,
    attackType: 'land', range: 3.5, attack: 7, attackRate: 3, turreted: true,
  },
  TESLA_TANK: {
    name: 'Tesla Tank', from: 'VEHICLE_FACTORY', cost: 900, trainTime: 27,
    hp: 600, moveType: 'land', body: 'tracks', ring: 18, speed: 34, turnRate: 1.4, vision: 6,
    attackType: 'both', range: 4.5, attack: 70, attackRate: 0.6, turreted: true,
    teslaCoil: true,
  },
  SCUD: {
    name: 'SCUD Launcher', from: 'VEHICLE_FACTORY', cost: 800, trainTime: 28,
    hp: 320, moveType: 'land', body: 'wheels', ring: 18, speed: 28, turnRate: 0.8, vision: 7,
    attackType: 'land', range: 30, attack: 220, attackRate: 0.06,
    scudMissile: true, deployable: true, deployTime: 1.2, retractTime: 1, retractsFromTop: true, aoeRadius: 90,
  },
  HIMARS: {
    name: 'HIMARS', from: 'VEHICLE_FACTORY', cost: 1200, trainTime: 32,
    hp: 300, moveType: 'land', body: 'wheels', ring: 18, speed: 38, turnRate: 1, vision: 7,
    attackType: 'land', range: 33, attack: 150, attackRate: 0.025,
    rocketSalvo: true, deployable: true, deployTime: 1.5, retractTime: 1.2, retractsFromTop: true, manualOnly: true, minRange: 5, aoeRadius: 70,
  },
  SENTINEL: {
    name: 'Sentinel', from: 'VEHICLE_FACTORY', cost: 1300, trainTime: 32,
    hp: 300, moveType: 'land', body: 'wheels', ring: 21, speed: 32, turnRate: 1, vision: 8,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    deployable: true, deployTime: 2.5, retractTime: 2, voice: 'sentinel',
    interceptors: { max: 6, interval: 2, reload: 60, range: 22, detectRange: 22, linkRange: 14, airRange: 0, extraThreats: ['himarsRocket'], rangeResearch: 'sentinelRange', rateResearch: 'sentinelRate', speedResearch: 'sentinelSpeed', launchSound: 'interceptor', cells: { x0: -11, dx: -4.2, dy: 2.6, cols: 2 } },
  },
  MOBILE_RADAR: {
    name: 'Mobile Radar', from: 'VEHICLE_FACTORY', cost: 500, trainTime: 18,
    hp: 260, moveType: 'land', body: 'tracks', ring: 12, speed: 36, turnRate: 1.2, vision: 8,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    mobileRadar: true, deployTime: 1.5, retractTime: 1, retractsFromTop: true,
  },
  PRISM_TANK: {
    name: 'Prism Tank', from: 'VEHICLE_FACTORY', cost: 1100, trainTime: 30,
    hp: 500, moveType: 'land', body: 'tracks', ring: 18, speed: 34, turnRate: 1.4, vision: 8,
    attackType: 'land', range: 7, attack: 180, attackRate: 0.25, turreted: true,
    prismBeam: true, chargeTime: 1.5,
  },
  HELICOPTER: {
    name: 'Helicopter', from: 'AIRFIELD', cost: 450, trainTime: 22,
    hp: 300, moveType: 'air', body: 'rotors', ring: 20, speed: 90, turnRate: 2.6, vision: 7,
    attackType: 'both', range: 4, attack: 12, attackRate: 3,
  },
  FIGHTER: {
    name: 'F-6 Multi', from: 'AIRFIELD', cost: 700, trainTime: 28,
    hp: 250, moveType: 'air', body: 'airframe', ring: 22, speed: 244, turnRate: 2.2, vision: 8,
    attackType: 'both', range: 4.5, attack: 60, attackRate: 0.8,
    fixedWing: true, fighterMissile: true, fuel: 150, flares: 4, maxAmmo: 12, aoeRadius: 20,
  },
  BOMBER: {
    name: 'B-1', from: 'AIRFIELD', cost: 900, trainTime: 30,
    hp: 280, moveType: 'air', body: 'airframe', ring: 26, speed: 98, turnRate: 1.6, vision: 7,
    attackType: 'land', range: 1.5, attack: 130, attackRate: 0.8,
    fixedWing: true, bombDrop: true, bombStick: 3, fuel: 240, flares: 6, maxAmmo: 10, aoeRadius: 80,
  },
  GUNSHIP: {
    name: 'Gunship', from: 'AIRFIELD', cost: 800, trainTime: 28,
    hp: 450, moveType: 'air', body: 'rotors', ring: 24, speed: 75, turnRate: 2.2, vision: 7,
    attackType: 'both', range: 5, attack: 45, attackRate: 0.5,
    infantryRocket: true, dualRocket: true, aoeRadius: 30,
  },
  HARPOON: {
    name: 'Harpoon', from: 'AIRFIELD', cost: 600, trainTime: 24,
    hp: 280, moveType: 'air', body: 'rotors', ring: 18, speed: 85, turnRate: 2.6, vision: 8,
    attackType: 'sea', range: 4, attack: 110, attackRate: 0.2,
    torpedoDrop: true, aoeRadius: 25,
  },
  SPY_DRONE: {
    name: 'Spy Drone', from: 'AIRFIELD', cost: 250, trainTime: 10,
    hp: 80, moveType: 'air', body: 'rotors', ring: 9, speed: 100, turnRate: 3, vision: 12,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
  },
  DRONE_CARRIER: {
    name: 'Drone Carrier', from: 'AIRFIELD', cost: 1200, trainTime: 36,
    hp: 700, moveType: 'air', body: 'rotors', ring: 36, speed: 40, turnRate: 1.4, vision: 9,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    maxDrones: 4, droneType: 'MINI_DRONE',
  },
  MINI_DRONE: {
    name: 'Mini Drone', from: 'NONE', cost: 0, trainTime: 0,
    hp: 50, moveType: 'air', body: 'airframe', ring: 8, speed: 105, turnRate: 4, vision: 5,
    attackType: 'both', range: 3, attack: 6, attackRate: 2,
  },
  SHADOW_DRONE: {
    name: 'Shadow Drone', from: 'NONE', cost: 0, trainTime: 0,
    hp: 114, moveType: 'air', body: 'airframe', ring: 12, speed: 69, turnRate: 3, vision: 4,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    shadowDrone: true,
  },
  THUNDERHAWK: {
    name: 'Thunderhawk', from: 'AIRFIELD', cost: 600, trainTime: 24,
    hp: 480, moveType: 'air', body: 'rotors', ring: 30, speed: 80, turnRate: 2, vision: 7,
    attackType: 'land', range: 3.5, attack: 8, attackRate: 3,
    carryCapInf: 6, carryCapVeh: 2,
  },
  DEATHRAY: {
    name: 'Deathray', from: 'EXPERIMENTAL_FACTORY', cost: 6000, trainTime: 90,
    hp: 1800, moveType: 'air', body: 'airframe', ring: 42, speed: 30, turnRate: 1, vision: 10,
    attackType: 'land', range: 7, attack: 800, attackRate: 0.08,
    deathrayBeam: true, aoeRadius: 120,
  },
  SPIDER_ARTILLERY: {
    name: 'Spider Artillery', from: 'EXPERIMENTAL_FACTORY', cost: 15000, trainTime: 150,
    hp: 5000, moveType: 'land', body: 'legs', ring: 96, speed: 18, turnRate: 0.8, vision: 32,
    attackType: 'both', range: 36, attack: 350, attackRate: 0.2, turreted: true,
    spiderMissile: true, artShell: true, turretSpeed: 1.5, aoeRadius: 80,
  },
  MEGA_TANK: {
    name: 'Mega Tank', from: 'EXPERIMENTAL_FACTORY', cost: 5000, trainTime: 80,
    hp: 4500, moveType: 'land', body: 'tracks', ring: 55, speed: 15, turnRate: 0.6, vision: 8,
    attackType: 'both', range: 6.25, attack: 120, attackRate: 0.6, turreted: true,
    megaTank: true, turretSpeed: 1.2, aoeRadius: 45, samAmmo: 4, samReloadTime: 12, samRange: 18, samDamage: 80,
  },
  ZEUS_SUB: {
    name: 'Zeus Submarine', from: 'NAVAL_DOCK', cost: 8000, trainTime: 90,
    hp: 800, moveType: 'sea', body: 'hull', ring: 45, speed: 65, turnRate: 0.8, vision: 6,
    attackType: 'sea', range: 5, attack: 160, attackRate: 0.5,
    subDive: true, zeusSub: true, siloCount: 6, zeusHomingTurn: 0.55, torpMag: 2, torpReload: 45,
    surfaceSpeed: 35, surfaceVision: 11, surfaceRange: 60, surfaceAttack: 300, surfaceAoe: 130,
    surfaceAttackRate: 0.01111,
  },
  SUBMARINE: {
    name: 'Submarine', from: 'NAVAL_DOCK', cost: 600, trainTime: 24,
    hp: 350, moveType: 'sea', body: 'hull', ring: 20, speed: 94, turnRate: 1.2, vision: 5,
    attackType: 'sea', range: 4.5, attack: 90, attackRate: 0.25,
    subDive: true, surfaceSpeed: 51, surfaceVision: 7, surfaceRange: 16, surfaceAttack: 150, surfaceAoe: 60,
    surfaceAttackRate: 0.06,
  },
  DESTROYER: {
    name: 'Destroyer', from: 'NAVAL_DOCK', cost: 700, trainTime: 28,
    hp: 550, moveType: 'sea', body: 'hull', ring: 26, speed: 62, turnRate: 1, vision: 9,
    attackType: 'both', range: 7, attack: 45, attackRate: 0.25,
    destroyerBarrage: true, barrageCount: 2, aaBarrageCount: 3, barrageInterval: 0.5, barrageAoe: 16,
    aaAttackMult: 2.8, barrageFxScale: 0.5,
  },
  BATTLESHIP: {
    name: 'Battleship', from: 'NAVAL_DOCK', cost: 1600, trainTime: 46,
    hp: 1500, moveType: 'sea', body: 'hull', ring: 40, speed: 36, turnRate: 0.5, vision: 9,
    attackType: 'both', range: 14, attack: 90, attackRate: 0.3, turreted: true,
    battleshipCannons: true, aoeRadius: 30, missileRange: 34, missileAttack: 180, missileAoe: 60,
    missileSalvo: 3, missileMaxAmmo: 6, missileReloadTime: 12,
  },
  PT_BOAT: {
    name: 'PT Boat', from: 'NAVAL_DOCK', cost: 300, trainTime: 14,
    hp: 200, moveType: 'sea', body: 'hull', ring: 18, speed: 100, turnRate: 2.6, vision: 7,
    attackType: 'sea', range: 4, attack: 12, attackRate: 2,
  },
  ACV: {
    name: 'ACV', from: 'NAVAL_DOCK', cost: 500, trainTime: 20,
    hp: 450, moveType: 'amphibious', body: 'hull', ring: 28, speed: 55, turnRate: 1.6, vision: 6,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    waterSpeed: 75, carryCapInf: 10, carryCapVeh: 4,
  },
  AEGIS: {
    name: 'Aegis', from: 'NAVAL_DOCK', cost: 1400, trainTime: 40,
    hp: 480, moveType: 'sea', body: 'hull', ring: 30, speed: 52, turnRate: 0.7, vision: 16,
    attackType: 'both', range: 6, attack: 14, attackRate: 1,
    voice: 'aegis',
    interceptors: { max: 6, interval: 2, reload: 60, range: 22, airRange: 0, extraThreats: ['battleshipMissile', 'himarsRocket'], rangeResearch: 'aegisRange', rateResearch: 'aegisRate', speedResearch: 'aegisSpeed', launchSound: 'interceptor', cells: { x0: -16, dx: -4.8, dy: 3.3, cols: 3 } },
  },
  AIRCRAFT_CARRIER: {
    name: 'Aircraft Carrier', from: 'NAVAL_DOCK', cost: 4000, trainTime: 75,
    hp: 2600, moveType: 'sea', body: 'hull', ring: 70, speed: 30, turnRate: 0.4, vision: 10,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    carrier: { capacity: 8, deckSpots: 8, canTrain: ['FIGHTER', 'RAPIER'], launchInterval: 1, rearmPerSec: 1, refuelSec: 20, repairEvery: 0.5, repairHp: 8, repairOil: 2, returnHp: 0.35 },
  },
  DREADNOUGHT: {
    name: 'Dreadnought', from: 'NAVAL_DOCK', cost: 9000, trainTime: 110,
    hp: 5000, moveType: 'sea', body: 'hull', ring: 67, speed: 28, turnRate: 0.35, vision: 20,
    attackType: 'both', range: 22, attack: 240, attackRate: 0.25, turreted: true,
    dreadnought: true, turretSpeed: 0.9, radarRange: 24, aoeRadius: 55, samAmmo: 6, samReloadTime: 10,
    samRange: 22, samDamage: 90, tactical: { max: 4, reload: 20, range: 40, aoe: 70 },
    ciws: { mounts: 2, range: 7, killTime: 0.22, burst: 0.28, cooldown: 0.45, ammo: 40, reload: 3, slew: 7 },
    interceptors: { max: 6, interval: 2, reload: 60, range: 22, airRange: 0, extraThreats: ['battleshipMissile', 'himarsRocket'], rangeResearch: 'aegisRange', rateResearch: 'aegisRate', speedResearch: 'aegisSpeed', launchSound: 'interceptor', cells: { x0: 6, dx: -4, dy: 2.2, y0: -15, cols: 3, scale: 1.15 } },
  },
  STEALTH_BOMBER: {
    name: 'B-120', from: 'AIRFIELD', cost: 2600, trainTime: 45,
    hp: 340, moveType: 'air', body: 'airframe', ring: 28, speed: 118, turnRate: 1.8, vision: 7,
    attackType: 'land', range: 1.5, attack: 160, attackRate: 1,
    fixedWing: true, bombDrop: true, manualOnly: true, fuel: 300, flares: 8, maxAmmo: 12, aoeRadius: 70, voice: 'b120',
    carpetBomb: { len: 8, width: 2.5, bombs: 12, approach: 5 },
  },
  AWACS: {
    name: 'AWACS', from: 'AIRFIELD', cost: 1500, trainTime: 55,
    hp: 520, moveType: 'air', body: 'airframe', ring: 44, speed: 92, turnRate: 0.8, vision: 10,
    attackType: 'none', range: 0, attack: 0, attackRate: 0,
    fixedWing: true, awacs: true, orbitR: 160, radarRange: 39, fuel: 480, flares: 10, flaresBuiltIn: true,
  },
  RAPIER: {
    name: 'F-44 Rapier', from: 'AIRFIELD', cost: 1800, trainTime: 38,
    hp: 300, moveType: 'air', body: 'airframe', ring: 26, speed: 330, turnRate: 2.6, vision: 10,
    attackType: 'air', range: 9, attack: 100, attackRate: 1,
    fixedWing: true, fuel: 180, maxAmmo: 8, flares: 4, chaff: 6, flaresBuiltIn: true, voice: 'f44',
    a2a: { long: { n: 6, range: 9, damage: 100 }, short: { n: 2, range: 4, damage: 110, flareChance: 0.25, speedMult: 1.3 }, standoff: 6 },
  },
  B2: {
    name: 'B-2', from: 'AIRFIELD', cost: 5200, trainTime: 60,
    hp: 380, moveType: 'air', body: 'airframe', ring: 30, speed: 165, turnRate: 1.4, vision: 7,
    attackType: 'land', range: 2, attack: 900, attackRate: 0.5,
    fixedWing: true, bombDrop: true, manualOnly: true, stealth: 3, fuel: 360, flares: 8, maxAmmo: 1, aoeRadius: 200,
    voice: 'b120', moab: { fall: 2 },
  },
} satisfies Record<UnitType, UnitDef>;

export const UDEF: Readonly<Record<UnitType, Readonly<UnitDef>>> = inOneShape<UnitType, UnitDef>(ROWS);

/**
 * Gives every row all fields; those that the row doesn't name are undefined. All rows then have the same object shape,
 * and loops over all units read one shape much faster than fifty. (Spreading the rows into an object literal would give
 * two shapes.)
 */
export function inOneShape<Type extends string, Row extends object>(rows: Record<Type, Row>): Record<Type, Row> {
  const unsaid = Object.values<Row>(rows)
    .flatMap(Object.keys)
    .map((member) => [member, undefined]);
  return Object.fromEntries(
    Object.entries<Row>(rows).map(([type, row]) => [type, Object.assign(Object.fromEntries(unsaid), row)]),
  ) as Record<Type, Row>;
}

/** The types whose rows have these traits. */
type UnitWith<Traits> = { [type in UnitType]: (typeof ROWS)[type] extends Traits ? type : never }[UnitType];

/**
 * A table by unit type, kept beside the code that reads it. It compiles only with a row for every type that has the
 * traits, so that no new unit is forgotten; other types may have a row, too. `UnitTable<{ body: 'hull' }, Wake>` has a
 * wake for each ship.
 */
export type UnitTable<Traits, Row> = { readonly [type in UnitType | BuildingType]?: Row } & {
  readonly [type in UnitWith<Traits>]: Row;
};

/** The types that a building trains, in the order of its buttons. */
export function trainedIn(building: BuildingType): UnitType[] {
  return (Object.keys(UDEF) as UnitType[]).filter((type) => UDEF[type].from === building);
}
