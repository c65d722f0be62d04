import { cosmeticRandom } from '../world/random';
import type { Effect, EffectKind, GoreLimbType } from '../world/records/effects';
import { eitherWay } from './chance';

/**
 * Gives a new effect the lifetime and the motion of its kind. `isAimed` is true if the effect was given a target point.
 */
export function startAs(type: EffectKind, effect: Effect, isAimed: boolean): void {
  const kind = KINDS[type] ?? PLAIN;
  effect.maxLife = kind.lifeVar ? kind.life + kind.lifeVar * cosmeticRandom() : kind.life;
  if (!kind.still) {
    effect.dx = 14 * cosmeticRandom() - 7;
    effect.dy = -7 - 14 * cosmeticRandom();
  }
  effect.seed = cosmeticRandom() * Math.PI * 2;
  if (kind.flight) launch(effect, kind.flight);
  kind.setUp?.(effect, isAimed);
}

/**
 * How a fragment starts: `speed` along the ground in a random direction and `lift` upwards, px/s; `gravity` in px/s²;
 * `spin` in rad/s.
 */
interface Flight {
  speed: number;
  speedVar: number;
  lift: number;
  liftVar: number;
  /** Absent for kinds with the common gravity of fragments. */
  gravity?: number;
  spin?: number;
  spinVar?: number;
}

/** Each `…Var` field is the most that chance adds to the field before it. */
interface Kind {
  /** Seconds. */
  life: number;
  lifeVar?: number;
  /** Set for kinds without the usual random drift upwards. */
  still?: true;
  flight?: Flight;
  /** Sets the fields that only this kind has. `isAimed` is true if the effect was given a target point. */
  setUp?: (effect: Effect, isAimed: boolean) => void;
}

const PLAIN: Kind = { life: 1 };

const KINDS: { readonly [kind in EffectKind]?: Readonly<Kind> } = {
  bullet: { life: 0.28 },
  muzzle: { life: 0.14, setUp: pointMuzzle },
  sniperTracer: { life: 0.18 },
  sniperImpact: { life: 0.5 },
  rifleFlash: { life: 0.07 },
  // Each shot replaces this by its own time of flight.
  rifleGlint: { life: 0.05 },
  rifleHit: { life: 0.4 },
  rifleSpark: { life: 0.22 },
  prismBeam: { life: 0.35 },
  prismLink: { life: 0.25 },
  lightning: { life: 0.32 },
  deathrayBeam: { life: 0.6 },

  hit: { life: 0.9 },
  spark: { life: 0.5, setUp: burst },
  explosion: { life: 0.85 },
  bigexplosion: { life: 1.3 },
  shockwave: { life: 0.55 },
  distortion: { life: 0.8 },
  nukeblast: { life: 18 },
  moabblast: { life: 9 },

  smoke: { life: 2.4, lifeVar: 1.8 },
  fire: { life: 1.8, lifeVar: 1.6, still: true, setUp: flicker },
  exhaust: { life: 1.4, lifeVar: 1 },
  dustcloud: { life: 1, lifeVar: 0.7 },
  bldgsmoke: { life: 2, lifeVar: 1.5, still: true, setUp: billow },

  scorch: { life: 60, lifeVar: 20, still: true, setUp: char },
  bloodpool: { life: 15, lifeVar: 10, still: true },
  bloodsplat: { life: 6, lifeVar: 3, still: true, setUp: sized(0.5) },
  bloodmist: { life: 0.9, lifeVar: 0.4, still: true, setUp: sized(10, 6) },
  blood: { life: 0.4, lifeVar: 0.3, still: true, setUp: squirt },

  splash: { life: 0.7, still: true, setUp: sized(1) },
  torpWake: { life: 0.9, still: true, setUp: foam },
  torpPlume: { life: 1.1, still: true, setUp: foam },

  attack_marker: { life: 0.9 },
  move_marker: { life: 0.55 },
  heal: { life: 0.7, still: true, setUp: rising(18) },
  vetup: { life: 1.2, still: true, setUp: rising(20) },

  debris: { life: 0.9, lifeVar: 0.6, flight: { speed: 40, speedVar: 80, lift: 50, liftVar: 70 }, setUp: sized(2, 3) },
  partdebris: {
    life: 1.2,
    lifeVar: 0.6,
    flight: { speed: 30, speedVar: 60, lift: 60, liftVar: 80 },
    setUp: (effect) => {
      effect.partShape = 'rect';
      effect.partW = 4;
      effect.partH = 6;
      effect.partColor = '#888';
    },
  },
  rotordebris: {
    life: 2,
    lifeVar: 1,
    flight: { speed: 50, speedVar: 90, lift: 30, liftVar: 50 },
    setUp: (effect) => {
      effect.sz = 20 + 20 * cosmeticRandom();
      effect.rotorLen = 12;
      effect.rotorBlades = 3;
      effect.rotorSpin = 10;
      effect.rotorAngle = cosmeticRandom() * Math.PI * 2;
    },
  },
  building_chunk: {
    life: 1,
    lifeVar: 0.8,
    flight: { speed: 20, speedVar: 50, lift: 40, liftVar: 60 },
    setUp: (effect) => {
      effect.chunkType = cosmeticRandom();
      effect.chunkW = 4 + 8 * cosmeticRandom();
      effect.chunkH = 3 + 6 * cosmeticRandom();
    },
  },
  dogLimb: {
    life: 1.4,
    lifeVar: 0.8,
    flight: { speed: 50, speedVar: 100, lift: 60, liftVar: 90, spin: 6, spinVar: 10 },
    setUp: (effect) => {
      effect.limbType = 'leg_front';
      effect.limbFlip = 1;
    },
  },
  spiderLeg: {
    life: 2,
    lifeVar: 1,
    flight: { speed: 70, speedVar: 130, lift: 80, liftVar: 110, spin: 4, spinVar: 8 },
  },

  // From here on, the kinds are pieces of dead units. They must last longer than their longest flight, or they would
  // vanish in the air. Pieces of bodies fall faster than pieces of machines.
  gore: {
    life: 4.2,
    lifeVar: 1,
    flight: { speed: 40, speedVar: 90, lift: 45, liftVar: 70, gravity: 420, spin: 5, spinVar: 9 },
    setUp: (effect) => {
      effect.limbType = GORE_PARTS[Math.floor(cosmeticRandom() * GORE_PARTS.length)];
      effect.limbFlip = eitherWay(1);
      effect.goreRot = cosmeticRandom() * Math.PI * 2;
      effect.goreRest = false;
    },
  },

  // For these pieces, the caller sets the unit that they come from. The values here are only defaults.
  vehTurret: {
    life: 3.6,
    lifeVar: 1,
    flight: { speed: 20, speedVar: 45, lift: 110, liftVar: 70, gravity: 260, spin: 3, spinVar: 5 },
    setUp: (effect) => {
      effect.vehType = 'TANK';
      effect.turretIdx = 1;
      effect.teamColorIdx = 0;
    },
  },
  vehTrack: {
    life: 2.6,
    lifeVar: 1,
    flight: { speed: 35, speedVar: 70, lift: 55, liftVar: 70, gravity: 200, spin: 2, spinVar: 5 },
    setUp: (effect) => {
      effect.trackLen = 11 + 7 * cosmeticRandom();
      effect.trackW = 5;
    },
  },
  vehPart: {
    life: 2.4,
    lifeVar: 1,
    flight: { speed: 35, speedVar: 70, lift: 55, liftVar: 80, gravity: 215, spin: 3, spinVar: 8 },
    setUp: (effect) => {
      effect.vehPartId = 'plate';
      effect.teamColorIdx = 0;
    },
  },
  acPart: {
    life: 3.2,
    lifeVar: 1,
    flight: { speed: 40, speedVar: 70, lift: 45, liftVar: 70, gravity: 185, spin: 3, spinVar: 7 },
    setUp: (effect) => {
      effect.acType = 'FIGHTER';
      effect.acPartId = 'shard';
      effect.teamColorIdx = 0;
    },
  },
  shipPart: {
    life: 3,
    lifeVar: 1,
    flight: { speed: 30, speedVar: 65, lift: 50, liftVar: 75, gravity: 230, spin: 2, spinVar: 6 },
    setUp: (effect) => {
      effect.shipType = 'DESTROYER';
      effect.shipPartId = 'plate';
      effect.teamColorIdx = 0;
    },
  },
};

/** The kinds of gore to choose from when the death names none; the commoner ones are listed more than once. */
const GORE_PARTS: readonly GoreLimbType[] = [
  'chunk',
  'chunk',
  'chunk',
  'arm',
  'arm',
  'leg',
  'leg',
  'gear',
  'torso',
  'head',
];

function launch(effect: Effect, flight: Readonly<Flight>): void {
  const angle = cosmeticRandom() * Math.PI * 2;
  const speed = flight.speed + flight.speedVar * cosmeticRandom();
  effect.vx = Math.cos(angle) * speed;
  effect.vy = Math.sin(angle) * speed;
  effect.vz = flight.lift + flight.liftVar * cosmeticRandom();
  effect.gravity = flight.gravity;
  if (flight.spin) effect.spinRate = eitherWay(flight.spin + (flight.spinVar ?? 0) * cosmeticRandom());
}

function sized(size: number, sizeVar = 0): (effect: Effect) => void {
  return (effect) => {
    effect.size = size + sizeVar * cosmeticRandom();
  };
}

function rising(speed: number): (effect: Effect) => void {
  return (effect) => {
    effect.dy = -speed;
  };
}

function pointMuzzle(effect: Effect, isAimed: boolean): void {
  if (isAimed) effect.angle = Math.atan2(effect.ty - effect.y, effect.tx - effect.x);
}

function flicker(effect: Effect): void {
  effect.dx = (cosmeticRandom() - 0.5) * 5;
  effect.dy = -4 - 5 * cosmeticRandom();
  effect.flickerSeed = 100 * cosmeticRandom();
}

function billow(effect: Effect): void {
  effect.dx = (cosmeticRandom() - 0.5) * 8;
  effect.dy = -12 - 8 * cosmeticRandom();
  effect.smokeSize = 3 + 5 * cosmeticRandom();
}

/** Radius of an ordinary burn mark, px. */
export const SCORCH_RADIUS = 24;

function char(effect: Effect): void {
  effect.scorchR = SCORCH_RADIUS * (0.85 + 0.35 * cosmeticRandom());
}

function squirt(effect: Effect): void {
  const angle = cosmeticRandom() * Math.PI * 2;
  const speed = 25 + 40 * cosmeticRandom();
  effect.vx = Math.cos(angle) * speed;
  effect.vy = Math.sin(angle) * speed;
  effect.size = 1.5 + 1.5 * cosmeticRandom();
}

function foam(effect: Effect): void {
  effect.size = 1;
  effect.angle = 0;
}

const PARTICLES = 12;
/** Sparks are the most frequent effects, so their particles stay in the record and are used again. */
function burst(effect: Effect): void {
  effect.particles ??= Array.from({ length: PARTICLES }, () => ({ vx: 0, vy: 0 }));
  for (let i = 0; i < PARTICLES; i++) {
    const particle = effect.particles[i];
    const angle = effect.seed + (i * Math.PI * 2) / PARTICLES + (cosmeticRandom() - 0.5) * 0.5;
    const speed = 35 + 55 * cosmeticRandom();
    particle.vx = Math.cos(angle) * speed;
    particle.vy = Math.sin(angle) * speed - 20 - 30 * cosmeticRandom();
  }
}
