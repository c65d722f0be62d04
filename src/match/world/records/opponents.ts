import type { BuildingType } from '../buildings';
import type { Building, Entity, Unit } from '../entity';
import type { SeatKey, SideKey } from '../match-setup';
import type { Personality, PersonalityKey, StrategyKey } from '../personalities';
import type { UnitType } from '../units';
import type { Attacker } from './effects';
import type { Point, Tile } from './geometry';
import type { ChatState } from './opponent-chat';

/*
 * The memory of the computer opponents. Times are match seconds, places world pixels and angles radians
 * unless a field says otherwise. A moment that has not come yet is -Infinity, a duration starts at 0.
 */

/** One side that a computer opponent plays. */
export interface AIEntry {
  state: AIState;
  helpers: AIHelpers;
  /** The tile it started from; stands in for the Command Center once that is gone. */
  baseX: number;
  baseY: number;
}

/** The stage of an opponent's game. */
export type Phase = 1 | 2 | 3;

// What one opponent can do ------------------------------------------------------------------------------------

/** What the operations of one opponent are bound to when they are made. */
export interface AIBinding {
  side: SeatKey;
  /** The start tile. */
  baseX: number;
  baseY: number;
  st: AIState;
  /** The finished set, for operations that use each other. */
  h: AIHelpers;
}

/** The operations of one side; a caller passes only what varies. */
export interface AIHelpers {
  /** The side's buildings of a type, finished or not. The list is shared: read it at once, never keep it. */
  getAllBuildings(type: BuildingType): readonly Building[];
  canAfford(cost: number): boolean;
  spend(amount: number): void;
  /** The top-left tile of a free spot for a footprint. */
  findBuildSpot(w: number, h: number, preferX?: number, preferY?: number, wants?: SiteWants): Tile | null;
  /** Pays for a building and queues its placement; false when it can't. */
  build(type: BuildingType, px?: number, py?: number, onPlaced?: (building: Building) => void): boolean;
  buildTurret(type: BuildingType): boolean;
  buildDerrick(): boolean;
  buildPlatform(): boolean;
  shellSpot(type: BuildingType): ShellSpot | null;
  /** True only when the wave really left. */
  launchAttack(attackers: readonly Unit[], phase: Phase, options?: LaunchOptions): boolean;
  assessThreat(): void;
  updateAggression(): void;
  tacticalRetreat(baseXPx: number, baseYPx: number): void;
  onBuildingDamaged(building: Building, attacker: Attacker, amount: number): void;
  updateDefenseArc(): void;
  detectChokePoints(): void;
}

/** What a building asks of its ground. */
export interface SiteWants {
  /** It stands on the preferred tile or nowhere. */
  onOil?: boolean;
  nearWater?: boolean;
  /** Nothing may crowd it. */
  lane?: boolean;
  /** It may stand on another island than the base. */
  outpost?: boolean;
}

export interface LaunchOptions {
  isEarlyRush?: boolean;
  /** Lowers the least size of the wave; it never raises it. */
  waveFloor?: number;
  /** Skips the cooldown. */
  force?: boolean;
}

/**
 * What every pass of one opponent's tick is given. It is one record refilled for each side, so a pass reads it
 * while it runs and never keeps it.
 */
export interface AITick {
  /** The simulation step in match seconds. */
  dt: number;
  now: number;
  side: SeatKey;
  st: AIState;
  h: AIHelpers;
  /** The side's living units, those of them that are idle, and its living buildings, as of the start of the frame. */
  units: Unit[];
  idle: Unit[];
  buildings: Building[];
  /** The start tile. */
  baseX: number;
  baseY: number;
  /** The base point in world pixels: the Command Center, or the corner of the start tile without one. */
  bx: number;
  by: number;
  phase: Phase;
  pDef: Readonly<Personality>;
  /** The directive in force; null once it has expired. */
  directive: Directive | null;
  /** How many more units this tick may order before the army cap; Infinity until the production pass sets it. */
  capLeft: number;
  /** A turtle's transports may still load and launch after its rage. */
  crossingOpen: boolean;
}

// What it knows -------------------------------------------------------------------------------------------------

/** Which parts of the map one side's eyes covered in the latest sighting pass. */
export interface AIVisionGrid {
  /** In cells of two by two tiles. */
  w: number;
  h: number;
  /** The number of the last pass that saw the cell; 0 is never. */
  grid: Uint32Array;
  /** One more than the largest radius stamped from this cell in the running pass. */
  srcR: Uint8Array;
  pass: number;
}

/** An enemy building the opponent has seen or been hit by, as it was then. */
export interface KnownBuilding {
  id: number;
  side: SideKey;
  x: number;
  y: number;
  type: BuildingType;
  time: number;
}

/** Where a rival started. */
export interface FoeSpawn {
  side: SideKey;
  x: number;
  y: number;
  /** When the opponent last looked at it; -1 is never. */
  seenAt: number;
  /** When it last aimed a warhead or a silo round there on a guess. */
  nukedAt: number;
  shotAt: number;
}

export type ArmyCategory = 'air' | 'naval' | 'armor' | 'infantry' | 'arty';

/** Shares or counts by army category. */
export type ArmyMix = Record<ArmyCategory, number>;

/** What an opponent believes of one rival's army. */
export interface IntelSideRecord {
  /** Unrounded, so that small corrections add up. */
  army: number;
  armyT: number;
  passes: number;
  mix: ArmyMix;
}

export interface IntelPassCount extends ArmyMix {
  n: number;
}

export interface AIIntel {
  sides: Map<SideKey, IntelSideRecord>;
  /** Units counted in the running pass. */
  seen: Set<number>;
  counts: Map<SideKey, IntelPassCount>;
}

/** The enemy composition that counter-building answers. */
export interface PlayerComposition {
  infantry: number;
  vehicles: number;
  heavyVeh: number;
  air: number;
  artillery: number;
  naval: number;
  turrets: number;
}

export interface CompositionBucket {
  airCount: number;
  landCount: number;
  air: number;
  naval: number;
  infantry: number;
  artillery: number;
  heavyVeh: number;
  vehicles: number;
}

/** Every side's armed buildings, missile launchers and Shadow Drones of this frame; readers leave out their allies. */
export interface ThreatCensus {
  turrets: Building[];
  launchers: Building[];
  drones: Unit[];
}

// Its base -----------------------------------------------------------------------------------------------------

/** A building that is paid for and waits to appear. */
export interface QueuedPlacement extends Tile {
  type: BuildingType;
  side: SeatKey;
  at: number;
  onPlaced: ((building: Building) => void) | null;
}

/** A bearing from the base, with the half of its width to either side. */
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

/** The tile from which to search for the next defence of the shell around the base. */
export interface ShellSpot extends Point {
  sector: number;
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

/** Inclusive tile bounds. */
export interface WallRegion {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

// What it saves for --------------------------------------------------------------------------------------------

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

/** The bank at an earlier moment, to tell whether it fills. */
interface StallMark {
  at: number;
  oil: number;
}

export interface DeterrentNeed {
  goal: 'DETERRENT_BUILD' | 'DETERRENT_REACH' | 'DETERRENT_NUKE';
  cost: number;
}

/** Under which name the last count of a capped kind of unit is on record. */
export type CapCountKey =
  | 'sentOwnedLast'
  | 'aegisOwnedLast'
  | 'acvOwnedLast'
  | 'ptOwnedLast'
  | 'carrierOwnedLast'
  | 'hfOwnedDESTROYER'
  | 'hfOwnedAEGIS'
  | 'hfOwnedBATTLESHIP';

/** Live and queued units of a capped kind. */
export interface CapCount {
  owned: number;
  /** Fewer than at the last count: one may be between its queue and the field, so none is ordered now. */
  dropped: boolean;
  have(): number;
  record(): void;
}

// Its attacks --------------------------------------------------------------------------------------------------

/** An order of a launched wave that waits for its turn. */
export interface PendingAttackOrder {
  u: Unit;
  type: 'attack' | 'move';
  /** For an attack. */
  targetId: number | null;
  /** For a move. */
  x: number;
  y: number;
  /** The building a flanking unit attacks from its waypoint. */
  flankTargetId: number | null;
  /** The building an escort covers. */
  escortId: number | null;
}

/** How often prongs were sent at a building that did not fall. */
export interface TargetTry {
  n: number;
  first: number;
  /** The lowest share of its health seen at a try. */
  best: number;
  /** It rests until then. */
  tired: number;
}

export interface WaveNote {
  t: number;
  size: number;
  /** Enemy buildings destroyed so far when it left. */
  k0: number;
  /** Buildings destroyed until the next wave left; null for the newest. */
  gain: number | null;
}

interface WaveResult {
  time: number;
  lossRatio: number;
}

/** A warhead of its own, which ground forces may follow up. */
export interface NukeStrikeNote extends Point {
  time: number;
  followedUp: boolean;
  pushExploited: boolean;
}

// The calm doctrine --------------------------------------------------------------------------------------------

/** What one enemy has done to a calm opponent, in full strikes of each class. */
export interface Grudge {
  ground: number;
  shelling: number;
  missile: number;
  nuke: number;
  silo: number;
  last: number;
  shellerId: number | null;
}

interface CalmIntruder extends Point {
  id: number;
  side: SideKey;
  /** What a round that hits it is worth, in oil. */
  v: number;
}

export interface CalmAssault {
  v: number;
  n: number;
  at: number;
}

interface CalmRevenge {
  side: SideKey;
  size: number;
  v: number;
}

interface CalmEscalation {
  level: 1 | 2;
  side: SideKey;
  until: number;
}

export interface CalmRaid {
  side: SideKey;
  waveId: number;
  since: number;
  size: number;
  revenge: boolean;
  ids: number[];
}

interface CalmStrike {
  targetId: number;
  ids: number[];
  since: number;
}

// Its strategy -------------------------------------------------------------------------------------------------

export type BudgetTier = 'econ' | 'prod' | 'def' | 'spec';

/** What the strategist asks of its own opponent until it expires. */
export interface Directive {
  strategy: StrategyKey | 'survival';
  /** Multipliers of the spending tiers; 1 when absent. */
  budgetMult: { [tier in BudgetTier]?: number };
  /** The least number of buildings of a type to aim for. */
  buildOverrides: { [type in BuildingType]?: number };
  /** Multipliers of production weights; 1 when absent. */
  unitWeightMult: { [type in UnitType]?: number };
  attackHold: boolean;
  /** 0 to 1; null leaves aggression alone. */
  aggressionOverride: number | null;
  forceNuke: boolean;
  expires: number;
  huntLaunchers?: boolean;
  /** The largest least size of a wave. */
  minWaveOverride?: number;
  sideStrategy?: StrategyKey;
  focusSide?: SideKey | null;
}

export interface LedgerEntry {
  penalty: number;
  t: number;
  fruitless: number;
}

/** The figures from which a running strategy is judged. */
export interface StrategyBase {
  name: StrategyKey;
  killed0: number;
  lost0: number;
  derricks0: number;
}

/** The personalities an evolving opponent climbs. */
export interface EvolveSchedule {
  ladder: readonly PersonalityKey[];
  /** Seconds from one step to the next. */
  delays: number[];
  stage: number;
  nextAt: number;
}

// All it remembers ---------------------------------------------------------------------------------------------

/** The whole memory of one computer opponent. */
export interface AIState {
  /** The row that every pass reads, by this key, at every use. */
  personality: PersonalityKey;
  /** Its copy of the side's balance. */
  oil: number;
  cmdCenter: number | null;
  /** Seconds it has played; the phase follows from it. */
  phaseTimer: number;
  phase: Phase;
  lastLoggedPhase: Phase | null;
  evolve: EvolveSchedule | null;
  /** It holds the seat of a player who dropped out, and never speaks. */
  mpTakeover: boolean;
  chat: ChatState | null;

  // Threat and defence
  threatTimer: number;
  /** Enemy force at home: 0 none, 1 light, 2 an attack, 3 a heavy one. */
  threatLevel: number;
  threatSides: Map<SideKey, number>;
  chatThreatSide: SideKey | null;
  missileThreatAt: number;
  playerComp: PlayerComposition;
  playerAirCount: number;
  playerLandCount: number;
  buildingDamageRallyCD: number;
  ccDefenseCD: number;
  derrickRallyCooldowns: Map<number, number>;
  baseHitAt: number;
  baseHitBy: SideKey | null;
  /** The ship that last hit one of its buildings, and when. */
  shelledBy: number | null;
  shelledAt: number;
  /** When an enemy silo missile last burst near one of its buildings. */
  hitByMissile: number;
  hitByMissileSide: SideKey | null;
  threatBearing: number | null;
  defenseArcPrimary: DefenseArc | null;
  defenseArcSecondary: DefenseArc | null;
  chokePoints: ChokePoint[];
  lastArcCheck: number;
  retreatTimer: number;
  defenseTimer: number;
  defenderBuf: Unit[];
  enemyScoreMap: Map<number, number>;
  sortedEnemyBuf: Entity[];
  reengageTimer: number;
  harpoonHuntTimer: number;
  /** Air damage taken lately, as it stood at `airPressAt`. */
  airPress: number;
  airPressAt: number;

  // Aggression and strategy
  aggressionTimer: number;
  aggression: number;
  baseAggression: number;
  lastBuildingCount: number | null;
  directive: Directive | null;
  analystTimer: number;
  analystFirstRun: boolean;
  lastAnalystRun: number;
  analystLastBldCount: number | null;
  /** Build targets worked out in this run of the strategist, and those of the run before. */
  overrideLatch: Map<string, number>;
  overrideLatchPrev: Map<string, number> | null;
  stratLedger: Map<StrategyKey, LedgerEntry>;
  stratBase: StrategyBase | null;
  survivalLastUnits: number | null;
  survivalCount: number;
  peakDerricks: number;
  prevBuildingsSeen: number | null;
  crisisRing: { lost: number; derricks: number }[];
  crisisPrevThreat: number;
  valueLostTo: Map<SideKey, number>;
  lastLossBy: SideKey | null;
  lastLossAt: number;
  armyKilledOf: Map<SideKey, number>;
  focusSide: SideKey | null;
  focusLostPrev: Map<SideKey, number>;
  focusHurt: Map<SideKey, number>;
  punishRing: Map<SideKey, number>[];
  /** A rival whose army has just been destroyed: one wave goes at it before the window closes. */
  punishSide: SideKey | null;
  punishUntil: number;
  lastPunishT: number;

  // Knowledge
  fogUpdateTimer: number;
  vision: AIVisionGrid | null;
  /** In the order in which the buildings were first seen; null before the first tick. */
  knownEnemyBldgMap: Map<number, KnownBuilding> | null;
  enemyBldBuf: Building[];
  enemyBldFrame: number;
  seenUnitAt: Map<number, number>;
  seenEnemyBuf: Unit[];
  /** When each of the 6 by 6 sectors of the map was last scouted; null before the first tick. */
  fogSectors: number[] | null;
  foeSpawns: FoeSpawn[] | null;
  nukeSeen: Set<SideKey>;
  intel: AIIntel | null;
  rapierThreat: number;
  rapierThreatT: number;

  // Building
  lastBuildCheck: number;
  placeQueue: QueuedPlacement[];
  /** When the last queued building is to appear. */
  placeClock: number;
  provoked: boolean;
  richTier: number;
  isleCapExtra: number;
  researchSink: boolean;
  bldPos: Map<number, Point>;
  lossSpots: LossSpot[];
  /** By "tx,ty". */
  derrickBuiltAt: Map<string, number>;
  platformBuiltAt: Map<string, number>;
  derrickDestroyLog: Map<string, number[]>;
  platformDestroyLog: Map<string, number[]>;
  derrickSkips: OilSkips;
  platformSkips: OilSkips;
  platformSpotAt: number;
  guardLog: Map<string, number[]>;
  foreignBodies: { t: number; n: number; set: Set<number> } | null;
  /** When the last search of a kind found no room. */
  noRoomAt: Map<string, number>;
  powerFullAt: number;
  homeFullAt: number;
  tcLot: (Tile & { w: number; h: number }) | null;
  /** undefined: not searched yet; null: none within reach. */
  shore: Tile | null | undefined;
  dockSteps: number;
  dockStepAt: number;
  openSea: boolean;
  mlFailCount: number;
  mlCooldownUntil: number;
  calmTerrMax: number;
  calmLateJitter: number;
  rsLogAt: number;
  isleArmyLogAt: number;
  garShort: number;
  garLogAt: number;

  // The wall ring: tiles by their index
  wallRing: number[] | null;
  wallGaps: Set<number> | null;
  wallGapCentres: number[] | null;
  wallReserved: Set<number> | null;
  wallInside: Uint8Array | null;
  wallRegion: WallRegion | null;
  wallCoreCap: number | null;
  wallLineCount: number;
  wallPlanWait: number;
  wallKeepOpen: Set<number> | null;
  wallGrowTick: number;
  wallGrowMaxed: boolean;
  wallStale: number[];

  // Saving
  saveFirst: Map<SaveGoal, number>;
  saveMark: Map<SaveGoal, StallMark>;
  saveGiveUp: Map<SaveGoal, number>;
  saveGoal: SaveGoal | null;
  saveAmount: number;
  saveHeld: SaveGoal | null;
  saveClosed: SaveGoal | null;
  saveAbandoned: SaveGoal | null;
  saveAbandonReason: string | null;
  saveRestUntil: number;
  savingForTech: boolean;
  freezeGoal: SaveGoal | null;
  savingForMissile: boolean;
  /** Oil that unit purchases leave in the bank, by what it is kept for. */
  derrickReserve: number;
  cbReserve: number;
  sentReserve: number;
  platReserve: number;
  cbGoal: 'MISSILE_SHIELD' | 'MISSILE_LAUNCHER' | null;
  zeusFirst: boolean;
  detGoal: DeterrentNeed | null;
  homeFleetNext: UnitType | null;
  expNext: UnitType | null;
  techSaveLogged: boolean;
  derrickSaveLogged: boolean;
  cbSaveLogged: boolean;
  sentSaveLogged: boolean;

  // Training
  unitProduceTimer: number;
  reequipTimer: number;
  /** The last count of each capped kind; a kind never counted is absent. */
  ownedLast: Map<CapCountKey, number>;
  /** From when it may think of a carrier; Infinity is never. */
  carrierAt: number;
  carrierGateLogged: boolean;
  carrierDipAt: number;
  hfLastBuy: number;

  // Waves
  attackTimer: number;
  hasAttacked: boolean;
  pendingAttackOrders: PendingAttackOrder[];
  /** The last wave that left, counted from 1, and the number the next one will take. */
  waveId: number;
  waveIdPending: number;
  waveStrikeId: number | null;
  waveStrikeAt: number;
  lastAttackLaunchTime: number;
  lastWaveLossTime: number;
  lastWaveResult: WaveResult | null;
  suppressLogged: string | null;
  atkCooldownLogged: boolean;
  crossWaterSuppressions: number;
  tgtTry: Map<number, TargetTry>;
  scoutUntil: number;
  loggedHold: boolean;
  waveHist: WaveNote[];
  massSince: number | null;
  massLogAt: number;
  groupRetreatTimer: number;
  staged: boolean;
  stagedForce: number[] | null;
  stageTimer: number;
  congestionTimer: number;

  // Rage
  rageMeter: number | null;
  rageUnitDeaths: number;
  rageBldDeaths: number;
  rageCooldownUntil: number;
  rageWaterUntil: number;
  rageSuppressUntil: number;
  rageHeldLogged: boolean;
  defCounterTimer: number;
  prevThreatForCounter: number;
  lastRepelBonus: number;
  chatThreatAt: number;
  chatRepelAt: number;

  // Raids, scouts and escorts
  harassTimer: number;
  lastHarassType: number | null;
  airRaidTimer: number;
  lastLauncherStrike: number;
  transportTimer: number;
  scoutTimer: number;
  airScoutTimer: number;
  airPatrolIds: Set<number>;
  airInterceptTimer: number;
  fleetEscortTimer: number;
  sentinelTimer: number;
  carrierTimer: number;
  carrierFallback: Map<number, boolean>;
  carrierStrikeAt: Map<number, number>;
  b120Timer: number;
  b120StrikeAt: number;
  b120HoldLog: number;
  b2Timer: number;
  b2StrikeAt: number;

  // Strikes
  aiMissileTimer: number;
  nukeCooldown: number;
  nukeStrikeLog: NukeStrikeNote[];
  chatNukeReadySaid: boolean;
  aiTacticalTimer: number;
  aiShadowTimer: number;
  shadowDroneSent: number;
  shadowDroneLost: number;
  /** Drawn once; null until then. */
  shadowRaidMode: boolean | null;

  // The calm doctrine
  grudge: Map<SideKey, Grudge>;
  calmStrikeAt: number;
  calmSurge: boolean;
  calmArmyOpen: boolean;
  calmAssessTimer: number;
  calmIncome: number;
  calmCoreLast: number | null;
  calmCoreLost: number[];
  calmTurretPeak: number;
  calmIntruders: CalmIntruder[];
  calmOwnInBlast: (Point & { v: number })[];
  calmAssault: Map<SideKey, CalmAssault>;
  calmRevenge: CalmRevenge | null;
  /** 0 to 1. */
  calmDesp: number;
  chatDesp: number;
  calmEsc: CalmEscalation | null;
  calmCampTimer: number;
  calmCampFrom: Map<number, Point>;
  calmRaid: CalmRaid | null;
  calmRaidSide: SideKey | null;
  calmRevengeNow: boolean;
  calmRaidSent: number | null;
  calmRaidSentIds: number[] | null;
  lastCalmRaid: number;
  lastCalmRevenge: number;
  calmStrike: CalmStrike | null;
  lastCalmStrike: number;
  calmLeashTimer: number;
  calmWarSide: SideKey | null;
  calmWarNuke: boolean;
  calmRestUntil: number;
  calmPicket: Point | null;
}
