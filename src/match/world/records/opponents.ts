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
  | '_sentOwnedLast'
  | '_aegisOwnedLast'
  | '_acvOwnedLast'
  | '_ptOwnedLast'
  | '_carrierOwnedLast'
  | '_hfOwnedDESTROYER'
  | '_hfOwnedAEGIS'
  | '_hfOwnedBATTLESHIP';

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
  _lastLoggedPhase: Phase | null;
  _evolve: EvolveSchedule | null;
  /** It holds the seat of a player who dropped out, and never speaks. */
  _mpTakeover: boolean;
  _chat: ChatState | null;

  // Threat and defence
  threatTimer: number;
  /** Enemy force at home: 0 none, 1 light, 2 an attack, 3 a heavy one. */
  threatLevel: number;
  _threatSides: Map<SideKey, number>;
  _chatThreatSide: SideKey | null;
  _missileThreatAt: number;
  playerComp: PlayerComposition;
  playerAirCount: number;
  playerLandCount: number;
  buildingDamageRallyCD: number;
  _ccDefenseCD: number;
  derrickRallyCooldowns: Map<number, number>;
  _baseHitAt: number;
  _baseHitBy: SideKey | null;
  /** The ship that last hit one of its buildings, and when. */
  _shelledBy: number | null;
  _shelledAt: number;
  /** When an enemy silo missile last burst near one of its buildings. */
  _hitByMissile: number;
  _hitByMissileSide: SideKey | null;
  threatBearing: number | null;
  defenseArcPrimary: DefenseArc | null;
  defenseArcSecondary: DefenseArc | null;
  chokePoints: ChokePoint[];
  lastArcCheck: number;
  _retreatTimer: number;
  _defenseTimer: number;
  _defenderBuf: Unit[];
  _enemyScoreMap: Map<number, number>;
  _sortedEnemyBuf: Entity[];
  _reengageTimer: number;
  _harpoonHuntTimer: number;
  /** Air damage taken lately, as it stood at `_airPressAt`. */
  _airPress: number;
  _airPressAt: number;

  // Aggression and strategy
  aggressionTimer: number;
  aggression: number;
  baseAggression: number;
  lastBuildingCount: number | null;
  directive: Directive | null;
  _analystTimer: number;
  _analystFirstRun: boolean;
  _lastAnalystRun: number;
  _analystLastBldCount: number | null;
  /** Build targets worked out in this run of the strategist, and those of the run before. */
  _overrideLatch: Map<string, number>;
  _overrideLatchPrev: Map<string, number> | null;
  _stratLedger: Map<StrategyKey, LedgerEntry>;
  _stratBase: StrategyBase | null;
  _survivalLastUnits: number | null;
  _survivalCount: number;
  _peakDerricks: number;
  _prevBuildingsSeen: number | null;
  _crisisRing: { lost: number; derricks: number }[];
  _crisisPrevThreat: number;
  _valueLostTo: Map<SideKey, number>;
  _lastLossBy: SideKey | null;
  _lastLossAt: number;
  _armyKilledOf: Map<SideKey, number>;
  _focusSide: SideKey | null;
  _focusLostPrev: Map<SideKey, number>;
  _focusHurt: Map<SideKey, number>;
  _punishRing: Map<SideKey, number>[];
  /** A rival whose army has just been destroyed: one wave goes at it before the window closes. */
  _punishSide: SideKey | null;
  _punishUntil: number;
  _lastPunishT: number;

  // Knowledge
  _fogUpdateTimer: number;
  _vision: AIVisionGrid | null;
  /** In the order in which the buildings were first seen; null before the first tick. */
  _knownEnemyBldgMap: Map<number, KnownBuilding> | null;
  _enemyBldBuf: Building[];
  _enemyBldFrame: number;
  _seenUnitAt: Map<number, number>;
  _seenEnemyBuf: Unit[];
  /** When each of the 6 by 6 sectors of the map was last scouted; null before the first tick. */
  _fogSectors: number[] | null;
  _foeSpawns: FoeSpawn[] | null;
  _nukeSeen: Set<SideKey>;
  _intel: AIIntel | null;
  _rapierThreat: number;
  _rapierThreatT: number;

  // Building
  lastBuildCheck: number;
  _placeQueue: QueuedPlacement[];
  /** When the last queued building is to appear. */
  _placeClock: number;
  _provoked: boolean;
  _richTier: number;
  _isleCapExtra: number;
  _researchSink: boolean;
  _bldPos: Map<number, Point>;
  _lossSpots: LossSpot[];
  /** By "tx,ty". */
  _derrickBuiltAt: Map<string, number>;
  _platformBuiltAt: Map<string, number>;
  _derrickDestroyLog: Map<string, number[]>;
  _platformDestroyLog: Map<string, number[]>;
  _derrickSkips: OilSkips;
  _platformSkips: OilSkips;
  _platformSpotAt: number;
  _guardLog: Map<string, number[]>;
  _foreignBodies: { t: number; n: number; set: Set<number> } | null;
  /** When the last search of a kind found no room. */
  _noRoomAt: Map<string, number>;
  _powerFullAt: number;
  _homeFullAt: number;
  _tcLot: (Tile & { w: number; h: number }) | null;
  /** undefined: not searched yet; null: none within reach. */
  _shore: Tile | null | undefined;
  _dockSteps: number;
  _dockStepAt: number;
  _openSea: boolean;
  _mlFailCount: number;
  _mlCooldownUntil: number;
  _calmTerrMax: number;
  _calmLateJitter: number;
  _rsLogAt: number;
  _isleArmyLogAt: number;
  _garShort: number;
  _garLogAt: number;

  // The wall ring: tiles by their index
  _wallRing: number[] | null;
  _wallGaps: Set<number> | null;
  _wallGapCentres: number[] | null;
  _wallReserved: Set<number> | null;
  _wallInside: Uint8Array | null;
  _wallRegion: WallRegion | null;
  _wallCoreCap: number | null;
  _wallLineCount: number;
  _wallPlanWait: number;
  _wallKeepOpen: Set<number> | null;
  _wallGrowTick: number;
  _wallGrowMaxed: boolean;
  _wallStale: number[];

  // Saving
  _saveFirst: Map<SaveGoal, number>;
  _saveMark: Map<SaveGoal, StallMark>;
  _saveGiveUp: Map<SaveGoal, number>;
  _saveGoal: SaveGoal | null;
  _saveAmount: number;
  _saveHeld: SaveGoal | null;
  _saveClosed: SaveGoal | null;
  _saveAbandoned: SaveGoal | null;
  _saveAbandonReason: string | null;
  _saveRestUntil: number;
  _savingForTech: boolean;
  _freezeGoal: SaveGoal | null;
  _savingForMissile: boolean;
  /** Oil that unit purchases leave in the bank, by what it is kept for. */
  _derrickReserve: number;
  _cbReserve: number;
  _sentReserve: number;
  _platReserve: number;
  _cbGoal: 'MISSILE_SHIELD' | 'MISSILE_LAUNCHER' | null;
  _zeusFirst: boolean;
  _detGoal: DeterrentNeed | null;
  _homeFleetNext: UnitType | null;
  _expNext: UnitType | null;
  _techSaveLogged: boolean;
  _derrickSaveLogged: boolean;
  _cbSaveLogged: boolean;
  _sentSaveLogged: boolean;

  // Training
  unitProduceTimer: number;
  _reequipTimer: number;
  /** The last count of each capped kind; a kind never counted is absent. */
  _ownedLast: Map<CapCountKey, number>;
  /** From when it may think of a carrier; Infinity is never. */
  _carrierAt: number;
  _carrierGateLogged: boolean;
  _carrierDipAt: number;
  _hfLastBuy: number;

  // Waves
  attackTimer: number;
  hasAttacked: boolean;
  _pendingAttackOrders: PendingAttackOrder[];
  /** The last wave that left, counted from 1, and the number the next one will take. */
  _waveId: number;
  _waveIdPending: number;
  _waveStrikeId: number | null;
  _waveStrikeAt: number;
  _lastAttackLaunchTime: number;
  _lastWaveLossTime: number;
  _lastWaveResult: WaveResult | null;
  _suppressLogged: string | null;
  _atkCooldownLogged: boolean;
  _crossWaterSuppressions: number;
  _tgtTry: Map<number, TargetTry>;
  _scoutUntil: number;
  _loggedHold: boolean;
  _waveHist: WaveNote[];
  _massSince: number | null;
  _massLogAt: number;
  _groupRetreatTimer: number;
  _staged: boolean;
  _stagedForce: number[] | null;
  _stageTimer: number;
  _congestionTimer: number;

  // Rage
  _rageMeter: number | null;
  _rageUnitDeaths: number;
  _rageBldDeaths: number;
  _rageCooldownUntil: number;
  _rageWaterUntil: number;
  _rageSuppressUntil: number;
  _rageHeldLogged: boolean;
  _defCounterTimer: number;
  _prevThreatForCounter: number;
  _lastRepelBonus: number;
  _chatThreatAt: number;
  _chatRepelAt: number;

  // Raids, scouts and escorts
  harassTimer: number;
  _lastHarassType: number | null;
  airRaidTimer: number;
  _lastLauncherStrike: number;
  _transportTimer: number;
  scoutTimer: number;
  airScoutTimer: number;
  airPatrolIds: Set<number>;
  _airInterceptTimer: number;
  _fleetEscortTimer: number;
  _sentinelTimer: number;
  _carrierTimer: number;
  _carrierFallback: Map<number, boolean>;
  _carrierStrikeAt: Map<number, number>;
  _b120Timer: number;
  _b120StrikeAt: number;
  _b120HoldLog: number;
  _b2Timer: number;
  _b2StrikeAt: number;

  // Strikes
  _aiMissileTimer: number;
  _nukeCooldown: number;
  _nukeStrikeLog: NukeStrikeNote[];
  _chatNukeReadySaid: boolean;
  _aiTacticalTimer: number;
  _aiShadowTimer: number;
  _shadowDroneSent: number;
  _shadowDroneLost: number;
  /** Drawn once; null until then. */
  _shadowRaidMode: boolean | null;

  // The calm doctrine
  _grudge: Map<SideKey, Grudge>;
  _calmStrikeAt: number;
  _calmSurge: boolean;
  _calmArmyOpen: boolean;
  _calmAssessTimer: number;
  _calmIncome: number;
  _calmCoreLast: number | null;
  _calmCoreLost: number[];
  _calmTurretPeak: number;
  _calmIntruders: CalmIntruder[];
  _calmOwnInBlast: (Point & { v: number })[];
  _calmAssault: Map<SideKey, CalmAssault>;
  _calmRevenge: CalmRevenge | null;
  /** 0 to 1. */
  _calmDesp: number;
  _chatDesp: number;
  _calmEsc: CalmEscalation | null;
  _calmCampTimer: number;
  _calmCampFrom: Map<number, Point>;
  _calmRaid: CalmRaid | null;
  _calmRaidSide: SideKey | null;
  _calmRevengeNow: boolean;
  _calmRaidSent: number | null;
  _calmRaidSentIds: number[] | null;
  _lastCalmRaid: number;
  _lastCalmRevenge: number;
  _calmStrike: CalmStrike | null;
  _lastCalmStrike: number;
  _calmLeashTimer: number;
  _calmWarSide: SideKey | null;
  _calmWarNuke: boolean;
  _calmRestUntil: number;
  _calmPicket: Point | null;
}
