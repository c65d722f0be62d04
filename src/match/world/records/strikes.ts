import type { BuildingType } from '../buildings';
import type { Entity } from '../entity';
import type { SideKey } from '../match-setup';
import type { UnitType } from '../units';

/** Phases of a flight: silo missiles, rising launches and battery interceptors each go through three of them. */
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
  /** Turn rate in the burn. */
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
  /** Aim point. Homing missiles update it to their target's place, and lured ones to the decoy's. */
  tx: number;
  ty: number;
  /** Velocity. */
  vx: number;
  vy: number;
  /** Heading. */
  angle: number;
  /** Current speed of the kinds that accelerate. */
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
  /** Unset for the kinds that fly in one phase. */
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
  /** A surfaced submarine's missile (Submarine; Zeus warheads too). */
  subMissile: boolean | undefined;
  /** A dived submarine's torpedo. */
  subTorpedo: boolean | undefined;
  /** A ship's vertical launch (Battleship, Zeus). */
  navalMissile: boolean | undefined;
  /** A Battleship's vertical-launch missile. */
  battleshipMissile: boolean | undefined;
  /** A Zeus Submarine's warhead. */
  zeusMissile: boolean | undefined;
  /** A Destroyer's barrage missile at a surface target. */
  destroyerMissile: boolean | undefined;
  /** A Destroyer's missile at an aircraft. */
  destroyerAA: boolean | undefined;
  /** A hunting torpedo. */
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
  /** Fired from an aircraft's rail. */
  airLaunched: boolean | undefined;
  /** A Rapier's long-range radar missile. */
  a2aLong: boolean | undefined;
  /** A Rapier's short-range heat-seeker. */
  a2aShort: boolean | undefined;
  /** Its blast harms aircraft only (Destroyer anti-air). */
  airOnly: boolean | undefined;
  /** A SAM Tower missile still in its cold-launch drift. */
  coldLaunch: boolean | undefined;
  /** The SAM Tower missile's motor has lit. */
  ignited: boolean | undefined;
  /** Id of the entity that fired it: kill credit, and the firer never takes its own blast. */
  attackerId: number | null | undefined;
  /** Type key of the firer (dived-submarine torpedo). */
  attackerType: UnitType | BuildingType | undefined;
  /** Id of the firing entity, preferred over `attackerId` for damage credit. */
  sourceId: number | null | undefined;
  /** Id of the entity a homing kind chases; none once lost. */
  targetId: number | null | undefined;
  /** Id of the aircraft an infantry rocket steers after; 0 for none. */
  homeAirId: number | null | undefined;
  /** Id of the sea target a hunting torpedo has chosen. */
  torpTargetId: number | null | undefined;
  /** Id of the target that a rising-launch missile homes on in cruise; without one, it flies to the aim point. */
  homingTargetId: number | null | undefined;
  /** Cruise turn rate of a rising launch, rad/s (unset: 4.0). */
  homingTurn: number | undefined;
  /** The missile an interceptor chases. */
  targetMissileRef: Missile | undefined;
  /** The aircraft a battery interceptor chases. */
  targetEntityRef: Entity | undefined;
  /** The claim key the interceptor holds on its target: its battery's id, or `SHIELD_CLAIM` for a Missile Shield's. */
  claimKey: ClaimKey | null | undefined;
  /** On a threat: the claim keys of the interceptors chasing it. */
  interceptClaims: ClaimKey[] | undefined;
  /** What it homes with. */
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
  /** Seconds of run left to a hunting torpedo (8.0 at launch). */
  torpedoLife: number | undefined;
  /** Bearing from the silo's centre to the aim point at launch. */
  targetAngle: number | undefined;
  /** Squared distance still to go, px², at which a Splitter opens. */
  splitR2: number | undefined;
  /** A Splitter warhead's curve start (the split point). */
  p0x: number | undefined;
  p0y: number | undefined;
  /** Its curve's control point. */
  pcx: number | undefined;
  pcy: number | undefined;
  /** Its curve's duration, s. */
  dur: number | undefined;
  /** A battery interceptor's climb heading. */
  launchAngle: number | undefined;
  /** A battery interceptor's flight parameters. */
  flight: InterceptorFlight | undefined;
  /** Set for tactical missiles, which rise, pitch over and burn as those of ships do. */
  risingLaunch: boolean | undefined;
  /** Climb speed cap (unset: 120). */
  riseSpeed: number | undefined;
  /** Climb acceleration (unset: 200). */
  riseAccel: number | undefined;
  /** Climb time, s (unset: 0.5). */
  riseDur: number | undefined;
  /** Pitch-over time, s (unset: 0.4). */
  turnDur: number | undefined;
  /** No acceleration during the pitch-over. */
  holdSpeedInTurn: boolean | undefined;
  /** Number of smoke puffs when the burn starts (unset: none). */
  burnPuffs: number | undefined;
  /** Acceleration in the pitch-over (unset: 300) and in cruise (unset: 250). */
  cruiseAccel: number | undefined;
  /** Trail interval, s (unset: 0.03). */
  smokeEvery: number | undefined;
  /** Trail puff multiplier (unset: 1). */
  smokeMul: number | undefined;
  /** Age at which the pitch-over began. */
  turnStart: number | undefined;
  /** Heading at which a battery interceptor began its pitch-over. */
  turnFrom: number | undefined;
  /** Age at which a silo missile began to cruise. */
  cruiseStart: number | undefined;
  /** A nuclear silo missile's launch effects have been made. */
  launchFx: boolean | undefined;
  /** Game time of the last flare that was tried on this missile. */
  flareSeenT: number | undefined;
  /** Game time of the last chaff that was tried on it. */
  chaffSeenT: number | undefined;
  /** Lured by a flare or chaff: it flies to the decoy and goes off there. */
  flareDecoyed: boolean | undefined;
  /** Age at which it was lured. */
  lureT: number | undefined;
  /** A SAM missile that lost its target and wanders before it fizzles. */
  wandering: boolean | undefined;
  /** Seconds of wandering. */
  wanderAge: number | undefined;
  /** Age before which an anti-air missile does not search for a new target again. */
  retargetAt: number | undefined;
  /** Seconds a Dreadnought's close-in gun has been firing on it; after the gun's `killTime`, it is shot down. */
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
  /** The helicopter that dropped a torpedo bomb; handed on to the torpedo. */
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
  /** 0 for a tank's shell, which hits one target. */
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
  /** Offset of the drawn arc at this step, px, negative upwards. */
  arcOffset: number | undefined;
  /** Fired flat by a gun at a target. */
  tankShell: boolean | undefined;
  /** A larger burst and splash. */
  heavyTankShell: boolean | undefined;
  targetId: number | null | undefined;
  /** The blast spares the firer's allies. */
  noFriendlyFire: boolean | undefined;
  /** Seconds for which a Dreadnought's close-in gun has fired on it. */
  cwHit: number | undefined;
}

export interface RadiationCloud {
  x: number;
  y: number;
  /** Reach of the damage, px. */
  radius: number;
  /** Damage to each unit inside at every tick. */
  damage: number;
  /** Seconds. */
  duration: number;
  age: number;
  /** Seconds since the last tick. */
  dotTimer: number;
  /** Who fired the warhead, or owned the destroyed plant. */
  side: SideKey;
  /** Fallout of a warhead, not of a plant. */
  nuke: boolean;
  /** The launcher that fired the warhead; 0 for none. */
  attackerId: number;
  /** Phase of the drawing, radians. */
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

/** The next target of a weapon that fires one strike and waits for it to land. */
export interface StrikePick {
  x: number;
  y: number;
  id: number;
}
