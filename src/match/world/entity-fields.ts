import type { BuildingType } from './buildings';
import type { SideKey } from './match-setup';
import type { Creature } from './records/creature';
import type { Death } from './records/death';
import type { DeathContext, DeathKind } from './records/effects';
import type { Point, Tile } from './records/geometry';
import type { TileKind } from './records/ground';
import type { GuestNotes, ToldRecords } from './records/guest-memory';
import type { OpponentNotes } from './records/opponent-notes';
import type { AirMission, CarpetRun, DelayedRound, GroundPathPoint, LaunchOrder, WaypointLeg } from './records/orders';
import type { ShadowFlight } from './records/shadow-flight';
import type { ClaimKey, Missile, Shell, SiloOrder, StrikeOrder } from './records/strikes';
import type { ResearchKey } from './research';
import type { UnitType } from './units';

type EntityState = 'idle' | 'moving' | 'attacking' | 'attackground' | 'patrol' | 'garrisoned' | 'docked';
type MoveType = 'land' | 'sea' | 'air' | 'amphibious';
/** What a transport has aboard: never both. */
export type CargoType = 'infantry' | 'vehicle';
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
  tk: number | undefined = undefined;
  moveType: MoveType = 'land';
  id = 0;

  // Where it is and where it goes.
  x = 0;
  y = 0;
  /** Pixels. */
  w = 0;
  h = 0;
  sepR = 0;
  /** Pixels covered in the last step, not a speed. */
  vx = 0;
  vy = 0;
  facingAngle = Math.PI / 2;
  path: Point[] = [];
  pathIdx = 0;
  stuckJit = 0;
  stuckTimer = 0;
  stuckAx: number | null = null;
  stuckAy: number | null = null;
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
  attackTimerOver = 0;
  aggroTimer = 0;
  targetScanTimer = 0;
  range = 0;
  attack = 0;
  /** Pixels on a unit, tiles on a building. */
  vision = 0;
  hp = 0;
  maxHp = 0;
  roundQueue: DelayedRound[] | null = null;
  prismCharging = false;
  prismCharge = 0;
  /** Where an ordered target was last seen; the chase is on a leash from here. */
  orderTX: number | null = null;
  orderTY: number | null = null;

  // What keeps it busy.
  constructing = false;
  upgrading = false;
  powered = false;
  repairing = false;
  /** Paid for, head first. */
  trainQueue: UnitType[] = [];
  artRecoil = 0;
  deployPhase: 'deploying' | 'retracting' | null = null;
  scudDeployed = false;
  /** Present on jets; null without a base. */
  homeBaseId: number | null | undefined = undefined;
  notes: OpponentNotes | null = null;
  creature: Creature | null = null;

  // A unit on its way.
  waypoints: WaypointLeg[] | null = null;
  turretAngle = Math.PI / 2;
  targetId2: number | null = null;
  lastTrackX: number | null = null;
  lastTrackY: number | null = null;
  exhaustTimer = 0;
  trailTimer = 0;
  tankRecoil = 0;
  sniperRecoil = 0;
  artyRecoil = 0;
  himarsRecoil = 0;
  pathPending = false;
  repathCooldown = NEVER;
  returningToBase = false;
  carpetRun: CarpetRun | null = null;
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
  icSeen = 0;
  trainTimer = 0;
  /** Present on whatever aircraft are based on. */
  launchQueue: number[] | undefined = undefined;
  airOp: Point | null = null;
  catCool = 0;
  catId: number | null = null;
  landId: number | null = null;
  lastRollAt = NEVER;
  /** Absent until it has fired. */
  lastAttackAngle: number | undefined = undefined;
  /** On the display's clock. */
  lastHitTime = NEVER;
  deathKind: DeathKind | null = null;
  deathCtx: DeathContext | null = null;
  purge = false;
  /** Stops both clocks while its picture is taken. */
  lodProbeTime: number | undefined = undefined;
  slinkSeen = 0;
  slinkIdx = 0;
  told: ToldRecords | null = null;
  mpFrozen = false;
  guest: GuestNotes | null = null;

  // Buildings.
  tx = 0;
  ty = 0;
  constructProgress = 0;
  constructTime = 0;
  upgradeTimer = 0;
  upgradeLevel = 1;
  pendingUpgradeLevel = 0;
  repairTimer = 0;
  chimneyTimer = 0;
  trainSideT = 0;
  airFullNote = false;
  rallyPoint: Point | null = null;
  rallyPath: Point[] | null = null;
  doorOpen = 0;
  doorOpenTimer = 0;
  /** Absent while the silo rests. */
  siloDoorT: number | undefined = undefined;
  siloOrder: SiloOrder | null = null;
  ammoQueue = 0;
  strikeQueue: StrikeOrder[] = [];
  autoTarget = true;
  tlAutoMissile: Missile | null = null;
  tlAutoSince = NEVER;
  tlAutoTargetId: number | null = null;
  tlAutoX = 0;
  tlAutoY = 0;
  tlAutoScanAt = NEVER;
  researchKey: ResearchKey | null = null;
  researchTimer = 0;
  researchQueue: ResearchKey[] = [];
  /** Present on whatever soldiers can enter. */
  garrisoned: number[] | undefined = undefined;
  nextScanAt = NEVER;
  ccWarnCD = NEVER;
  /** Absent until someone has looked. */
  nearBridge: boolean | undefined = undefined;
  waterBodySize: number | undefined = undefined;
  derrickGuard = false;

  // A unit's body and its way.
  visionBonus = 0;
  vetLevel = 0;
  pathReqId = 0;
  /** Tiles. */
  pathGoalX: number | null = null;
  pathGoalY: number | null = null;
  pathPartial = false;
  partialHops = 0;
  pathFailCount = 0;
  stuckTries = 0;
  stuckGoalD: number | null = null;
  radFlee = NEVER;
  currentTileT: TileKind | undefined = undefined;
  noSelect = false;

  // Its orders.
  orderedTargetId: number | null = null;
  playerOrder = false;
  patrolA: Point | null = null;
  patrolB: Point | null = null;
  patrolDir: 1 | -1 = 1;
  /** One of the two ends, told by identity. */
  patrolNoPath: Point | null = null;
  patrolStuckLeg: Point | null = null;
  attackGroundX: number | null = null;
  attackGroundY: number | null = null;
  waypointAppend = false;
  /** What a fight interrupted: the move's goal in tiles … */
  savedGoalX: number | null = null;
  savedGoalY: number | null = null;
  savedPlayerOrder = false;
  savedWaypoints: WaypointLeg[] | null = null;
  /** … or the ordered attack. */
  savedTargetId: number | null = null;
  savedTX: number | null = null;
  savedTY: number | null = null;
  giveUpId: number | null = null;
  giveUpUntil = NEVER;
  fireTile: Tile | null = null;
  fireTileFor: number | null = null;
  fireTileTX = 0;
  fireTileTY = 0;
  garrisonTarget: number | null = null;
  loadTargets: number[] | null = null;
  loadType: CargoType | null = null;
  cargoType: CargoType | null = null;

  // Its looks around and the hits it took.
  idleScanTimer = 0;
  lastHitGT = NEVER;
  beingRepaired = NEVER;
  healScanAt = NEVER;
  /** Present on interceptor batteries. */
  interceptorMax: number | undefined = undefined;
  interceptClaims: ClaimKey[] | null = null;
  flaresUsed = 0;
  flareT = NEVER;
  chaffUsed = 0;
  chaffT = NEVER;

  // Weapons of single types.
  prismTarget: number | null = null;
  prismChargeAt = NEVER;
  turretAngle2 = 0;
  attackTimer2 = 0;
  attackTimer2Over = 0;
  recoil1 = 0;
  recoil2 = 0;
  samAmmo = 0;
  samReloadTimer = 0;
  samCooldown = 0;
  /** Recoil of each tube of the Dreadnought's two turrets. */
  dgB1: number[] | null = null;
  dgB2: number[] | null = null;
  dg1Want: number | null = null;
  dg2Want: number | null = null;
  dg1Left = 0;
  dg2Left = 0;
  dg1Timer = 0;
  dg2Timer = 0;
  dg1Tid: number | null = null;
  dg2Tid: number | null = null;
  dg1Tx = 0;
  dg1Ty = 0;
  dg2Tx = 0;
  dg2Ty = 0;
  dg1Dmg = 0;
  dg2Dmg = 0;
  dtAmmo = 0;
  dtReload = 0;
  dtMissile: Missile | null = null;
  dtSince = NEVER;
  dtTargetId: number | null = null;
  dtX = 0;
  dtY = 0;
  dtScanAt = NEVER;
  cwAmmo = 0;
  cwReload = 0;
  /** Port and starboard, here and in the next four. */
  cwAng: [number, number] | null = null;
  cwFire: [number, number] | null = null;
  cwLen: [number, number] | null = null;
  cwCd: [number, number] | null = null;
  cwTgt: [Missile | Shell | null, Missile | Shell | null] | null = null;
  /** Absent means full. */
  bsMissileAmmo: number | undefined = undefined;
  bsMissileReload = 0;
  bsSalvoCooldown = 0;
  bsSalvoCooldownOver = 0;
  bsVlsScan = 0;
  spiderShellTimer = 0;
  spiderShellTimerOver = 0;
  salvoLeft = 0;
  salvoTimer = 0;
  salvoX: number | null = null;
  salvoY: number | null = null;

  // Deploying.
  deployTimer = 0;
  deployProgress = 0;
  himarsDeployed = false;
  radarDeployed = false;
  sentinelDeployed = false;
  scudLoaded = false;
  scudBlast = 0;
  scudReloadTotal = 0;
  scudReloadLeft = 0;

  // Submarines.
  subSurfaced = false;
  subDivePhase: 'diving' | 'surfacing' | null = null;
  subDiveTimer = 0;
  /** 0 dived, 1 surfaced. */
  subDiveProgress = 1;
  subMissileLoaded = false;
  weaponsHold = false;
  /** Absent means full, as with the silo tubes. */
  torpLoaded: number | undefined = undefined;
  torpReload = 0;
  zeusLoaded: number | undefined = undefined;
  zeusReload = 0;
  zeusSalvoLeft = 0;
  zeusSalvoTimer = 0;
  zeusSalvoX = 0;
  zeusSalvoY = 0;
  zeusSalvoTargetId: number | null = null;
  zeusSalvoGround = false;
  zeusWaitMissile: Missile | null = null;
  zeusWaitSince = NEVER;
  zeusLastSilo = 0;
  /** Seconds since a silo last fired. */
  zeusLastSiloT = Number.POSITIVE_INFINITY;

  // Aircraft and their bases.
  deckSlot: number | null = null;
  /** Present on whatever must land again. */
  fuel: number | undefined = undefined;
  returnRetryTimer = 0;
  airfieldRepairTimer = 0;
  airfieldHealing = 0;
  carrierRepairT = 0;
  carrierReturn = false;
  deckPhase: 'parked' | 'launching' | 'landing' | null = null;
  deckT = 0;
  landSlot: number | null = null;
  launchFrom: Point | null = null;
  landFrom: Point | null = null;
  pendingOrder: LaunchOrder | null = null;
  launchAfterLanding = false;
  airDir: 1 | -1 = 1;
  airBingo = false;
  airLoiter: Point | null = null;
  /** Absent while it has a base. */
  airNoBaseT: number | undefined = undefined;
  airLeg: AirLeg | null = null;
  airPath: GroundPathPoint[] | null = null;
  airPathT = 0;
  taxiStart = NEVER;
  airMission: AirMission | null = null;
  airOpHold = false;
  carpetSetting = false;
  airRunPh = 0;
  airRunD = 0;
  airRunTid = -1;
  airRunAway: 1 | -1 = 1;
  awacsStation: Point | null = null;
  awacsResume = false;
  awacsAuto = false;
  awacsBank = 0;
  awacsPrevA = 0;
  awacsPrevT = NEVER;
  awacsDome = 0;
  sbSweep = 1;
  a2aS = 0;
  rapBay: { kind: 'S' | 'L'; t0: number; sg: 1 | -1 } | null = null;
  f6Rail: { i: number; t0: number; pi: number; pt0: number } | null = null;
  rapBank = 0;
  rapPrevA = 0;
  rapPrevT = NEVER;
  hlPitch = 0;
  hlTilt = 0;
  hlPrevT: number | null = null;
  hlPrevX = 0;
  hlPrevY = 0;
  hlSpd = 0;
  hlShot = 0;
  hlEmptyT = 0;
  airShadowK: number | undefined = undefined;

  // Drones and their carriers.
  droneIds: number[] | null = null;
  droneSpawnTimer = 0;
  dronesStored = 0;
  carrierId: number | null = null;
  storedInCarrier = false;
  shadow: ShadowFlight | null = null;

  // Civilians, animals, and what a unit leaves on the ground and in the air.
  wakeX: number | null = null;
  wakeY: number | null = null;
  spiderDustT = 0;
  bwStep = 0;
  bwStepT = NEVER;
  gsSmokeT = 0;
  gsSmokeClk = NEVER;
  dcSmokeT = 0;
  dcSmokeClk = NEVER;
  spiderWalkTimer = NEVER;
  smokeTrail: { x: number; y: number; t: number }[] | null = null;
  smokeTrailT = NEVER;

  // A computer opponent's notes on its own unit.

  // Blast, death and what is left.
  knockdownMax = 0;
  knockSide: 1 | -1 = 1;
  death: Death | null = null;

  // How a guest shows it. A place that it has not had yet is absent.
}

/** Numbers that are only counted or looked up by, and stay whole. */
const WHOLE: ReadonlySet<string> = new Set([
  'id',
  'tx',
  'ty',
  'pathIdx',
  'icNetId',
  'icNetSize',
  'icSeen',
  'slinkSeen',
  'slinkIdx',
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
