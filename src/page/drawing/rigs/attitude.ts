import type { Unit } from '../../../match/world/entity';
import { NEVER } from '../../../match/world/entity-fields';
import { turnBetween } from '../../../match/world/geometry';
import { clamp } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import type { UnitType } from '../../../match/world/units';
import { notesOfEach } from '../memory';

/*
 * Computes how far an aircraft banks and pitches in its picture, from how it turns and moves. Each player's computer
 * does this for itself, and the match never reads the result. Everything here runs on the game's clock: in a pause,
 * aircraft keep their attitude, and drawing one moment twice gives the same picture.
 */

/** `max` is the steepest bank, in radians. `ease` is how fast the picture follows a turn: a higher value is faster. */
interface Banking {
  max: number;
  ease: number;
}

const JET: Banking = { max: 0.6, ease: 5 };
const HEAVY: Banking = { max: 0.42, ease: 3 };
const BANKING: { readonly [type in UnitType]?: Banking } = { BOMBER: HEAVY, B2: HEAVY };
const ROTORCRAFT: Banking = { max: 0.3, ease: 4 };
const TILTROTOR: Banking = { max: 0.26, ease: 4 };
const EARLY_WARNING: Banking = { max: 0.55, ease: 3 };

/** How an aircraft was last drawn. */
const attitudeOf = notesOfEach(() => ({
  /** Radians; positive is the right wing down. */
  bank: 0,
  pitch: 0,
  tilt: 0,
  speed: 0,
  dome: 0,
  lastHeading: 0,
  lastSeenAt: NEVER,
  /** When a rotorcraft was at (`lastX`, `lastY`); null while it is on the ground. */
  measuredAt: null as number | null,
  lastX: 0,
  lastY: 0,
}));

// ---------------------------------------------------------------- jets

/** Updates and returns the bank of a jet or heavy bomber, in radians; positive is the right wing down. */
export function jetBankTick(e: Unit): number {
  const flown = attitudeOf(e);
  if (e.dead || e.state === 'docked') {
    flown.bank = 0;
    return 0;
  }
  const now = clock.gameTime;
  const dt = now - flown.lastSeenAt;
  if (dt === Number.POSITIVE_INFINITY) flown.bank = 0;
  else if (dt > 0) flown.bank = banked(e, flown.bank, flown.lastHeading, dt, BANKING[e.type] ?? JET);
  else return flown.bank;
  flown.lastSeenAt = now;
  flown.lastHeading = e.facingAngle;
  return flown.bank;
}

export { jetBankTick as rapierBankTick };

/**
 * Returns `bank`, moved toward the bank that fits the current turn. `before` is the heading `dt` seconds ago. A turn at
 * full rate fits a bank of `max`.
 */
function banked(e: Unit, bank: number, before: number, dt: number, { max, ease }: Banking): number {
  const turn = turnBetween(before, e.facingAngle) / dt / e.def.turnRate;
  return follow(bank, clamp(turn, -1, 1) * max, dt * ease);
}

function follow(value: number, target: number, share: number): number {
  return value + (target - value) * Math.min(1, share);
}

// ---------------------------------------------------------------- rotorcraft

interface HeliAttitude {
  bank: number;
  /** Positive is nose down. */
  pitch: number;
  /** How far the tiltrotor's nacelles are tilted: 0 is up, 1 fully forward. */
  tilt: number;
}

/**
 * `HELI_PITCH_CRUISE` is the nose-down pitch at top speed. Full acceleration adds `HELI_PITCH_ACC`, full braking
 * subtracts it. Both are in radians. `HELI_PITCH_EASE` is how fast the picture follows, like `ease` in `Banking`.
 */
const HELI_PITCH_CRUISE = 0.1;
const HELI_PITCH_ACC = 0.1;
const HELI_PITCH_EASE = 3;
/** Seconds in which full acceleration reaches top speed. */
const FULL_ACCELERATION_S = 1.2;
const SPEED_EASE = 4;
/** Shares of top speed: the nacelles begin to tilt at `TILT_FROM`, and are fully forward at `TILT_FROM + TILT_OVER`. */
const TILT_FROM = 0.3;
const TILT_OVER = 0.45;
/** The nacelles tilt by this share of the full tilt per second. */
const HELI_TILT_RATE = 0.75;

/** The result of `heliAttitudeTick`, overwritten by every call. */
const heliAtt: HeliAttitude = { bank: 0, pitch: 0, tilt: 0 };

/** Updates and returns the attitude of a rotorcraft. Read it before the next call. */
export function heliAttitudeTick(e: Unit): Readonly<HeliAttitude> {
  const flown = attitudeOf(e);
  const isDown = e.dead || e.state === 'docked';
  const now = clock.gameTime;
  if (isDown || flown.measuredAt === null) {
    level(e);
    flown.measuredAt = null;
    if (!isDown) stamp(e, now);
  } else if (now > flown.measuredAt) {
    lean(e, now - flown.measuredAt);
    stamp(e, now);
  }
  heliAtt.bank = flown.bank;
  heliAtt.pitch = flown.pitch;
  heliAtt.tilt = flown.tilt;
  return heliAtt;
}

function level(e: Unit): void {
  const flown = attitudeOf(e);
  flown.bank = 0;
  flown.pitch = 0;
  flown.tilt = 0;
  flown.speed = 0;
}

function stamp(e: Unit, now: number): void {
  const flown = attitudeOf(e);
  flown.measuredAt = now;
  flown.lastX = e.x;
  flown.lastY = e.y;
  flown.lastHeading = e.facingAngle;
}

function lean(e: Unit, dt: number): void {
  const flown = attitudeOf(e);
  const isTiltrotor = e.type === 'THUNDERHAWK';
  flown.bank = banked(e, flown.bank, flown.lastHeading, dt, isTiltrotor ? TILTROTOR : ROTORCRAFT);

  const topSpeed = e.def.speed;
  const measured = Math.min(2 * topSpeed, Math.hypot(e.x - flown.lastX, e.y - flown.lastY) / dt);
  const before = flown.speed;
  flown.speed = follow(before, measured, SPEED_EASE * dt);
  const acceleration = (flown.speed - before) / dt / (topSpeed / FULL_ACCELERATION_S);
  const pace = flown.speed / topSpeed;
  const pitch = HELI_PITCH_CRUISE * Math.min(1, pace) + HELI_PITCH_ACC * clamp(acceleration, -1, 1);
  flown.pitch = follow(flown.pitch, pitch, HELI_PITCH_EASE * dt);

  if (!isTiltrotor) return;
  const swing = HELI_TILT_RATE * dt;
  flown.tilt += clamp(clamp((pace - TILT_FROM) / TILT_OVER, 0, 1) - flown.tilt, -swing, swing);
}

// ---------------------------------------------------------------- the early-warning aircraft

/** The longest time step, in seconds, for an aircraft that wasn't drawn for a while. */
const LONGEST_STEP_S = 0.25;
/** Radians per second that the dome turns in the air. */
const AWACS_DOME_RATE = 0.9;

/**
 * Updates and returns the bank at which the early-warning aircraft is drawn, in radians. On the ground it levels out.
 */
export function awacsBankTick(e: Unit): number {
  const flown = attitudeOf(e);
  const now = clock.gameTime;
  if (now === flown.lastSeenAt) return flown.bank;
  const isFirst = flown.lastSeenAt === Number.NEGATIVE_INFINITY;
  const dt = isFirst ? 0 : clamp(now - flown.lastSeenAt, 0, LONGEST_STEP_S);
  if (dt > 0) {
    const isDown = e.dead || e.state === 'docked';
    flown.bank = banked(e, flown.bank, isDown ? e.facingAngle : flown.lastHeading, dt, EARLY_WARNING);
  }
  flown.lastHeading = e.facingAngle;
  flown.lastSeenAt = now;
  return flown.bank;
}

/** The angle of the AWACS dome, in radians. All domes in the air turn alike; on the ground a dome stands still. */
export function awacsDomeAngle(e: Unit): number {
  const flown = attitudeOf(e);
  if (e.state !== 'docked') flown.dome = (clock.gameTime * AWACS_DOME_RATE) % (2 * Math.PI);
  return flown.dome;
}
