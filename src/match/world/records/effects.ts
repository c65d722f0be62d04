import type { Entity, Fallen, Unit } from '../entity';
import type { SideKey } from '../match-setup';
import type { UnitType } from '../units';
import type { Missile } from './strikes';

/** The kinds of hits that hurt or kill an entity. The kind of the deadly hit decides how the death looks. */
export const DEATH_KIND = {
  BULLET: 'bullet',
  HEAVY_BULLET: 'heavyBullet',
  EXPLOSION: 'explosion',
  HIGH_EXPLOSIVE: 'highExplosive',
  FIRE: 'fire',
  SPECIAL: 'special',
} as const;

export type DeathKind = (typeof DEATH_KIND)[keyof typeof DEATH_KIND];

/** The cause of a hit, passed on together with the damage. */
export interface DeathContext {
  kind: DeathKind;
  /** Origin of the blast in px; null when the hit came from no blast. */
  ox: number | null;
  oy: number | null;
  /** 1 for an ordinary blast, which has a radius of 60 px. */
  power: number;
  attackerSide: SideKey | null;
}

// ---------------------------------------------------------------- pooled effects

export type EffectKind =
  // shots and beams
  | 'bullet'
  | 'muzzle'
  | 'sniperTracer'
  | 'sniperImpact'
  | 'rifleFlash'
  | 'rifleGlint'
  | 'rifleHit'
  | 'rifleSpark'
  | 'prismBeam'
  | 'prismLink'
  | 'lightning'
  | 'deathrayBeam'
  | 'flare'
  | 'chaff'
  // blasts
  | 'hit'
  | 'spark'
  | 'explosion'
  | 'bigexplosion'
  | 'shockwave'
  | 'distortion'
  | 'nukeblast'
  | 'moabblast'
  | 'mirvsplit'
  // smoke and fire
  | 'smoke'
  | 'fire'
  | 'exhaust'
  | 'dustcloud'
  | 'bldgsmoke'
  // marks and blood
  | 'scorch'
  | 'bloodpool'
  | 'bloodsplat'
  | 'bloodmist'
  | 'blood'
  // water
  | 'splash'
  | 'torpWake'
  | 'torpPlume'
  // markers
  | 'attack_marker'
  | 'move_marker'
  | 'heal'
  | 'vetup'
  // fragments
  | 'debris'
  | 'partdebris'
  | 'rotordebris'
  | 'building_chunk'
  | 'dogLimb'
  | 'spiderLeg'
  | 'gore'
  | 'vehTurret'
  | 'vehTrack'
  | 'vehPart'
  | 'acPart'
  | 'shipPart';

/** One particle of a spark burst; the velocities are px/s. */
export interface SparkParticle {
  vx: number;
  vy: number;
}

/**
 * One short-lived picture on the field, pooled. Positions are world px, times seconds, speeds px/s, angles
 * radians. Fields that may be undefined are used only by some kinds, and are undefined in a fresh record.
 */
export interface Effect {
  type: EffectKind | '';
  x: number;
  y: number;
  /** The far end of a tracer, beam or bolt; an effect without a far end has its own position here. */
  tx: number;
  ty: number;
  /** The number that floats up from a `hit`; only shown above 0. */
  damage: number;
  /** Counts up; a start below 0 delays the effect. */
  age: number;
  maxLife: number;
  /** Drift in px/s; the painter multiplies it by the age. */
  dx: number;
  dy: number;
  /** A random number, so that pictures of one kind differ. */
  seed: number;
  /** A fragment's height above the ground, px. */
  sz: number;
  vx: number;
  vy: number;
  vz: number;
  sparkTimer: number;
  smokeTimer: number;
  smokeTrail: boolean;
  /** Created when the record first shows a spark burst, and kept when the record is reused. */
  particles: SparkParticle[] | undefined;

  angle: number | undefined;
  size: number | undefined;
  partShape: 'rect' | 'circle' | undefined;
  partW: number | undefined;
  partH: number | undefined;
  partColor: string | undefined;
  spinRate: number | undefined;
  limbType: GoreLimbType | DogLimbType | undefined;
  /** 1 or −1. */
  limbFlip: number | undefined;
  rotorLen: number | undefined;
  rotorBlades: number | undefined;
  rotorSpin: number | undefined;
  rotorAngle: number | undefined;
  /** What the fragment of a building looks like: below 0.33 a wall, below 0.66 a beam, otherwise a roof. */
  chunkType: number | undefined;
  chunkW: number | undefined;
  chunkH: number | undefined;
  acType: UnitType | undefined;
  acPartId: string | undefined;
  /** Undefined for a whole part of an aircraft, 1 for a fragment of it, 2 for a fragment of that. */
  acGen: number | undefined;
  acScale: number | undefined;
  /** The age at which an airframe piece breaks in the air; −1 for never. */
  acSplitAt: number | undefined;
  acShatter: boolean | undefined;
  shipType: UnitType | undefined;
  shipPartId: string | undefined;
  vehType: UnitType | undefined;
  turretIdx: number | undefined;
  vehPartId: string | undefined;
  partRot: number | undefined;
  partRest: boolean | undefined;
  partHit: boolean | undefined;
  partRolls: boolean | undefined;
  partHot: boolean | undefined;
  partScale: number | undefined;
  /** The owner's slot-colour index. */
  teamColorIdx: number | undefined;
  /** Downward acceleration in px/s²; undefined means 160, the usual value for fragments. */
  gravity: number | undefined;
  trackLen: number | undefined;
  trackW: number | undefined;
  /** The fragment has come down on water. */
  wet: boolean | undefined;
  /** The radius of a burn mark, px. The mark is drawn half as large. */
  scorchR: number | undefined;
  flickerSeed: number | undefined;
  smokeSize: number | undefined;
  isEnemy: boolean | undefined;
  /** How many other Prism Tanks make this prism beam stronger. */
  boosted: number | undefined;
  fxScale: number | undefined;
  splatted: boolean | undefined;
  goreRot: number | undefined;
  goreRest: boolean | undefined;
  /** For a guest's move marker: the marker's age when the host answered the order. */
  mpAck: number | undefined;
}

// ---------------------------------------------------------------- what lies on the ground

/** A piece of a soldier or, as `bw:<piece>:<facing from 0 to 15>`, of a Bastion. */
export type GoreLimbType =
  'head' | 'helmet' | 'arm' | 'leg' | 'torso' | 'pelvis' | 'gear' | 'chunk' | `bw:${string}:${number}`;

/** A piece of a robot dog. */
export type DogLimbType = 'leg_front' | 'leg_rear' | 'head' | 'body';

interface RemainsBase {
  /** For how many seconds the remains have lain there. */
  age: number;
  /** Seconds after which it is removed. */
  life: number;
}

/** A body, or a Bastion's collapsed frame; `ci` is the slot-colour index. */
export interface BodyRemains extends RemainsBase {
  kind: 'corpse' | 'bwbody';
  e: Fallen;
  ci: number;
}

export interface WreckRemains extends RemainsBase {
  kind: 'wreck';
  e: Fallen;
}

export interface AshRemains extends RemainsBase {
  kind: 'ash';
  x: number;
  y: number;
  /** The direction away from the blast, in which the burnt shadow points. */
  ang: number;
  seed: number;
}

export interface GoreRemains extends RemainsBase {
  kind: 'part';
  x: number;
  y: number;
  limbType: GoreLimbType;
  rot: number;
  flip: number;
  ci: number;
  seed: number;
}

export interface VehiclePartRemains extends RemainsBase {
  kind: 'vpart';
  fx: 'vehPart' | 'vehTrack' | 'vehTurret';
  x: number;
  y: number;
  rot: number;
  ci: number;
  id: string | undefined;
  scale: number | undefined;
  vehType: UnitType | undefined;
  turretIdx: number | undefined;
  trackLen: number | undefined;
  trackW: number | undefined;
}

/** What stays on the ground after a death, once its effects and its entity are gone. */
export type Remains = BodyRemains | WreckRemains | AshRemains | GoreRemains | VehiclePartRemains;

// ---------------------------------------------------------------- traces of movement

/** A tread, tyre or boot print. */
export interface TrackMark {
  x: number;
  y: number;
  angle: number;
  age: number;
  utype: UnitType;
  /** True if the local player could see the place when the mark was made. */
  seen: boolean;
}

export interface WakeParticle {
  x: number;
  y: number;
  angle: number;
  /** The ship's speed, px/s. */
  spd: number;
  age: number;
  utype: UnitType;
  /** The ship's id: one ribbon is drawn for each ship. */
  uid: number;
  seed: number;
  seen: boolean;
}

/** A puff of an aircraft's trail. */
export interface TrailPoint {
  x: number;
  y: number;
  /** Drift, px/s. */
  dx: number;
  dy: number;
  age: number;
  maxLife: number;
  /** The darker smoke of a Shadow Drone. */
  shadowTrail: boolean;
}

// ---------------------------------------------------------------- outcomes of deaths

/** Where an entity stood in the blast that hit it. */
export interface BlastGeometry {
  kind: DeathKind;
  /** At least 0.1. */
  power: number;
  /** Returns the next random number for the outcome. */
  R: () => number;
  /** Direction from the blast to the entity, as a vector of length 1; (0, 0) if the hit has no origin. */
  ix: number;
  iy: number;
  /** 1 at the blast's origin, 0 at the blast's edge and beyond. */
  prox: number;
}

export interface InfantryDeathOutcome {
  corpse: 'intact' | 'thrown' | 'dismembered' | 'gibbed' | 'ashed';
  burning: boolean;
  /** Blood droplets, at most 60. */
  blood: number;
  /** Gore pieces thrown, at most 10. */
  parts: number;
  /** The speed at which the body is thrown, px/s. */
  impulse: number;
  ix: number;
  iy: number;
  /** rad/s. */
  spin: number;
  /** Bits of the missing limbs. */
  lost: number;
  /** Initial upward speed of the body, px/s. */
  loft: number;
  /** Lying pose, 0 to 3. */
  pose: number;
  /** Width in radians of the cone in which the pieces fly. */
  spread: number;
}

/** What a blast does to a soldier who survived it. */
export interface BlastShoveResult {
  /** px/s; 0 for no throw. */
  speed: number;
  ix: number;
  iy: number;
  /** For how many seconds the soldier lies knocked down. */
  down: number;
}

export interface VehicleDeathOutcome {
  /** The ammunition explodes: the hull burns out, both tracks fly off, and a second blast follows. */
  catastrophic: boolean;
  turret: 'attached' | 'shifted' | 'blown';
  /** rad/s. */
  turretSpin: number;
  /** Upward launch speed of a blown turret, px/s. */
  turretVZ: number;
  /** Tracks thrown off, 0 to 2. */
  tracks: number;
  /** Bit 1 for the left track, bit 2 for the right one. */
  trackMask: number;
  wheels: number;
  panels: number;
  chunks: number;
  /** Milliseconds of game time until the second blast. */
  cookoffDelay: number;
  burning: boolean;
  /** How hard the pieces are thrown, px/s. */
  impulse: number;
  /** How hard the hull is shoved, px/s. */
  shove: number;
  ix: number;
  iy: number;
  /** How far the blast turns the wreck, radians. */
  hullSpin: number;
  /** Width in radians of the cone in which the pieces leave. */
  spread: number;
}

export type CrashMode = 'glide' | 'dive' | 'spin' | 'breakup';

export interface AircraftDeathOutcome {
  /** A `breakup` leaves no airframe to fall. */
  mode: CrashMode;
  /** Seconds from death to touchdown. */
  fallTime: number;
  /** px/s. */
  driftVX: number;
  driftVY: number;
  /** rad/s. */
  spinRate: number;
  /** Radians. */
  bankAngle: number;
  rotorsLost: number;
  /** Airframe parts that detach over the whole death, 1 to 6. */
  parts: number;
  burning: boolean;
  /** A fireball in mid-air. */
  catastrophic: boolean;
  /** px/s. */
  impulse: number;
  ix: number;
  iy: number;
}

export interface NavalDeathOutcome {
  mode: 'breakup' | 'sink' | 'settle';
  /** Seconds from death until the ship is gone. */
  sinkTime: number;
  /** How far the hull heels over, radians; the sign tells the side. */
  listAngle: number;
  /** rad/s. */
  listRate: number;
  bowFirst: boolean;
  /** Main turrets thrown off, 0 to 2. */
  turretsLost: number;
  /** Deck components shed, 0 to 7. */
  parts: number;
  /** Deck fires, 0 to 5. */
  fires: number;
  /** Delayed explosions inside the hull, 0 to 4. */
  secondaries: number;
  magazine: boolean;
  submerged: boolean;
  burning: boolean;
  /** px/s. */
  impulse: number;
  ix: number;
  iy: number;
}

/**
 * Takes the place of an attacker that may already have been removed from the match, so that its side still gets the
 * credit. Since it counts as dead, nobody fires back at it, and it earns no rank.
 */
export interface ProxyAttacker {
  id: number;
  side: SideKey;
  type: 'MISSILE_LAUNCHER';
  isBuilding: true;
  dead: true;
}

/** The entity that dealt a hit, or its stand-in. */
export type Attacker = Entity | ProxyAttacker;

/** What an interceptor may chase. */
export type InterceptTarget = Missile | Unit;
