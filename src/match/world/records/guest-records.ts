import type { BuildingType } from '../buildings';
import type { EntityFields } from '../entity-fields';
import type { SideKey } from '../match-setup';
import type { ResearchKey } from '../research';
import type { Unchecked } from '../unchecked';
import type { UnitType } from '../units';
import type { CrashMode, DeathKind, NavalDeathOutcome } from './effects';
import type { Point } from './geometry';

/*
 * What the host of a match tells its guests of what lives, shoots and bursts. The names are short because they travel
 * fifteen times a second.
 */

/**
 * What a guest learns of one entity: enough to draw it and to fill its player's panels. A record is always whole, so a
 * member that is absent stands for its value at rest and never for "unchanged". Once made it is never altered: all
 * guests of a team get the same object, and the same object as before means that nothing has changed.
 *
 * Places and lengths are world pixels, angles radians, durations seconds; all are rounded to what the wire has room
 * for.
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
  /** The age of the corpse; only in the copy that tells a team of the death. */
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

  /** Seconds for which the unit still lies knocked down, and the side to which it fell. */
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
  /** A launcher's reload, rounded up. */
  attackTimer?: number;
  /** The targets of a Tactical Launcher's queue, null for a strike on ground. */
  sq?: readonly (number | null)[] | null;
  /** Whether it picks targets by itself. */
  ta?: 0 | 1;

  // Units.
  targetId?: number;
  /** Queued legs still to run. */
  wq?: number;
  /** The unit is on the way back of its patrol. */
  pb?: 1;
  kills?: number;
  vetLevel?: number;
  /** A veteran's maximum hit points. */
  mh?: number;
  /** Deployed: SCUD, HIMARS, Mobile Radar and Sentinel have a flag of their own, all others use the first. */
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
  /** The second mount's reload and target. */
  attackTimer2?: number;
  targetId2?: number;
  /** The size of an interceptor's battery network. */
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
  /** Its close-in guns: both aims in hundredths of a radian, a bit for each that fires, and how far each reaches. */
  cw?: [aim0: number, aim1: number, firing: number, reach0: number, reach1: number];
  /** The bursts that the close-in guns have left. */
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
  /** A Zeus Submarine's loaded silo tubes, the reload of the next and its torpedoes. */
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
  /** While it takes off or lands: the phase and, on an Airfield, the leg and the progress along it. */
  al?: [phase: string] | [phase: string, leg: string, progress: number];
  /** Flares and chaff spent. */
  fl?: number;
  ch?: number;
  /** Fuel in percent. */
  fu?: number;
  /** Whether it flies home, and whether it has no base left. */
  rb?: 1;
  nb?: 1;
  /** Seconds for which the repair cross is still shown. */
  afh?: number;
  /** An early-warning aircraft's station, and whether it goes back there. */
  aw?: [x: number, y: number];
  awr?: 1;
  /** Heat-seekers left. */
  a2?: number;
  /** A carpet run: its centre and heading. */
  cb?: [cx: number, cy: number, ang: number];
  /** The wings' sweep in twentieths. */
  sw?: number;
}

/** The wire's format can't hold wrong types for these members. */
type SureMember = 'id' | 'type' | 'x' | 'y' | 'hp' | 'side' | 'state' | 'facingAngle' | 'isBuilding' | 'dead';
/** An entity's record as a guest gets it. Its other members are checked where they are copied to the entity. */
export type SentRecord = Pick<EntityRecord, SureMember> & Unchecked<Omit<EntityRecord, SureMember>>;

/** Where a shot went, for the page's sounds and for guests, who see the shot again. */
export interface ShotRecord {
  /** The target's place. */
  tx?: number;
  ty?: number;
  /** Shots of a burst. */
  n?: number;
  /** Far ends of a beam, x and y in turn. */
  c?: number[];
  /** Bearing in radians. */
  a?: number;
}

/** A launch, which looks and sounds different from a shot. */
export type LaunchTag = 'L_INT' | 'L_SHD' | 'L_NAV' | 'L_TAC' | 'L_BOMB' | 'L_MSL' | 'L_ZEUS' | 'L_SILO';

/** The type of what fired, or of the shot. `SILO_LAUNCH` only warns the launcher's enemies and has no place. */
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
  /** Who launched; with `SILO_LAUNCH` only. */
  s?: SideKey;
}

/** What can burst, or otherwise be seen, in mid-air or on the ground. */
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
   * The sides that a great bomb hurt: they are shown its blast even out of their sight. The host doesn't send this
   * list.
   */
  hit?: SideKey[];
}
