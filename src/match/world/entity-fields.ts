import type { BuildingDef, BuildingType } from './buildings';
import type { SideKey } from './match-setup';
import type { Armament, Contact, MainGun } from './records/armament';
import type { Creature } from './records/creature';
import type { Death } from './records/death';
import type { DeathContext, DeathKind } from './records/effects';
import type { AirDeck, DroneBay, Flight } from './records/flight';
import type { Point, Tile } from './records/geometry';
import type { TileKind } from './records/ground';
import type { GroundMarks } from './records/ground-marks';
import type { GuestNotes, ToldRecords } from './records/guest-memory';
import type { OpponentNotes } from './records/opponent-notes';
import type { DelayedRound } from './records/orders';
import type { ShadowFlight } from './records/shadow-flight';
import type { ClaimKey, SiloOrder, StrikeOrder } from './records/strikes';
import type { SubmarineGear } from './records/submarine-gear';
import type { CargoType, UnitOrder } from './records/unit-order';
import type { ResearchKey } from './research';
import type { UnitDef, UnitType } from './units';

type EntityState = 'idle' | 'moving' | 'attacking' | 'attackground' | 'patrol' | 'garrisoned' | 'docked';
type MoveType = 'land' | 'sea' | 'air' | 'amphibious';

/** A moment before all others, for what hasn't happened yet. */
export const NEVER = Number.NEGATIVE_INFINITY;

/** A coordinate that is infinitely far from every place. */
export const NOWHERE = Number.NEGATIVE_INFINITY;

/**
 * All fields of units and buildings, with their values at rest. Every entity has them all in this order, and none is
 * added or deleted later: so the engine gives all entities one shape and reads their fields fast. This is a class only
 * for speed, too: in an object literal of this length, every write of a fraction would allocate memory.
 *
 * Unless a comment says otherwise, places and lengths are in world pixels, angles in radians and durations in seconds;
 * moments are times on the match clock. At rest, a duration is 0, an id null and a moment NEVER. `undefined` mostly
 * means that the type doesn't have the thing at all.
 */
export class EntityFields {
  // First come the fields that every step reads of every entity, in the order in which they are read, so that they lie
  // side by side in memory.

  // What it is, and where.
  type = '' as UnitType | BuildingType;
  /** The type's row in `UDEF` or `BDEF`. Looking it up by type in every step would cost a tenth of the time. */
  def: Readonly<UnitDef> | Readonly<BuildingDef> | null = null;
  isBuilding = false;
  dead = false;
  state: EntityState = 'idle';
  side: SideKey = 'neutral';
  /**
   * Alliance of the present frame: 0 neutral, above 0 a team, below 0 a lone side. A new entity has none until the next
   * frame.
   */
  tk: number | undefined = undefined;
  moveType: MoveType = 'land';
  /** How much room a unit takes on the ground or at sea, in px around its centre. */
  radius = 0;
  id = 0;
  submarine: SubmarineGear | null = null;
  x = 0;
  y = 0;
  /** The entity's index in the frame's grids: among the bodies for a unit, among the footprints for a building. */
  bodyAt = 0;
  /** In pixels for a unit, in tiles for a building. */
  vision = 0;

  // What it is doing, and what stops it.
  knockdown = 0;
  /** The speed at which a blast throws a soldier, px/s. */
  blastVX = 0;
  blastVY = 0;
  shadow: ShadowFlight | null = null;
  flight: Flight | null = null;
  targetId: number | null = null;
  /** What a unit has been told to do. */
  order: UnitOrder | null = null;
  deployPhase: 'deploying' | 'retracting' | null = null;
  /** Deployed and ready; only some types can deploy. */
  deployed = false;
  /** Set while a submarine dives or surfaces. */
  subDivePhase: 'diving' | 'surfacing' | null = null;
  subSurfaced = false;
  path: Point[] = [];
  pathIdx = 0;
  facingAngle = Math.PI / 2;
  /** Pixels covered in the last step, not a speed. */
  vx = 0;
  vy = 0;
  /** Present on transports. */
  cargo: number[] | undefined = undefined;

  // Whether it is stuck, and where its turrets point.
  stuckTries = 0;
  /** A moving unit that stays within a tile of this place for too long is stuck. */
  stuckAx = NOWHERE;
  stuckAy = NOWHERE;
  /** Seconds spent within a tile of that place, and seconds without progress. */
  stuckJit = 0;
  stuckTimer = 0;
  /** A Dreadnought's front and rear turret. */
  guns: [MainGun, MainGun] | null = null;
  turretAngle = Math.PI / 2;
  /** The recoil of a gun, falling from 1 at the shot (1.5 on a HIMARS) to 0. `recoil2` is for a rear turret. */
  recoil = 0;
  recoil2 = 0;
  creature: Creature | null = null;
  /** Where it left its last track mark. */
  lastTrackX = NOWHERE;
  lastTrackY = NOWHERE;
  marks: GroundMarks | null = null;

  // Its weapons, its rank and its search for targets.
  roundQueue: DelayedRound[] | null = null;
  attackTimer = 0;
  /** Seconds by which `attackTimer` ran past 0. The next reload is shortened by them. */
  attackTimerOver = 0;
  attack = 0;
  vetLevel = 0;
  range = 0;
  aggroTimer = 0;
  returningToBase = false;
  targetScanTimer = 0;
  idleScanTimer = 0;
  prismCharging = false;
  armament: Armament | null = null;

  // For units and buildings.
  /** The size of a building in pixels; 0 for a unit. */
  w = 0;
  h = 0;
  hp = 0;
  maxHp = 0;
  deadTimer = 0;
  kills = 0;
  notes: OpponentNotes | null = null;
  /** Absent on a type without a magazine. */
  ammo: number | undefined = undefined;
  ammoReloadTimer = 0;
  interceptCooldown = 0;
  /** For an interceptor launcher: the lowest id in its network, or 0 while it isn't deployed. */
  icNetId = 0;
  icNetSize = 0;
  /** The value of `networkStamp` when the launcher last had a network. */
  icSeen = 0;
  trainTimer = 0;
  deck: AirDeck | null = null;
  /** Absent until it has fired. */
  lastAttackAngle: number | undefined = undefined;
  /** When it was last hit, on the display's clock. */
  lastHitTime = NEVER;
  deathKind: DeathKind | null = null;
  deathCtx: DeathContext | null = null;
  /** The entity has been taken off the field, or is about to be. */
  purge = false;
  told: ToldRecords | null = null;
  /** The side's player is missing, so a base's Air Operation sends no aircraft. */
  mpFrozen = false;
  guest: GuestNotes | null = null;

  // Buildings.
  constructing = false;
  upgrading = false;
  powered = false;
  repairing = false;
  /** Units that are paid for, the next one first. */
  trainQueue: UnitType[] = [];
  tx = 0;
  ty = 0;
  constructProgress = 0;
  constructTime = 0;
  upgradeTimer = 0;
  upgradeLevel = 1;
  pendingUpgradeLevel = 0;
  repairTimer = 0;
  chimneyTimer = 0;
  /** Seconds for which a rotorcraft has been trained while the jet before it waits for a parking place. */
  trainSideT = 0;
  /** Set while a jet waits for a parking place, so that the player is told only once. */
  airFullNote = false;
  rallyPoint: Point | null = null;
  rallyPath: Point[] | null = null;
  /** How far the doors are open, from 0 to 1. */
  doorOpen = 0;
  doorOpenTimer = 0;
  /** Seconds since a silo's lid began to open; absent while it is shut. */
  siloDoorT: number | undefined = undefined;
  siloOrder: SiloOrder | null = null;
  ammoQueue = 0;
  /** The last target that a Tactical Launcher or a Dreadnought's tubes chose by themselves. */
  contact: Contact | null = null;
  strikeQueue: StrikeOrder[] = [];
  autoTarget = true;
  researchKey: ResearchKey | null = null;
  researchTimer = 0;
  researchQueue: ResearchKey[] = [];
  /** Present on buildings that soldiers can enter. */
  garrisoned: number[] | undefined = undefined;
  nextScanAt = NEVER;
  /** Absent until it has been measured. */
  waterBodySize: number | undefined = undefined;
  derrickGuard = false;

  // A unit's speed and its path.
  pathPending = false;
  repathCooldown = NEVER;
  speed = 0;
  visionBonus = 0;
  pathReqId = 0;
  pathPartial = false;
  /** How many times the unit has continued a partial path since its last move order. */
  partialHops = 0;
  pathFailCount = 0;
  /** How far away the goal was when the unit was last stuck, px. */
  stuckGoalD: number | null = null;
  /** The game time at which a computer's unit was last told to leave the radiation cloud that it is in. */
  radFlee = NEVER;
  currentTileT: TileKind | undefined = undefined;
  noSelect = false;

  // How it carries out its orders.
  /** The last target that the unit couldn't get to, and the game time until which the unit ignores it. */
  giveUpId: number | null = null;
  giveUpUntil = NEVER;
  /** The tile from which to shoot across the shore, the target's id, and the tile where the target was then. */
  fireTile: Tile | null = null;
  fireTileFor: number | null = null;
  fireTileTX = 0;
  fireTileTY = 0;
  cargoType: CargoType | null = null;
  /** The order that the unit has put off, for a fight of its own choice or because its way was blocked. */
  interrupted: UnitOrder | null = null;

  // Hits, repairs and countermeasures.
  /** When a unit was last hit, on the match clock; not set on buildings. */
  lastHitGT = NEVER;
  /** The game time at which this unit last healed or repaired another one. */
  lastTreatment = NEVER;
  healScanAt = NEVER;
  interceptClaims: ClaimKey[] | null = null;
  flaresUsed = 0;
  flareT = NEVER;
  chaffUsed = 0;
  chaffT = NEVER;

  // Weapons of single types.
  prismTarget: number | null = null;
  prismChargeAt = NEVER;
  salvoLeft = 0;
  /** The salvo's reload, as the host told it; absent on the machine that decides the match. */
  salvoReloading: boolean | undefined = undefined;
  /** The progress of that reload: from 0 to 1, not in percent. */
  salvoReloadPct: number | undefined = undefined;
  salvoTimer = 0;
  salvoX: number | null = null;
  salvoY: number | null = null;
  prismCharge = 0;

  // Deploying.
  deployTimer = 0;
  deployProgress = 0;
  scudLoaded = false;
  scudReloadTotal = 0;
  scudReloadLeft = 0;

  // Aircraft and their bases.
  /** Present on jets; null without a base. */
  homeBaseId: number | null | undefined = undefined;
  drones: DroneBay | null = null;
  carrierId: number | null = null;
  storedInCarrier = false;

  // Blast, death and what is left.
  knockdownMax = 0;
  /** The side to which the last blast knocked a soldier over: 1 for east, -1 for west. */
  knockSide: 1 | -1 = 1;
  death: Death | null = null;
}

/** Fields that hold only whole numbers. */
const WHOLE: ReadonlySet<string> = new Set(['id', 'bodyAt', 'tx', 'ty', 'pathIdx', 'icNetId', 'icNetSize', 'icSeen']);

/**
 * Numbers that nearly every unit changes in nearly every step. The engine overwrites these in place, while the others
 * allocate memory for every new fraction.
 */
// biome-ignore format: by what they tell
const FLOWING: ReadonlySet<string> = new Set([
  'x', 'y', 'facingAngle', 'vx', 'vy', 'turretAngle', 'stuckAx', 'stuckAy', 'stuckJit', 'stuckTimer',
  'lastTrackX', 'lastTrackY', 'attackTimer', 'attackTimerOver', 'aggroTimer', 'targetScanTimer', 'idleScanTimer',
]);

/**
 * Shows the engine in advance what each field may hold. Otherwise the engine would find this out during a battle, field
 * by field, and change the shape of every entity on the map each time.
 */
export function settleEntityShape(): void {
  const sample = new EntityFields() as unknown as Record<string, unknown>;
  for (const name of Object.keys(sample)) {
    if (WHOLE.has(name)) continue;
    if (FLOWING.has(name)) {
      sample[name] = 0.5;
    } else {
      sample[name] = 1;
      sample[name] = {};
    }
  }
}
