import type { BuildingType } from './buildings';
import type { UnitType } from './units';

/** Every kind of computer opponent, in the order of the lobby's list. */
export type PersonalityKey =
  'newbie' | 'normal' | 'aggressive' | 'defensive' | 'calm' | 'techer' | 'extreme' | 'evolving';

/** The plans from which a computer opponent's analyst chooses. */
export type StrategyKey =
  | 'air_superiority'
  | 'all_out_assault'
  | 'amphibious_assault'
  | 'artillery_barrage'
  | 'blitz_combined_arms'
  | 'counter_air'
  | 'defensive_turtle'
  | 'early_aggression'
  | 'economic_raid'
  | 'economy_boom'
  | 'fortress_garrison'
  | 'island_siege'
  | 'launcher_hunt'
  | 'missile_blitz'
  | 'naval_dominance'
  | 'shadow_swarm'
  | 'tech_rush';

/** From which second of the match a type is bought, and how many of that type the side owns at most. */
export interface PurchasePlan {
  from: number;
  cap: number;
}

/** How a computer opponent plays. Times are seconds, distances tiles; comments on optional fields give the default. */
export interface Personality {
  label: string;
  /** 0 to 1. */
  baseAggression: number;
  firstAttack: number;
  attackIntervalMult: number;
  /** Share of the army that stays home. */
  defenderPct: number;
  minDefenders: number;
  /** Default: 8, or 4 for an early rush. */
  minWaveSize?: number;
  rageThreshold: number;
  /** It has a rage meter: attacks and losses fill the meter, and a full meter sends out a large wave. */
  counterAttack: boolean;
  econMult: number;
  prodMult: number;
  defMult: number;
  /** Shortest and longest pause between placing two buildings. */
  placeDelay: readonly [number, number];
  /**
   * Multiplies the weight of a unit type when the opponent chooses what to train. A type that isn't listed has 1; 0
   * bans a type.
   */
  unitWeights: { readonly [type in UnitType]?: number };
  /** Points added to a strategy's score. */
  analystBias: { readonly [strategy in StrategyKey]?: number };
  analystBan?: readonly StrategyKey[];

  /** Its base and its waves stay as small as in phase 1, so that a beginner can beat it. */
  staysSmall?: boolean;
  /** Its first two phases last this many times as long as usual. Default: 1. */
  phaseAccel?: number;
  earlyRush?: boolean;
  /**
   * What it does when it is losing badly: `all_in` attacks with everything. Default: it fights on with small waves; a
   * `turtle` only defends itself.
   */
  survivalMode?: 'all_in';
  turtle?: boolean;
  holdFire?: boolean;
  calm?: boolean;
  counterBattery?: boolean;
  /** It knows the enemy's launchers, shields and anti-air buildings, even where it can't see them. */
  intel?: 'partial';
  /** Relies on research and missiles: it gets both earlier than others do. */
  techFirst?: boolean;
  /**
   * It saves at least this much oil for an Experimental Factory. Default: 0, which means that it doesn't save for one.
   */
  techReserve?: number;
  /** Default: no cap. This also holds for each cap below whose comment names no other default. */
  armyCap?: number;
  reequip?: boolean;
  homeGuard?: UnitType;
  homeGarrison?: { base: number; perMin: number; max: number };
  zeusAfter?: { time: number; fleet: number };
  /** How many ships it wants on open sea. Default: 8. */
  seaNavy?: number;
  noMissiles?: boolean;
  noShadowDrones?: boolean;
  noNaval?: boolean;
  noTechCenter?: boolean;
  maxBarracks?: number;
  maxFactories?: number;
  maxAirfields?: number;
  derrickCap?: number;
  platformCap?: number;
  /**
   * Highest upgrade level by building type; `all` is for the types that aren't listed. Default: the type's own maximum.
   */
  upgradeCap?: { readonly [type in BuildingType | 'all']?: number };
  expFactoryCap?: number;
  /** Default: 0. */
  expFactoryAt?: number;
  expUnitCap?: number;
  /**
   * Its income is multiplied by this from minute 20 on. Half of the extra income already comes from minute 5 on.
   * Default: 1.
   */
  oilMultiplier?: number;
  perimeterDefense?: boolean;
  lanes?: boolean;
  wallRing?: boolean;
  wallFollow?: boolean;
  /** Default: 1. */
  shadowScale?: number;
  /** How far from home it builds derricks. Default: a reach that grows with its phase. */
  derrickReach?: { near: number; late: number; lateAt: number; minTiles: number; isle: number };
  /** Default: never. */
  carrierEarliest?: readonly [number, number];
  /** Default: 0. */
  carrierCap?: number;
  /** Default: none. */
  b120?: PurchasePlan;
  /** Default: none. */
  b2?: PurchasePlan;
  /** Default: 0. */
  rapierCap?: number;

  /**
   * What is different on island maps, where armies can't march. Units that `unitWeights` doesn't name here keep their
   * weight.
   */
  amongIslands?: Partial<Personality>;

  /** The personalities that an evolving opponent goes through, and the range of seconds that each step takes. */
  evolveLadder?: readonly PersonalityKey[];
  evolveDelays?: readonly (readonly [number, number])[];
}

/**
 * The computer opponents. An `evolving` one always plays as one of the personalities on its `evolveLadder`, so most
 * values in its own row are never used.
 */
// biome-ignore format: a row reads as temper, attacks, economy, then habits and tastes
export const AI_PERSONALITIES: Readonly<Record<PersonalityKey, Readonly<Personality>>> = {
  newbie: {
    label: 'AI (Newbie)', baseAggression: 0.1,
    firstAttack: 120, attackIntervalMult: 3, defenderPct: 0.35, minDefenders: 6,
    rageThreshold: 150, counterAttack: true,
    econMult: 0.4, prodMult: 0.3, defMult: 0.3, placeDelay: [2.55, 5.1],
    staysSmall: true, phaseAccel: 1.5, armyCap: 40, noMissiles: true, noShadowDrones: true, noNaval: true,
    noTechCenter: true, maxBarracks: 1, maxFactories: 0, maxAirfields: 0, derrickCap: 4,
    upgradeCap: { all: 2, OIL_DERRICK: 1, OIL_PLATFORM: 1 }, expFactoryCap: 1, expFactoryAt: 1200, expUnitCap: 2,
    rapierCap: 0,
    unitWeights: { ZEUS_SUB: 0, SENTINEL: 0, DREADNOUGHT: 0, AEGIS: 0, SCUD: 0, HIMARS: 0, ARTILLERY: 0, SUBMARINE: 0, BATTLESHIP: 0, DESTROYER: 0.3, HARPOON: 0, SPY_DRONE: 0, HELICOPTER: 0, GUNSHIP: 0, THUNDERHAWK: 0, BOMBER: 0, DRONE_CARRIER: 0, FIGHTER: 0, SNIPER: 0, MORTAR: 0, MEGA_TANK: 0, TESLA_TANK: 0, PRISM_TANK: 0, DEATHRAY: 0, SPIDER_ARTILLERY: 0, RANGER: 0.3, GRENADIER: 0.3, ROCKET_LAUNCHER: 0.3, INFANTRY: 1.5, SCOUT: 1.5 },
    analystBias: { economy_boom: 10, all_out_assault: -20 },
    analystBan: ['missile_blitz', 'shadow_swarm', 'tech_rush', 'artillery_barrage', 'launcher_hunt', 'island_siege', 'defensive_turtle', 'fortress_garrison'],
    // On island maps, a newbie makes no landings, so the oil of more wells would only pile up.
    amongIslands: { derrickCap: 2, platformCap: 1 },
  },
  normal: {
    label: 'AI (Normal)', baseAggression: 0.5,
    firstAttack: 30, attackIntervalMult: 1, defenderPct: 0.12, minDefenders: 3,
    rageThreshold: 100, counterAttack: true,
    econMult: 1, prodMult: 1, defMult: 1, placeDelay: [2.04, 3.825],
    seaNavy: 12, carrierEarliest: [1200, 1800], carrierCap: 1, rapierCap: 4,
    unitWeights: { ZEUS_SUB: 0, INFANTRY: 2, RANGER: 1.5, GRENADIER: 2, ROBOT_DOG: 2, MEDIC: 1.5, SNIPER: 0.2, ROCKET_LAUNCHER: 0.4, ANTIAIR: 0.5, HELICOPTER: 0.5, THUNDERHAWK: 1.5 },
    analystBias: { blitz_combined_arms: 5, economy_boom: 5 },
    analystBan: ['missile_blitz', 'tech_rush'],
  },
  aggressive: {
    label: 'AI (Aggro)', baseAggression: 0.85,
    firstAttack: 18, attackIntervalMult: 0.65, defenderPct: 0.03, minDefenders: 1, minWaveSize: 6,
    rageThreshold: 85, counterAttack: true,
    econMult: 0.9, prodMult: 1.5, defMult: 0.4, placeDelay: [1.02, 2.04],
    earlyRush: true, survivalMode: 'all_in', seaNavy: 10, carrierEarliest: [720, 900], carrierCap: 2,
    rapierCap: 5,
    unitWeights: { ZEUS_SUB: 0, SENTINEL: 0.5, TANK: 1.3, APC: 1.3, RANGER: 1.3, ROCKET_LAUNCHER: 1.15, GUNSHIP: 1.3, HELICOPTER: 1.5, BOMBER: 1.3, GRENADIER: 0.7, ANTIAIR: 0.6, MOBILE_RADAR: 0.3 },
    analystBias: { early_aggression: 25, all_out_assault: 20, blitz_combined_arms: 15, economic_raid: 10, defensive_turtle: -20, fortress_garrison: -20 },
    analystBan: ['missile_blitz'],
    // On island maps, the oil is at sea. Building as fast as on land would leave no oil to upgrade the platforms.
    amongIslands: { placeDelay: [2.04, 3.825] },
  },
  defensive: {
    label: 'AI (Defense)', baseAggression: 0.2,
    firstAttack: 50, attackIntervalMult: 1.2, defenderPct: 0.2, minDefenders: 4,
    rageThreshold: 75, counterAttack: true,
    econMult: 1.3, prodMult: 1.2, defMult: 2, placeDelay: [1.36, 2.55],
    turtle: true, holdFire: true, counterBattery: true, armyCap: 150, reequip: true, seaNavy: 14,
    perimeterDefense: true, wallRing: true, shadowScale: 0.5, carrierEarliest: [900, 1200], carrierCap: 2,
    rapierCap: 4,
    unitWeights: { ZEUS_SUB: 0.7, SENTINEL: 2, ARTILLERY: 1.5, ANTIAIR: 1.3, ENGINEER: 1.5, SCOUT: 0.5 },
    analystBias: { defensive_turtle: 15, fortress_garrison: 15, artillery_barrage: 10, economy_boom: 5, all_out_assault: -20 },
    analystBan: ['early_aggression'],
  },
  calm: {
    label: 'AI (Calm)', baseAggression: 0.1,
    firstAttack: 9999, attackIntervalMult: 2, defenderPct: 0.2, minDefenders: 4,
    rageThreshold: 150, counterAttack: true,
    econMult: 1.2, prodMult: 1, defMult: 1.6, placeDelay: [1.36, 2.55],
    turtle: true, holdFire: true, calm: true, armyCap: 120, reequip: true, homeGuard: 'MEGA_TANK',
    homeGarrison: { base: 8, perMin: 2, max: 28 }, zeusAfter: { time: 720, fleet: 6 }, seaNavy: 20,
    perimeterDefense: true, lanes: true, wallRing: true, wallFollow: true, shadowScale: 0.5, expFactoryCap: 3,
    derrickReach: { near: 55, late: 55, lateAt: 2700, minTiles: 6, isle: 55 }, b120: { from: 780, cap: 3 },
    b2: { from: 1200, cap: 1 }, rapierCap: 4,
    unitWeights: { ZEUS_SUB: 1, SENTINEL: 2, HEAVY_TANK: 1.3, ARTILLERY: 1.3, ENGINEER: 1.5, SCOUT: 0.5 },
    analystBias: { economy_boom: 20, defensive_turtle: 15, fortress_garrison: 15 },
    analystBan: ['early_aggression', 'all_out_assault', 'blitz_combined_arms', 'economic_raid', 'amphibious_assault', 'missile_blitz', 'shadow_swarm', 'launcher_hunt'],
  },
  techer: {
    label: 'AI (Techer)', baseAggression: 0.4,
    firstAttack: 100, attackIntervalMult: 1, defenderPct: 0.1, minDefenders: 2,
    rageThreshold: 110, counterAttack: true,
    econMult: 1.3, prodMult: 1.2, defMult: 1.5, placeDelay: [1.19, 2.21],
    techFirst: true, techReserve: 1600, seaNavy: 12, carrierEarliest: [900, 1200], carrierCap: 2, b120: { from: 600, cap: 4 },
    b2: { from: 1200, cap: 1 }, rapierCap: 6,
    unitWeights: { ZEUS_SUB: 2, PRISM_TANK: 2, TESLA_TANK: 1.5, HIMARS: 1.5, INFANTRY: 0.5 },
    analystBias: { tech_rush: 55, missile_blitz: 15, air_superiority: 10, early_aggression: -15 },
  },
  extreme: {
    label: 'AI (Extreme)', baseAggression: 0.85,
    firstAttack: 20, attackIntervalMult: 0.7, defenderPct: 0.06, minDefenders: 2, minWaveSize: 6,
    rageThreshold: 75, counterAttack: true,
    econMult: 1.3, prodMult: 1.5, defMult: 1.2, placeDelay: [0.68, 1.53],
    earlyRush: true, survivalMode: 'all_in', intel: 'partial', techReserve: 900, seaNavy: 14,
    carrierEarliest: [720, 900], carrierCap: 2, b120: { from: 540, cap: 3 }, b2: { from: 1080, cap: 2 },
    rapierCap: 8,
    unitWeights: { ZEUS_SUB: 1.8, SNIPER: 2.5, ROCKET_LAUNCHER: 3, RANGER: 0.5, INFANTRY: 0.3, GRENADIER: 0.2, MORTAR: 0.3, MEDIC: 0.2, ENGINEER: 0.3, ROBOT_DOG: 0, TANK: 1.5, HEAVY_TANK: 0.5, TESLA_TANK: 4, ARTILLERY: 1.5, ANTIAIR: 3, APC: 0.4, SCUD: 3, SCOUT: 0.2, MOBILE_RADAR: 0.2, HELICOPTER: 2.5, BOMBER: 3, THUNDERHAWK: 0.3, SPY_DRONE: 0.3, MEGA_TANK: 3, DEATHRAY: 0.3 },
    analystBias: { economy_boom: 60, missile_blitz: 45, island_siege: 80, naval_dominance: 40, economic_raid: 10, launcher_hunt: 10, defensive_turtle: -20, fortress_garrison: -20 },
    // Island maps need many warships, and a dock could build two in the time that one Zeus Submarine takes.
    amongIslands: { placeDelay: [2.04, 3.825], zeusAfter: { time: 720, fleet: 6 }, unitWeights: { ZEUS_SUB: 0.5 } },
  },
  evolving: {
    label: 'AI (Evolving)', baseAggression: 0.1,
    firstAttack: 120, attackIntervalMult: 1, defenderPct: 0.08, minDefenders: 2,
    rageThreshold: 100, counterAttack: true,
    econMult: 1, prodMult: 1, defMult: 1, placeDelay: [1.36, 2.55],
    unitWeights: {},
    analystBias: {},
    evolveLadder: ['newbie', 'normal', 'aggressive', 'extreme'],
    evolveDelays: [[600, 1200], [600, 1200], [900, 1500]],
  },
};

/** The personality of that name; `normal` when a file, a picker or a peer names an unknown one. */
export function knownPersonality(key: unknown): PersonalityKey {
  return typeof key === 'string' && Object.hasOwn(AI_PERSONALITIES, key) ? (key as PersonalityKey) : 'normal';
}
