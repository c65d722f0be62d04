import type { BuildingType } from './buildings';
import type { SideKey } from './match-setup';
import type {
  AircraftDeathOutcome,
  DeathContext,
  DeathKind,
  NavalDeathOutcome,
  VehicleDeathOutcome,
} from './records/effects';
import type { Point, Tile } from './records/geometry';
import type { TileKind } from './records/ground';
import type { AirMission, CarpetRun, DelayedRound, GroundPathPoint, LaunchOrder, WaypointLeg } from './records/orders';
import type { ClaimKey, Missile, Shell, SiloOrder, StrikeOrder } from './records/strikes';
import type { ResearchKey } from './research';
import type { UnitType } from './units';

type EntityState = 'idle' | 'moving' | 'attacking' | 'attackground' | 'patrol' | 'garrisoned' | 'docked';
type MoveType = 'land' | 'sea' | 'air' | 'amphibious';
type CargoType = 'infantry' | 'vehicle';
type AirLeg = 'taxi' | 'hold' | 'roll' | 'land' | 'taxiIn' | 'stack' | 'final';

/** A moment that hasn't come yet. */
export const NEVER = Number.NEGATIVE_INFINITY;

/**
 * Every field of every unit and building at rest, in one order, so that the engine gives them all one shape and
 * reading a field is one access whatever the type. Nothing adds or deletes a field afterwards. It is a class without
 * behaviour for that reason alone: in a literal of this length, every write of a fraction would allocate.
 *
 * Places and lengths are world pixels, angles radians, durations seconds, moments points on the match clock, unless
 * a comment says otherwise. A duration rests at 0, an id at null, a moment at NEVER; `undefined` says that the type
 * doesn't have the thing at all.
 */
export class EntityFields {
  // What every step reads of everybody comes first, side by side in memory.
  // Who it is.
  type = '' as UnitType | BuildingType;
  isBuilding = false;
  dead = false;
  state: EntityState = 'idle';
  side: SideKey = 'neutral';
  /** Alliance of the present frame: 0 neutral, above 0 a team, below 0 a lone side. Absent until the next frame. */
  _tk: number | undefined = undefined;
  moveType: MoveType = 'land';
  id = 0;

  // Where it is and where it goes.
  x = 0;
  y = 0;
  /** Pixels. */
  w = 0;
  h = 0;
  _sepR = 0;
  /** Pixels covered in the last step, not a speed. */
  vx = 0;
  vy = 0;
  facingAngle = Math.PI / 2;
  path: Point[] = [];
  pathIdx = 0;
  _stuckJit = 0;
  _stuckTimer = 0;
  _stuckAx: number | null = null;
  _stuckAy: number | null = null;
  holdPos: Point | null = null;
  /** Present on transports. */
  cargo: number[] | undefined = undefined;
  knockdown = 0;
  blastVX = 0;
  blastVY = 0;

  // Its fight.
  targetId: number | null = null;
  attackTimer = 0;
  /** How far the clock ran past 0: the next reload is shorter by it. */
  _attackTimerOver = 0;
  aggroTimer = 0;
  _targetScanTimer = 0;
  range = 0;
  attack = 0;
  /** Pixels on a unit, tiles on a building. */
  vision = 0;
  hp = 0;
  maxHp = 0;
  _roundQueue: DelayedRound[] | null = null;
  _prismCharging = false;
  _prismCharge = 0;
  /** Where an ordered target was last seen; the chase is on a leash from here. */
  _orderTX: number | null = null;
  _orderTY: number | null = null;

  // What keeps it busy.
  constructing = false;
  upgrading = false;
  powered = false;
  repairing = false;
  /** Paid for, head first. */
  trainQueue: UnitType[] = [];
  _artRecoil = 0;
  deployPhase: 'deploying' | 'retracting' | null = null;
  scudDeployed = false;
  /** Present on jets; null without a base. */
  homeBaseId: number | null | undefined = undefined;
  _waveAge = 0;
  _waveId = 0;
  _flankTargetId: number | null = null;
  _civAct: 'pushups' | 'laptop' | 'jog' | null = null;

  // A unit on its way.
  _waypoints: WaypointLeg[] | null = null;
  turretAngle = Math.PI / 2;
  targetId2: number | null = null;
  lastTrackX: number | null = null;
  lastTrackY: number | null = null;
  exhaustTimer = 0;
  trailTimer = 0;
  _tankRecoil = 0;
  _sniperRecoil = 0;
  _artyRecoil = 0;
  _himarsRecoil = 0;
  _pathPending = false;
  _repathCooldown = NEVER;
  returningToBase = false;
  _carpetRun: CarpetRun | null = null;
  speed = 0;

  // What every unit and building has.
  deadTimer = 0;
  kills = 0;
  /** Absent on a type without a magazine. */
  ammo: number | undefined = undefined;
  ammoReloadTimer = 0;
  interceptCooldown = 0;
  /** Lowest id of the battery's network; 0 when it stands alone. */
  icNetId = 0;
  icNetSize = 0;
  _icSeen = 0;
  trainTimer = 0;
  /** Present on whatever aircraft are based on. */
  launchQueue: number[] | undefined = undefined;
  airOp: Point | null = null;
  _catCool = 0;
  _catId: number | null = null;
  _landId: number | null = null;
  _lastRollAt = NEVER;
  /** Absent until it has fired. */
  lastAttackAngle: number | undefined = undefined;
  /** On the display's clock. */
  _lastHitTime = NEVER;
  _deathKind: DeathKind | null = null;
  _deathCtx: DeathContext | null = null;
  _purge = false;
  /** Stops both clocks while its picture is taken. */
  _lodProbeTime: number | undefined = undefined;
  _slinkSeen = 0;
  _slinkIdx = 0;
  _mpRec: object | null = null;
  _mpFullRec: object | null = null;
  _mpFogAt = 0;
  _mpFogRec: object | null = null;
  _mpEnRec: object | null = null;
  _mpEnSrc: object | null = null;
  _mpFrozen = false;
  _mpSe: object | null = null;
  _mpWireHp = 0;
  _mpDying = false;
  _mpMissCount = 0;

  // Buildings.
  tx = 0;
  ty = 0;
  constructProgress = 0;
  constructTime = 0;
  upgradeTimer = 0;
  upgradeLevel = 1;
  _pendingUpgradeLevel = 0;
  repairTimer = 0;
  _smokeTimer = 0;
  _trainSideT = 0;
  _airFullNote = false;
  rallyPoint: Point | null = null;
  rallyPath: Point[] | null = null;
  doorOpen = 0;
  doorOpenTimer = 0;
  /** Absent while the silo rests. */
  _siloDoorT: number | undefined = undefined;
  _siloOrder: SiloOrder | null = null;
  ammoQueue = 0;
  strikeQueue: StrikeOrder[] = [];
  autoTarget = true;
  _tlAutoMissile: Missile | null = null;
  _tlAutoSince = NEVER;
  _tlAutoTargetId: number | null = null;
  _tlAutoX = 0;
  _tlAutoY = 0;
  _tlAutoScanAt = NEVER;
  researchKey: ResearchKey | null = null;
  researchTimer = 0;
  researchQueue: ResearchKey[] = [];
  /** Present on whatever soldiers can enter. */
  garrisoned: number[] | undefined = undefined;
  _nextScanAt = NEVER;
  _ccWarnCD = NEVER;
  /** Absent until someone has looked. */
  _nearBridge: boolean | undefined = undefined;
  _waterBodySize: number | undefined = undefined;
  _derrickGuard = false;

  // A unit's body and its way.
  visionBonus = 0;
  vetLevel = 0;
  _pathReqId = 0;
  /** Tiles. */
  _pathGoalX: number | null = null;
  _pathGoalY: number | null = null;
  _pathPartial = false;
  _partialHops = 0;
  _pathFailCount = 0;
  _stuckTries = 0;
  _stuckGoalD: number | null = null;
  _radFlee = NEVER;
  currentTileT: TileKind | undefined = undefined;
  noSelect = false;

  // Its orders.
  _orderedTargetId: number | null = null;
  playerOrder = false;
  patrolA: Point | null = null;
  patrolB: Point | null = null;
  patrolDir: 1 | -1 = 1;
  /** One of the two ends, told by identity. */
  _patrolNoPath: Point | null = null;
  _patrolStuckLeg: Point | null = null;
  attackGroundX: number | null = null;
  attackGroundY: number | null = null;
  _waypointAppend = false;
  /** What a fight interrupted: the move's goal in tiles … */
  _savedGoalX: number | null = null;
  _savedGoalY: number | null = null;
  _savedPlayerOrder = false;
  _savedWaypoints: WaypointLeg[] | null = null;
  /** … or the ordered attack. */
  _savedTargetId: number | null = null;
  _savedTX: number | null = null;
  _savedTY: number | null = null;
  _giveUpId: number | null = null;
  _giveUpUntil = NEVER;
  _fireTile: Tile | null = null;
  _fireTileFor: number | null = null;
  _fireTileTX = 0;
  _fireTileTY = 0;
  _garrisonTarget: number | null = null;
  _loadTargets: number[] | null = null;
  _loadType: CargoType | null = null;
  cargoType: CargoType | null = null;

  // Its looks around and the hits it took.
  _idleScanTimer = 0;
  _lastHitGT = NEVER;
  _repairing = NEVER;
  _healScanAt = NEVER;
  /** Present on interceptor batteries. */
  interceptorMax: number | undefined = undefined;
  interceptClaims: ClaimKey[] | null = null;
  _flaresUsed = 0;
  _flareT = NEVER;
  _chaffUsed = 0;
  _chaffT = NEVER;

  // Weapons of single types.
  _prismTarget: number | null = null;
  _prismChargeAt = NEVER;
  turretAngle2 = 0;
  attackTimer2 = 0;
  _attackTimer2Over = 0;
  recoil1 = 0;
  recoil2 = 0;
  samAmmo = 0;
  samReloadTimer = 0;
  samCooldown = 0;
  /** Recoil of each tube of the Dreadnought's two turrets. */
  _dgB1: number[] | null = null;
  _dgB2: number[] | null = null;
  _dg1Want: number | null = null;
  _dg2Want: number | null = null;
  _dg1Left = 0;
  _dg2Left = 0;
  _dg1Timer = 0;
  _dg2Timer = 0;
  _dg1Tid: number | null = null;
  _dg2Tid: number | null = null;
  _dg1Tx = 0;
  _dg1Ty = 0;
  _dg2Tx = 0;
  _dg2Ty = 0;
  _dg1Dmg = 0;
  _dg2Dmg = 0;
  _dtAmmo = 0;
  _dtReload = 0;
  _dtMissile: Missile | null = null;
  _dtSince = NEVER;
  _dtTargetId: number | null = null;
  _dtX = 0;
  _dtY = 0;
  _dtScanAt = NEVER;
  _cwAmmo = 0;
  _cwReload = 0;
  /** Port and starboard, here and in the next four. */
  _cwAng: [number, number] | null = null;
  _cwFire: [number, number] | null = null;
  _cwLen: [number, number] | null = null;
  _cwCd: [number, number] | null = null;
  _cwTgt: [Missile | Shell | null, Missile | Shell | null] | null = null;
  /** Absent means full. */
  _bsMissileAmmo: number | undefined = undefined;
  _bsMissileReload = 0;
  _bsSalvoCooldown = 0;
  __bsSalvoCooldownOver = 0;
  _bsVlsScan = 0;
  _spiderShellTimer = 0;
  __spiderShellTimerOver = 0;
  _salvoLeft = 0;
  _salvoTimer = 0;
  _salvoX: number | null = null;
  _salvoY: number | null = null;
  _salvoReloading = false;
  _salvoReloadPct = 0;

  // Deploying.
  deployTimer = 0;
  deployProgress = 0;
  himarsDeployed = false;
  radarDeployed = false;
  sentinelDeployed = false;
  scudLoaded = false;
  _scudBlast = 0;
  _scudReloadTotal = 0;
  _scudReloadLeft = 0;

  // Submarines.
  subSurfaced = false;
  subDivePhase: 'diving' | 'surfacing' | null = null;
  subDiveTimer = 0;
  /** 0 dived, 1 surfaced. */
  subDiveProgress = 1;
  subMissileLoaded = false;
  weaponsHold = false;
  /** Absent means full, as with the silo tubes. */
  _torpLoaded: number | undefined = undefined;
  _torpReload = 0;
  _zeusLoaded: number | undefined = undefined;
  _zeusReload = 0;
  _zeusSalvoLeft = 0;
  _zeusSalvoTimer = 0;
  _zeusSalvoX = 0;
  _zeusSalvoY = 0;
  _zeusSalvoTargetId: number | null = null;
  _zeusSalvoGround = false;
  _zeusWaitMissile: Missile | null = null;
  _zeusWaitSince = NEVER;
  _zeusLastSilo = 0;
  /** Seconds since a silo last fired. */
  _zeusLastSiloT = Number.POSITIVE_INFINITY;

  // Aircraft and their bases.
  deckSlot: number | null = null;
  /** Present on whatever must land again. */
  fuel: number | undefined = undefined;
  returnRetryTimer = 0;
  airfieldRepairTimer = 0;
  airfieldHealing = 0;
  _carrierRepairT = 0;
  _carrierReturn = false;
  _deckPhase: 'parked' | 'launching' | 'landing' | null = null;
  _deckT = 0;
  _landSlot: number | null = null;
  _launchFrom: Point | null = null;
  _landFrom: Point | null = null;
  _pendingOrder: LaunchOrder | null = null;
  _launchAfterLanding = false;
  _airDir: 1 | -1 = 1;
  _airBingo = false;
  _airLoiter: Point | null = null;
  /** Absent while it has a base. */
  _airNoBaseT: number | undefined = undefined;
  _airLeg: AirLeg | null = null;
  _airPath: GroundPathPoint[] | null = null;
  _airPathT = 0;
  _taxiStart = NEVER;
  _airMission: AirMission | null = null;
  _airOpHold = false;
  _carpetSetting = false;
  _airRunPh = 0;
  _airRunD = 0;
  _airRunTid = -1;
  _airRunAway: 1 | -1 = 1;
  _awacsStation: Point | null = null;
  _awacsResume = false;
  _awacsAuto = false;
  _awacsBank = 0;
  _awacsBankHold: number | undefined = undefined;
  _awacsPrevA = 0;
  _awacsPrevT = NEVER;
  _awacsDome = 0;
  _sbSweep = 1;
  _a2aS = 0;
  _rapBay: { kind: 'S' | 'L'; t0: number; sg: 1 | -1 } | null = null;
  _f6Rail: { i: number; t0: number; pi: number; pt0: number } | null = null;
  _rapBank = 0;
  _rapPrevA = 0;
  _rapPrevT = NEVER;
  _hlPitch = 0;
  _hlTilt = 0;
  _hlPrevT: number | null = null;
  _hlPrevX = 0;
  _hlPrevY = 0;
  _hlSpd = 0;
  _hlShot = 0;
  _hlEmptyT = 0;
  _airShadowK: number | undefined = undefined;

  // Drones and their carriers.
  droneIds: number[] | null = null;
  droneSpawnTimer = 0;
  _dronesStored = 0;
  carrierId: number | null = null;
  _storedInCarrier = false;
  shadowAge = 0;
  shadowMaxAge = 120;
  shadowTargetX: number | null = null;
  shadowTargetY: number | null = null;
  wobblePhase = 0;
  _buzzTimer = 0;
  _shadowShotDown = false;
  _shadowLossCounted = false;

  // Civilians, animals, and what a unit leaves on the ground and in the air.
  _civName = '';
  _civWander = false;
  _civWanderTimer = 0;
  _civActT = 0;
  _civActN = 0;
  _civJogA = 0;
  _civJogDir: 1 | -1 = 1;
  _civJogX = 0;
  _civJogY = 0;
  _civBubble: { age: number; duration: number } | null = null;
  _civSpd = 0;
  _bldgFleeScan = 0;
  _critterFleeScan = 0;
  _critterFleeing = false;
  _critterFleeTimer = 0;
  _critterWanderTimer = 0;
  _wakeX: number | null = null;
  _wakeY: number | null = null;
  _spiderDustT = 0;
  _bwStep = 0;
  _bwStepT = NEVER;
  _gsSmokeT = 0;
  _gsSmokeClk = NEVER;
  _dcSmokeT = 0;
  _dcSmokeClk = NEVER;
  _spiderWalkTimer = NEVER;
  _smokeTrail: { x: number; y: number; t: number }[] | null = null;
  _smokeTrailT = NEVER;

  // A computer opponent's notes on its own unit.
  aiRetreating = false;
  _aiRetreatSince = NEVER;
  _waveTargetId: number | null = null;
  _waveCommit = 0;
  _flankTimer = 0;
  _homeGuard = false;
  _escorting: number | null = null;
  _acvAssault = false;
  _acvUnloadX = 0;
  _acvUnloadY = 0;
  _thReady = false;
  _thReadySince = NEVER;
  /** Tiles. */
  _aiSentinelSpot: Point | null = null;
  _aiSentinelHp = 0;
  _aiSentinelTries = 0;
  _aiSentinelStall = 0;
  _aiSentinelLastPos: Point | null = null;
  _aiSentinelCovers = 0;

  // Blast, death and what is left.
  knockdownMax = 0;
  knockSide: 1 | -1 = 1;
  burning = false;
  _burnTimer = 0;
  _vehDeath: VehicleDeathOutcome | null = null;
  _airDeath: AircraftDeathOutcome | null = null;
  _navalDeath: NavalDeathOutcome | null = null;
  _bwDeath: 'gib' | 'dis' | 'half' | 'whole' | null = null;
  corpseState: string | null = null;
  corpsePose = 0;
  /** Bits: head 1, arms 2 and 4, legs 8 and 16. */
  corpseLost = 0;
  fallAngle = 0;
  corpseSpin = 0;
  corpseRot = 0;
  corpseZ = 0;
  corpseVZ = 0;
  corpseVX = 0;
  corpseVY = 0;
  corpseLanded = false;
  wreckState: 'wrecked' | 'gutted' | null = null;
  wreckTurret: 'attached' | 'shifted' | 'blown' | null = null;
  wreckTracks = 0;
  wreckTrackMask = 0;
  wreckPanels = 0;
  wreckSpin = 0;
  crashAlt0 = 0;
  crashAlt = 0;
  crashPeak = 0;
  crashT = 0;
  crashFall = 0;
  crashVX = 0;
  crashVY = 0;
  crashSpin = 0;
  crashBank = 0;
  _crashHit = false;
  _crashLinger = 0;
  _crashShed = 0;
  _crashShedIdx = 0;
  _crashShedT = 0;
  _crashTrail = 0;
  _sinkTime = 0;
  _sinkT = 0;
  _sinkList = 0;
  _sinkListTarget = 0;
  _sinkListRate = 0;
  _sinkBowFirst = false;
  _sinkFoamT = 0;
  _sinkSubmerged = false;
  _sinkLinger = 0;
  navalTurretsLost = 0;

  // How a guest shows it.
  _mpVetSeen = false;
  _mpPrismCharging = false;
  _mpRestX = 0;
  _mpRestY = 0;
  _mpOrderAt = NEVER;
  _mpLastX = 0;
  _mpLastY = 0;
  _mpTrackX = 0;
  _mpTrackY = 0;
  _mpWakeX = 0;
  _mpWakeY = 0;
}

/** Numbers that are only counted or looked up by, and stay whole. */
const WHOLE: ReadonlySet<string> = new Set([
  'id',
  'tx',
  'ty',
  'pathIdx',
  'icNetId',
  'icNetSize',
  '_icSeen',
  '_slinkSeen',
  '_slinkIdx',
]);

/**
 * Shows the engine once what each field may hold. Otherwise it would learn that field by field in the middle of a
 * battle, and change the shape of every entity on the map each time.
 */
export function settleEntityShape(): void {
  const sample = new EntityFields() as unknown as Record<string, unknown>;
  for (const name of Object.keys(sample)) {
    if (WHOLE.has(name)) continue;
    if (typeof sample[name] === 'number') {
      sample[name] = 0.5;
    } else {
      sample[name] = 1;
      sample[name] = {};
    }
  }
}
