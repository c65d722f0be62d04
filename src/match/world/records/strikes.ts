import type { BuildingType } from '../buildings';
import type { Entity } from '../entity';
import type { SideKey } from '../match-setup';
import type { UnitType } from '../units';

/**
 * The phases of a missile's flight. A Splitter's warheads only have the phase `split`. Other missiles with phases start
 * with `rising` and `turning`, and then stay in `cruising`, `cruise` or `boost`, depending on the missile.
 */
type MissilePhase = 'rising' | 'turning' | 'cruising' | 'split' | 'cruise' | 'boost';

/** How a battery interceptor flies; speeds px/s, times seconds, angles radians. */
export interface InterceptorFlight {
  launchAngle: number;
  riseDur: number;
  /** Speed at the start and the end of the climb. */
  riseSpeed0: number;
  riseSpeed1: number;
  turnDur: number;
  turnSpeed: number;
  boostAccel: number;
  boostMax: number;
  /** Turn rate after the climb, while the motor burns. */
  homeRate: number;
  maxLife: number;
}

/**
 * Every missile, rocket, hunting torpedo and interceptor in flight, one shape for all of them. Positions are
 * world px, speeds px/s, accelerations px/s², angles radians (−π/2 is straight up the screen), times seconds.
 */
export interface Missile {
  /** Position. */
  x: number;
  y: number;
  /** The aim point. It follows the target of a homing missile, until a decoy fools the missile. */
  tx: number;
  ty: number;
  /** Velocity. */
  vx: number;
  vy: number;
  /** Heading. */
  angle: number;
  /** Current speed of missiles that accelerate. */
  speed: number | undefined;
  /** Speed cap. */
  maxSpeed: number | undefined;
  /** Seconds since launch; the later missiles of a salvo may start above 0. */
  age: number;
  /** Owner. */
  side: SideKey;
  /** Warhead damage at the blast centre; 0 for interceptors. */
  damage: number;
  /** Blast radius, px; 0 for interceptors and for a dived submarine's torpedo. */
  aoe: number;
  /** Seconds since the last trail puff. */
  smokeTimer: number | undefined;
  /** Size of the impact effects (1 or unset: the usual size); damage and radius are not scaled by it. */
  fxScale: number | undefined;
  /** Unset for missiles whose flight isn't divided into phases. */
  phase: MissilePhase | undefined;
  /** A Missile Launcher missile or a Splitter warhead. */
  siloMissile: boolean | undefined;
  /** Silo missile fired at level 2 or higher. */
  siloUpgraded: boolean | undefined;
  /** Silo missile fired at level 3 or higher (nuclear). */
  siloNuke: boolean | undefined;
  /** Silo missile fired at level 4: a Splitter, which opens into several warheads. */
  siloSplitter: boolean | undefined;
  /** A Splitter's nuclear warhead. */
  splitNuke: boolean | undefined;
  /** A Splitter's conventional warhead. */
  splitConv: boolean | undefined;
  /** A Tactical Launcher missile (also from a Dreadnought's tactical tube). */
  tacticalMissile: boolean | undefined;
  /** A SCUD launcher's missile. */
  scudMissile: boolean | undefined;
  /** A HIMARS salvo rocket. */
  himarsRocket: boolean | undefined;
  /** A missile from a surfaced Submarine or Zeus Submarine. */
  subMissile: boolean | undefined;
  /** A dived submarine's torpedo. */
  subTorpedo: boolean | undefined;
  /** A missile that a ship launches vertically (Battleship, Zeus Submarine). */
  navalMissile: boolean | undefined;
  /** A Battleship's vertical-launch missile. */
  battleshipMissile: boolean | undefined;
  /** A Zeus Submarine's warhead. */
  zeusMissile: boolean | undefined;
  /** A Destroyer's barrage missile at a surface target. */
  destroyerMissile: boolean | undefined;
  /** A Destroyer's missile at an aircraft. */
  destroyerAA: boolean | undefined;
  /** A hunting torpedo, which looks for its target itself. */
  torpedoMissile: boolean | undefined;
  /** A homing anti-air missile: fighters, Rapier, SAMs, Destroyer anti-air. */
  fighterMissile: boolean | undefined;
  /** A SAM missile (SAM Tower, Mega Tank, Dreadnought). */
  samMissile: boolean | undefined;
  /** A Spider Artillery missile. */
  spiderBlack: boolean | undefined;
  /** A Rocket Soldier's or Gunship's rocket. */
  infantryRocket: boolean | undefined;
  /** An interceptor (Missile Shield or battery). */
  interceptor: boolean | undefined;
  /** A battery interceptor (vertical launch). */
  vlsIntercept: boolean | undefined;
  /** An anti-air missile fired by an aircraft. */
  airLaunched: boolean | undefined;
  /** A Rapier's long-range radar missile. */
  a2aLong: boolean | undefined;
  /** A Rapier's short-range heat-seeker. */
  a2aShort: boolean | undefined;
  /** Its blast harms aircraft only (Destroyer anti-air). */
  airOnly: boolean | undefined;
  /** A SAM Tower missile that has left its tube but hasn't lit its motor yet. */
  coldLaunch: boolean | undefined;
  /** The SAM Tower missile's motor has been lit. */
  ignited: boolean | undefined;
  /** Id of the entity that fired the missile. It gets the credit for kills, and the blast doesn't hurt it. */
  attackerId: number | null | undefined;
  /** Type of the dived submarine that fired this torpedo. */
  attackerType: UnitType | BuildingType | undefined;
  /** Id of the firing entity, preferred over `attackerId` for damage credit. */
  sourceId: number | null | undefined;
  /** Id of the entity that a homing missile chases; null once the missile has lost it. */
  targetId: number | null | undefined;
  /** Id of the aircraft that an infantry rocket chases; 0 for none. */
  homeAirId: number | null | undefined;
  /** Id of the sea target that a hunting torpedo chases. */
  torpTargetId: number | null | undefined;
  /** Id of the target that a rising-launch missile homes on in cruise; without one, it flies to the aim point. */
  homingTargetId: number | null | undefined;
  /** Cruise turn rate of a rising launch, rad/s (unset: 4.0). */
  homingTurn: number | undefined;
  /** The missile an interceptor chases. */
  targetMissileRef: Missile | undefined;
  /** The aircraft a battery interceptor chases. */
  targetEntityRef: Entity | undefined;
  /** The key with which an interceptor claims its target: its battery's id, or `SHIELD_CLAIM` for a Missile Shield. */
  claimKey: ClaimKey | null | undefined;
  /** The claim keys of the interceptors that chase this missile. */
  interceptClaims: ClaimKey[] | undefined;
  /** Whether the missile homes in on heat (`ir`) or by radar. */
  seeker: 'ir' | 'radar' | undefined;
  /** This missile's chance to be decoyed by one flare. */
  flareChance: number | undefined;
  /** Damage a battery interceptor does to an aircraft. */
  airDamage: number | undefined;
  /** Chance that a battery interceptor destroys a Shadow Drone outright. */
  shadowKill: number | undefined;
  /** Where a SAM missile was fired from. */
  originX: number | undefined;
  originY: number | undefined;
  /** The SAM launcher's reach, px. */
  maxRange: number | undefined;
  /** Flight-time limit of an anti-air missile, s (unset: 3.0). */
  maxLife: number | undefined;
  /** Seconds until a hunting torpedo runs out (8.0 at launch). */
  torpedoLife: number | undefined;
  /** Bearing from the silo's centre to the aim point at launch. */
  targetAngle: number | undefined;
  /** A Splitter opens at this squared distance from its aim point, px². */
  splitR2: number | undefined;
  /** Where the curve of a Splitter's warhead starts: the point at which the Splitter opened. */
  p0x: number | undefined;
  p0y: number | undefined;
  /** The control point of that curve. */
  pcx: number | undefined;
  pcy: number | undefined;
  /** The time that the warhead takes along that curve, s. */
  dur: number | undefined;
  /** A battery interceptor's climb heading. */
  launchAngle: number | undefined;
  /** A battery interceptor's flight parameters. */
  flight: InterceptorFlight | undefined;
  /** Set for tactical missiles, which climb, pitch over and cruise like the missiles of ships. */
  risingLaunch: boolean | undefined;
  /** Climb speed cap (unset: 120). */
  riseSpeed: number | undefined;
  /** Climb acceleration (unset: 200). */
  riseAccel: number | undefined;
  /** Climb time, s (unset: 0.5). */
  riseDur: number | undefined;
  /** Pitch-over time, s (unset: 0.4). */
  turnDur: number | undefined;
  /** The speed stays the same during the pitch-over. */
  holdSpeedInTurn: boolean | undefined;
  /** Number of smoke puffs at the start of the cruise, when the motor is lit (unset: none). */
  burnPuffs: number | undefined;
  /** Acceleration in the pitch-over (unset: 300) and in cruise (unset: 250). */
  cruiseAccel: number | undefined;
  /** Trail interval, s (unset: 0.03). */
  smokeEvery: number | undefined;
  /** Multiplies the number of smoke puffs in the trail (unset: 1). */
  smokeMul: number | undefined;
  /** Age at which the pitch-over began. */
  turnStart: number | undefined;
  /** Heading at which a battery interceptor began its pitch-over. */
  turnFrom: number | undefined;
  /** Age at which a silo missile began to cruise. */
  cruiseStart: number | undefined;
  /** The launch effects of a nuclear silo missile have been shown. */
  launchFx: boolean | undefined;
  /** Game time of the last flare that had a chance to fool this missile. */
  flareSeenT: number | undefined;
  /** The same for chaff. */
  chaffSeenT: number | undefined;
  /** Fooled by a flare or chaff: the missile flies to a point behind the aircraft and burns out. */
  flareDecoyed: boolean | undefined;
  /** Age at which the missile was fooled. */
  lureT: number | undefined;
  /** A SAM missile that has lost its target and flies about until it burns out. */
  wandering: boolean | undefined;
  /** Seconds since `wandering` was set. */
  wanderAge: number | undefined;
  /** Age from which an anti-air missile may search for a new target again. */
  retargetAt: number | undefined;
  /** Seconds for which Dreadnoughts' close-in guns have hit the missile. At the guns' `killTime`, it is shot down. */
  cwHit: number | undefined;
  /** Game time at which a guest last put a smoke puff behind this interceptor. */
  intSmokeT: number | undefined;
}

/** The fields that a launch must set; all others start undefined. */
export type MissileLaunch = Pick<Missile, 'x' | 'y' | 'side' | 'damage' | 'aoe'> & Partial<Missile>;

/** A falling bomb. Positions are world px. */
export interface Bomb {
  x: number;
  y: number;
  tx: number;
  ty: number;
  startX: number;
  startY: number;
  side: SideKey;
  /** Damage at the centre of the blast. */
  dmg: number;
  aoeR: number;
  attackerId: number | null;
  /** Seconds since release. */
  life: number;
  /** Fall time in seconds. */
  travel: number;
  smokeTimer: number;
  moab: boolean;
  torpedoBomb: boolean;
  /** Id of the helicopter that dropped a torpedo bomb; the torpedo takes it over. */
  sourceId: number | null;
}

/** A shell or grenade on its arc. Positions are world px. */
export interface Shell {
  x: number;
  y: number;
  tx: number;
  ty: number;
  startX: number;
  startY: number;
  side: SideKey;
  dmg: number;
  /** Blast radius, px; 0 for a shell that hits only one target. */
  aoeR: number;
  attackerId: number | null;
  /** Seconds since firing. */
  life: number;
  /** Flight time in seconds. */
  travel: number;
  /** Height of the drawn arc at mid-flight, px. */
  arcH: number;
  smokeTimer: number;
  isGrenade: boolean | undefined;
  /** How high the shell now is above (`x`, `y`), as a negative number of px. */
  arcOffset: number | undefined;
  /** Fired by a gun, in a flat arc. */
  tankShell: boolean | undefined;
  /** A gun's shell that is drawn larger and bursts with larger effects. */
  heavyTankShell: boolean | undefined;
  targetId: number | null | undefined;
  /** The blast spares the firer's allies. */
  noFriendlyFire: boolean | undefined;
  /** Seconds for which Dreadnoughts' close-in guns have hit the shell. */
  cwHit: number | undefined;
}

export interface RadiationCloud {
  x: number;
  y: number;
  /** Reach of the damage, px. */
  radius: number;
  /** Damage to each unit inside, every half second. */
  damage: number;
  /** Seconds. */
  duration: number;
  age: number;
  /** Seconds since the last damage. */
  dotTimer: number;
  /** The side that fired the warhead, or that owned the destroyed power plant. */
  side: SideKey;
  /** True for a warhead's fallout, false for that of a destroyed power plant. */
  nuke: boolean;
  /** The launcher that fired the warhead; 0 for none. */
  attackerId: number;
  /** A random angle that makes each cloud look different, radians. */
  seed: number;
}

/** Something that happens after a delay of game time. */
export interface DelayedAction {
  /** Game time at which it is due. */
  at: number;
  fn: () => void;
}

/** The launcher whose interceptor chases a target: a battery's id, or −1 for all Missile Shields together. */
export type ClaimKey = number;

/** A silo's pending launch. */
export interface SiloOrder {
  /** The target, in world pixels and not in tiles. */
  tx: number;
  ty: number;
  /** The silo's level when the order was given. */
  lvl: number;
}

/** A queued strike of a Tactical Launcher. */
export interface StrikeOrder {
  targetId: number | null;
  wx: number;
  wy: number;
}

/** The next target of a weapon that fires one missile and waits until it has landed. */
export interface StrikePick {
  x: number;
  y: number;
  id: number;
}
