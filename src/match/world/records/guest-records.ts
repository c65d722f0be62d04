import type { BuildingType } from '../buildings';
import type { EntityFields } from '../entity-fields';
import type { SideKey } from '../match-setup';
import type { ResearchKey } from '../research';
import type { Unchecked } from '../unchecked';
import type { UnitType } from '../units';
import type { CrashMode, DeathKind, NavalDeathOutcome } from './effects';
import type { Point } from './geometry';

/*
 * What the host of a match tells its guests about entities, shots and impacts. The names are short because they are
 * sent fifteen times a second.
 */

/**
 * What a guest learns about one entity: enough to draw the entity and to fill the panels of the guest's player. A
 * record is always complete, not a list of changes: an absent member has its value at rest or, in the record of an
 * enemy, is kept secret. A finished record is never changed. All guests of a team get the same object, and as long as
 * it is the same object as before, nothing has changed.
 *
 * Places and lengths are in world pixels, angles in radians, durations in seconds; all are rounded to the precision of
 * the wire format.
 */
export interface EntityRecord {
  id: number;
  type: UnitType | BuildingType;
  x: number;
  y: number;
  hp: number;
  side: SideKey;
  state: EntityFields['state'];
  facingAngle: number;
  isBuilding: boolean;
  dead?: true;

  // A death: its cause, the blast's origin and power, and the body's slide and flight.
  dk?: DeathKind;
  dox?: number;
  doy?: number;
  dp?: number;
  dvx?: number;
  dvy?: number;
  dz?: number;
  dvz?: number;
  /** The age of the corpse; only in the copy of the record that reports the death to a team. */
  deadTimer?: number;

  // An aircraft's fall: its kind, duration, drift, yaw rate and bank, and the seconds since it began.
  cm?: CrashMode;
  cf?: number;
  cvx?: number;
  cvy?: number;
  cs?: number;
  cbank?: number;
  ct?: number;

  // A ship's sinking: its kind, duration, heel and roll rate, whether the bow goes first, and the seconds since it
  // began.
  sm?: NavalDeathOutcome['mode'];
  sd?: number;
  sl?: number;
  slr?: number;
  sb?: 0 | 1;
  st?: number;

  /** Seconds for which the unit still lies knocked down, and whether it fell to the right (1) or to the left (−1). */
  kd?: number;
  ks?: 1 | -1;

  // Units and buildings.
  trainQueue?: readonly UnitType[];
  trainTimer?: number;
  ammo?: number;
  ammoReloadTimer?: number;
  interceptCooldown?: number;
  /** The Air Operation point. */
  ao?: [x: number, y: number];

  // Buildings.
  constructing?: boolean;
  constructProgress?: number;
  powered?: boolean;
  rallyPoint?: Point;
  rallyPath?: readonly Point[];
  upgradeLevel?: number;
  upgrading?: true;
  upgradeTimer?: number;
  repairing?: true;
  repairTimer?: number;
  researchKey?: ResearchKey;
  researchQueue?: readonly ResearchKey[];
  researchTimer?: number;
  garrisoned?: readonly number[];
  ammoQueue?: number;
  doorOpenTimer?: number;
  lastAttackAngle?: number;
  /** The seconds until a launcher has reloaded, rounded up. */
  attackTimer?: number;
  /** The queued targets of a Tactical Launcher, null for a strike on the ground. `sq` is null if the queue is empty. */
  sq?: readonly (number | null)[] | null;
  /** Whether the launcher picks targets by itself. */
  ta?: 0 | 1;

  // Units.
  targetId?: number;
  /** How many waypoints are still queued. */
  wq?: number;
  /** The unit is on the way back of its patrol. */
  pb?: 1;
  kills?: number;
  vetLevel?: number;
  /** A veteran's maximum hit points. */
  mh?: number;
  /**
   * The unit is deployed. HIMARS, Mobile Radar, Sentinel and SCUD each have a flag of their own, all others use
   * `deployed`.
   */
  deployed?: true;
  himarsDeployed?: true;
  radarDeployed?: true;
  sentinelDeployed?: true;
  scudDeployed?: true;
  scudLoaded?: 0 | 1;
  deployPhase?: NonNullable<EntityFields['deployPhase']>;
  deployProgress?: number;
  turretAngle?: number;
  turretAngle2?: number;
  /** The second turret's reload and target. */
  attackTimer2?: number;
  targetId2?: number;
  /** How many launchers the unit's interceptor network has. */
  icNet?: number;
  samAmmo?: number;
  salvoLeft?: number;
  salvoReloading?: boolean;
  salvoReloadPct?: number;
  /** A Battleship's missiles and their reload. */
  bsa?: number;
  bsr?: number;
  /** A Dreadnought's tactical missiles and their reload. */
  dta?: number;
  dtr?: number;
  /**
   * A Dreadnought's close-in guns: both aims in hundredths of a radian, a bit for each gun that fires, and the distance
   * to each gun's target.
   */
  cw?: [aim0: number, aim1: number, firing: number, reach0: number, reach1: number];
  /** How many bursts the close-in guns have left. */
  cwa?: number;
  /** A Prism Tank's charge, and whether it is still charging. */
  pc?: number;
  pg?: 1;
  /** The game time of a healer's last repair. */
  rp?: number;

  // Submarines.
  weaponsHold?: true;
  subSurfaced?: true;
  subDivePhase?: NonNullable<EntityFields['subDivePhase']>;
  subDiveProgress?: number;
  subMissileLoaded?: false;
  /** A Zeus Submarine's loaded silo tubes, the reload of the next tube, and the loaded torpedoes. */
  zl?: number;
  zr?: number;
  tl?: number;

  // Transports, drones and aircraft.
  cargo?: readonly number[];
  cargoType?: EntityFields['cargoType'];
  droneIds?: readonly number[];
  carrierId?: number;
  droneSpawnTimer?: number;
  /** Drones inside their carrier. */
  ds?: number;
  homeBaseId?: number | null;
  deckSlot?: number | null;
  /** While the aircraft takes off or lands: the phase and, on an Airfield, the leg and the progress along this leg. */
  al?: [phase: string] | [phase: string, leg: string, progress: number];
  /** Flares and chaff spent. */
  fl?: number;
  ch?: number;
  /** Fuel in percent. */
  fu?: number;
  /** Whether the aircraft flies home, and whether it has lost its base. */
  rb?: 1;
  nb?: 1;
  /** Seconds for which the repair cross is still shown. */
  afh?: number;
  /** An early-warning aircraft's station, and whether it goes back there. */
  aw?: [x: number, y: number];
  awr?: 1;
  /** Heat-seeking missiles left. */
  a2?: number;
  /** A carpet run: its centre and heading. */
  cb?: [cx: number, cy: number, ang: number];
  /** How far the wings are swept back, from 0 to 20. */
  sw?: number;
}

/** The wire's format can't hold wrong types for these members. */
type SureMember = 'id' | 'type' | 'x' | 'y' | 'hp' | 'side' | 'state' | 'facingAngle' | 'isBuilding' | 'dead';
/** An entity's record as a guest gets it. Its other members are checked where they are copied to the entity. */
export type SentRecord = Pick<EntityRecord, SureMember> & Unchecked<Omit<EntityRecord, SureMember>>;

/** Where a shot went, for the page's sounds and for guests, whose machines replay the shot. */
export interface ShotRecord {
  /** The target's place. */
  tx?: number;
  ty?: number;
  /** How many shots the burst has. */
  n?: number;
  /**
   * Further places, x and y in turn: of the tanks that boost a prism beam, or of the targets to which lightning jumps.
   */
  c?: number[];
  /** The heading of the Bastion that fired, in radians. */
  a?: number;
}

/** A launch, which looks and sounds different from a shot. */
export type LaunchTag = 'L_INT' | 'L_SHD' | 'L_NAV' | 'L_TAC' | 'L_BOMB' | 'L_MSL' | 'L_ZEUS' | 'L_SILO';

/**
 * The type of the unit or building that fired, or the kind of shot. `SILO_LAUNCH` only warns the enemies of the
 * launching side; its event has no real position.
 */
export type ShotKind =
  | UnitType
  | BuildingType
  | LaunchTag
  | 'DREAD_CIWS'
  | 'SPIDER_MSL'
  | 'SPIDER_SHL'
  | 'HEAL'
  | 'SAM_LAUNCH'
  | 'SILO_LAUNCH';

/** One shot or launch, for guests to see and hear it. */
export interface AttackEvent extends ShotRecord {
  t: ShotKind;
  /** Whole world pixels. */
  x: number;
  y: number;
  /** The side that launched; only with `SILO_LAUNCH`. */
  s?: SideKey;
}

/** The kinds of impacts and other visible events, in mid-air or on the ground. */
export type ImpactKind =
  | 'missile'
  /** A Splitter opens. */
  | 'split'
  | 'torp'
  | 'intercept'
  | 'interceptAir'
  | 'ciws'
  | 'bomb'
  | 'moab'
  | 'shell'
  | 'shadow'
  | 'dray'
  | 'flare'
  | 'chaff'
  /** An anti-air missile ends without a hit. */
  | 'puff'
  /** A torpedo sinks at the end of its run. */
  | 'bubl'
  /** An interceptor destroys itself. */
  | 'isd';

/** One impact or other event of something in flight, for guests to see and hear it. */
export interface ImpactEvent {
  t: ImpactKind;
  /** Whole world pixels. */
  x: number;
  y: number;

  // A missile's kind, and the size of its effects where that isn't 1.
  silo?: boolean;
  upg?: boolean;
  nuke?: boolean;
  rkt?: boolean;
  scud?: boolean;
  fx?: number;

  // A shell's kind: a tank's shell, a heavy one, a grenade.
  tnk?: true;
  hvy?: boolean;
  gren?: boolean;

  /** The heading of a Splitter or of the aircraft that puts out a decoy. */
  a?: number;

  /**
   * The sides that a huge bomb has hurt. They are shown its blast even where they see nothing else. The host doesn't
   * send this list.
   */
  hit?: SideKey[];
}
