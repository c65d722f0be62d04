import type { BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import type { SeatKey } from '../../world/match-setup';
import { randomBetween } from '../../world/random';
import type { Point, Tile } from '../../world/records/geometry';
import type { UnitType } from '../../world/units';

// ---------------------------------------------------------------- the base and the army's supply

/** A building that is paid for and waits to appear. */
export interface QueuedPlacement extends Tile {
  type: BuildingType;
  side: SeatKey;
  at: number;
  onPlaced: ((building: Building) => void) | null;
}

/** An arc around the base: its middle bearing, and half of its width. */
interface DefenseArc {
  center: number;
  halfWidth: number;
}

export interface ChokePoint {
  /** In tiles. */
  x: number;
  y: number;
  width: number;
}

/** Where and when a building of the side was lost; in tiles. */
export interface LossSpot extends Point {
  t: number;
}

/** How many deposits the last search for oil passed over, and why. */
export interface OilSkips {
  far: number;
  claimed: number;
  hostile: number;
  paused: number;
}

/** The keys under which `ownedLast` keeps the last count of each capped kind of unit. */
export type CapCountKey =
  | 'sentOwnedLast'
  | 'aegisOwnedLast'
  | 'acvOwnedLast'
  | 'ptOwnedLast'
  | 'carrierOwnedLast'
  | 'hfOwnedDESTROYER'
  | 'hfOwnedAEGIS'
  | 'hfOwnedBATTLESHIP';

/** What an opponent remembers of its base and its factories. Moments are match seconds, timers count seconds. */
export type Economy = ReturnType<typeof freshEconomy>;

export function freshEconomy() {
  return {
    // Where to build
    placeQueue: [] as QueuedPlacement[],
    /** When the last queued building is to appear. */
    placeClock: 0,
    /** Where the buildings of the last build check and those placed since stood, in tiles, by id. Without walls. */
    bldPos: new Map<number, Point>(),
    lossSpots: [] as LossSpot[],
    /** The landmasses where only other sides have a base, found at `t`, when there were `n` buildings on the map. */
    foreignBodies: null as { t: number; n: number; set: Set<number> } | null,
    /** By the kind of search: when it last found no room. */
    noRoomAt: new Map<string, number>(),
    /** When the home island last had no room for a power plant, and for a building in `AI_OUTPOST_PROD_TYPES`. */
    powerFullAt: NEVER,
    homeFullAt: NEVER,
    /** The ground reserved for the Tech Center, in tiles. */
    tcLot: null as (Tile & { w: number; h: number }) | null,
    /** undefined: not searched yet; null: none within reach. */
    shore: undefined as Tile | null | undefined,
    /** How many power plants the side has ordered toward the shore for a dock, and when it last tried to build one. */
    dockSteps: 0,
    dockStepAt: NEVER,

    // Oil
    /** The keys of these maps are "tx,ty". */
    derrickBuiltAt: new Map<string, number>(),
    platformBuiltAt: new Map<string, number>(),
    derrickDestroyLog: new Map<string, number[]>(),
    platformDestroyLog: new Map<string, number[]>(),
    derrickSkips: { far: 0, claimed: 0, hostile: 0, paused: 0 } as OilSkips,
    platformSkips: { far: 0, claimed: 0, hostile: 0, paused: 0 } as OilSkips,
    platformSpotAt: NEVER,
    guardLog: new Map<string, number[]>(),
    /** How far from home a calm side claims oil, in tiles, as last logged. */
    calmTerrMax: 0,
    /** A random delay, in seconds, that is added to `lateAt` in the profile's `derrickReach`. */
    calmLateJitter: 0,

    // What the side can afford
    richTier: 0,
    /** How many units above its army cap a rich side may have when its island is full. */
    isleCapExtra: 0,
    /** Whether the side, rich and with a full island, also buys the late research, and when this was last logged. */
    researchSink: false,
    rsLogAt: NEVER,
    isleArmyLogAt: NEVER,
    provoked: false,
    /** For a calm side: whether it trains faster (provoked), and may have a larger army (provoked or very rich). */
    calmSurge: false,
    calmArmyOpen: false,

    // Defences
    threatBearing: null as number | null,
    defenseArcPrimary: null as DefenseArc | null,
    defenseArcSecondary: null as DefenseArc | null,
    chokePoints: [] as ChokePoint[],
    /** Recent damage from aircraft, which fades over time: its value at `airPressAt`. */
    airPress: 0,
    airPressAt: NEVER,
    /** Failed orders for a Missile Launcher in a row, and when the side tries again after too many of them. */
    mlFailCount: 0,
    mlCooldownUntil: NEVER,
    /** How many fighting land units the home garrison lacks. */
    garShort: 0,
    garLogAt: NEVER,

    // Training
    unitProduceTimer: randomBetween(0, 2),
    reequipTimer: randomBetween(0, 3),
    openSea: false,
    /** The last count of each capped kind; a kind never counted is absent. */
    ownedLast: new Map<CapCountKey, number>(),
    /** The match second from which the side may plan a carrier; Infinity is never. */
    carrierAt: Number.POSITIVE_INFINITY,
    carrierGateLogged: false,
    /** When the count of carriers last fell: for one frame, a carrier that has just been finished isn't counted. */
    carrierDipAt: NEVER,
    /** When the side last bought a ship for its home fleet. */
    hfLastBuy: NEVER,
  };
}

// ---------------------------------------------------------------- what it saves for

export type SaveGoal =
  | 'ZEUS_SUB'
  | 'AIRCRAFT_CARRIER'
  | 'EXPERIMENTAL_FACTORY'
  | 'HOME_BATTERY'
  | 'HOME_FLEET'
  | 'RAPIER'
  | 'EXPERIMENTAL_UNIT'
  | 'STEALTH_BOMBER'
  | 'B2'
  | 'DETERRENT'
  | 'DETERRENT_BUILD'
  | 'DETERRENT_REACH'
  | 'DETERRENT_NUKE'
  | 'DERRICK_UPGRADE'
  | 'COUNTER_BATTERY'
  | 'SENTINEL';

/** The side's oil at an earlier moment, to tell whether it grows. */
interface StallMark {
  at: number;
  oil: number;
}

export interface DeterrentNeed {
  goal: 'DETERRENT_BUILD' | 'DETERRENT_REACH' | 'DETERRENT_NUKE';
  cost: number;
}

/** What an opponent keeps its oil for. Times are match seconds. */
export type Saving = ReturnType<typeof freshSaving>;

export function freshSaving() {
  return {
    /** By goal: when the saving began, the side's oil at an earlier moment, and until when the goal is given up. */
    saveFirst: new Map<SaveGoal, number>(),
    saveMark: new Map<SaveGoal, StallMark>(),
    saveGiveUp: new Map<SaveGoal, number>(),
    saveGoal: null as SaveGoal | null,
    saveAmount: 0,
    /**
     * The goal for which the budgets were last frozen, and the same goal once the saving for it has ended. Both are
     * null from the start of the pause that follows.
     */
    saveHeld: null as SaveGoal | null,
    saveClosed: null as SaveGoal | null,
    saveAbandoned: null as SaveGoal | null,
    saveAbandonReason: null as string | null,
    saveRestUntil: NEVER,
    /** Whether the budgets are frozen, and for which goal: not only for technology. */
    savingForTech: false,
    freezeGoal: null as SaveGoal | null,
    savingForMissile: false,

    /** Oil that unit purchases must not touch: for a derrick's upgrade, `cbGoal`, a Sentinel and a platform. */
    derrickReserve: 0,
    cbReserve: 0,
    sentReserve: 0,
    platReserve: 0,

    // What to buy once there is enough oil
    cbGoal: null as 'MISSILE_SHIELD' | 'MISSILE_LAUNCHER' | null,
    zeusFirst: false,
    detGoal: null as DeterrentNeed | null,
    homeFleetNext: null as UnitType | null,
    expNext: null as UnitType | null,

    techSaveLogged: false,
    derrickSaveLogged: false,
    cbSaveLogged: false,
    sentSaveLogged: false,
  };
}
