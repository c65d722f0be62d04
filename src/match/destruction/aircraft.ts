import { AIR_ALT_PROJ } from '../effects/airframe-break';
import type { Fallen, Unit } from '../world/entity';
import { type AircraftDeathOutcome, type CrashMode, DEATH_KIND, type DeathContext } from '../world/records/effects';
import { ROTOR_UNITS } from '../world/type-sets';
import type { UnitType } from '../world/units';
import { blastGeometry, blastSeverity } from './blast-geometry';
import { AIR_CRASH_LINGER, AIR_GROUND_SHADOW } from './falls';

/**
 * Limits for the death of one aircraft, since one blast may destroy many at once. `impulse` and `drift` are in px/s,
 * `spinRate` is in rad/s, `fallTime` in seconds.
 */
export const AIR_DEBRIS_CAP = { parts: 6, rotors: 2, impulse: 140, spinRate: 9, drift: 90, fallTime: 2.8 } as const;

/** Light aircraft mostly break up in the air, whatever hits them. `AIR_LIGHT_BREAKUP` is the lowest chance of this. */
const AIR_LIGHT_TYPES: ReadonlySet<UnitType> = new Set<UnitType>(['MINI_DRONE', 'SPY_DRONE', 'SHADOW_DRONE']);
const AIR_LIGHT_BREAKUP = 0.72;

/** Heavier aircraft never break up below the first severity, and always break up above the second. */
const AIR_BREAKUP_FLOOR = 0.8;
const AIR_BREAKUP_CEIL = 1.5;

const AIR_ROTOR_CHANCE_MAX = 0.85;
/** Above this severity the fuel may explode in mid-air. */
const AIR_CATASTROPHIC_SEVERITY = 1.2;
/** A severity above this adds no more pieces and no more speed. */
const MOST_SEVERITY = 2.2;
/** Share of the blast's impulse that moves the falling aircraft. */
const PUSH_KEPT = 0.6;

/**
 * Decides how an aircraft comes down, without changing the aircraft. The match doesn't depend on the result, so
 * `cosmeticRandom` decides.
 */
export function aircraftDeathResult(e: Unit, d: DeathContext | null | undefined): AircraftDeathOutcome {
  const blast = blastGeometry(e, d);
  const { kind, ix, iy, R: roll } = blast;
  const isBlast = kind === DEATH_KIND.EXPLOSION || kind === DEATH_KIND.HIGH_EXPLOSIVE;
  const severity = isBlast ? blastSeverity(blast) : 0;
  const catastrophic = severity > AIR_CATASTROPHIC_SEVERITY && roll() < Math.min(0.35, 0.18 * severity);
  const breaksUp = roll() < breakupChance(e.type, severity) || catastrophic;
  const rotorsLost = ROTOR_UNITS.has(e.type) ? lostRotors(breaksUp, severity, roll) : 0;
  const mode = breaksUp ? 'breakup' : wayDown(roll(), severity, rotorsLost);
  const death: AircraftDeathOutcome = {
    mode,
    fallTime: 0,
    driftVX: 0,
    driftVY: 0,
    spinRate: 0,
    bankAngle: 0,
    rotorsLost,
    parts: 1,
    burning: false,
    catastrophic,
    impulse: 0,
    ix,
    iy,
  };
  if (mode !== 'breakup') turnOver(death, mode, roll);
  death.impulse = impulseOf(kind, severity, roll);
  drift(death, e.facingAngle, roll);
  death.parts = lostParts(kind, breaksUp, severity, roll);
  death.burning = catastrophic || kind === DEATH_KIND.FIRE || roll() < fireChance(kind, severity);
  return death;
}

function breakupChance(type: UnitType, severity: number): number {
  if (AIR_LIGHT_TYPES.has(type)) return AIR_LIGHT_BREAKUP + (1 - AIR_LIGHT_BREAKUP) * Math.min(1, severity);
  return (severity - AIR_BREAKUP_FLOOR) / (AIR_BREAKUP_CEIL - AIR_BREAKUP_FLOOR);
}

function lostRotors(breaksUp: boolean, severity: number, roll: () => number): number {
  const chance = breaksUp ? 1 : Math.min(AIR_ROTOR_CHANCE_MAX, 0.25 + 0.45 * severity);
  if (roll() >= chance) return 0;
  return Math.min(AIR_DEBRIS_CAP.rotors, 1 + Math.floor(roll() * (0.4 + severity)));
}

type Fall = Exclude<CrashMode, 'breakup'>;

/**
 * The odds that a falling aircraft spins or dives; otherwise it glides. The first row whose `above` is lower than the
 * severity is used.
 */
const FALL_ODDS = [
  { above: 0.7, spin: 0.55, dive: 0.35 },
  { above: 0.25, spin: 0.35, dive: 0.4 },
  { above: -1, spin: 0.15, dive: 0.4 },
];

function wayDown(roll: number, severity: number, rotorsLost: number): Fall {
  if (rotorsLost > 0) return 'spin';
  const { spin, dive } = FALL_ODDS.find(({ above }) => severity > above)!;
  if (roll < spin) return 'spin';
  return roll < spin + dive ? 'dive' : 'glide';
}

/**
 * For each kind of fall: how many seconds it takes, and the forward speed that the aircraft keeps, px/s. Each pair is
 * the least value and the most that chance adds.
 */
const FALLS: Readonly<Record<Fall, { seconds: readonly [number, number]; carry: readonly [number, number] }>> = {
  dive: { seconds: [0.7, 0.8], carry: [55, 45] },
  spin: { seconds: [1, 1.1], carry: [12, 20] },
  glide: { seconds: [1.6, 1.8], carry: [40, 35] },
};

function turnOver(death: AircraftDeathOutcome, mode: Fall, roll: () => number): void {
  const [least, more] = FALLS[mode].seconds;
  death.fallTime = Math.min(AIR_DEBRIS_CAP.fallTime, least + more * roll());
  if (mode === 'spin') {
    const rate = Math.min(AIR_DEBRIS_CAP.spinRate, 2.5 + 9 * roll() + 2 * death.rotorsLost);
    death.spinRate = roll() < 0.5 ? -rate : rate;
  } else death.bankAngle = (roll() - 0.5) * (mode === 'dive' ? 1.6 : 1);
}

function impulseOf(kind: DeathContext['kind'], severity: number, roll: () => number): number {
  switch (kind) {
    case DEATH_KIND.EXPLOSION:
    case DEATH_KIND.HIGH_EXPLOSIVE:
      return Math.min(AIR_DEBRIS_CAP.impulse, (25 + 45 * roll()) * (0.4 + Math.min(MOST_SEVERITY, severity)));
    case DEATH_KIND.HEAVY_BULLET:
      return 6 + 14 * roll();
    default:
      return 0;
  }
}

/** The falling aircraft drifts on in its direction of flight, pushed aside by the blast. */
function drift(death: AircraftDeathOutcome, heading: number, roll: () => number): void {
  const [least, more] = death.mode === 'breakup' ? [0, 0] : FALLS[death.mode].carry;
  const carry = more > 0 ? least + more * roll() : 0;
  const vx = Math.cos(heading) * carry + death.ix * death.impulse * PUSH_KEPT;
  const vy = Math.sin(heading) * carry + death.iy * death.impulse * PUSH_KEPT;
  const slowed = Math.min(1, AIR_DEBRIS_CAP.drift / Math.hypot(vx, vy));
  death.driftVX = vx * slowed;
  death.driftVY = vy * slowed;
}

function lostParts(kind: DeathContext['kind'], breaksUp: boolean, severity: number, roll: () => number): number {
  let most = 1.6;
  if (kind === DEATH_KIND.EXPLOSION || kind === DEATH_KIND.HIGH_EXPLOSIVE) {
    most = 1 + 2.5 * Math.min(MOST_SEVERITY, severity);
  } else if (kind === DEATH_KIND.HEAVY_BULLET) most = 2.5;
  // Something always comes off.
  const parts = Math.max(1, (breaksUp ? 3 : 0) + Math.floor(roll() * most));
  return Math.min(AIR_DEBRIS_CAP.parts, parts);
}

function fireChance(kind: DeathContext['kind'], severity: number): number {
  switch (kind) {
    case DEATH_KIND.EXPLOSION:
    case DEATH_KIND.HIGH_EXPLOSIVE:
      if (severity <= 0) return 0;
      return (kind === DEATH_KIND.HIGH_EXPLOSIVE ? 0.55 : 0.38) * Math.min(1.6, 0.5 + severity);
    case DEATH_KIND.HEAVY_BULLET:
      return 0.4;
    default:
      return 0.26;
  }
}

// ---------------------------------------------------------------- the fall

/** Seconds for which every dead aircraft stays on the field; a long fall adds to them. */
const AIR_DEAD_LINGER = 1;

/** Sets every field of a fall's path, so that no values of an earlier death remain. */
export function applyCrashTrajectory(
  e: Fallen,
  mode: CrashMode,
  fallTime: number,
  driftVX: number,
  driftVY: number,
  spinRate: number,
  bankAngle: number,
): void {
  const falls = mode !== 'breakup' && fallTime > 0;
  e.death.crashT = 0;
  e.death.crashHit = false;
  e.death.crashAlt0 = falls ? airCruiseAlt(e.type) : 0;
  e.death.crashAlt = e.death.crashAlt0;
  e.death.crashPeak = falls ? airCrashPeakAlt(e.type) : 0;
  e.death.crashFall = falls ? fallTime : 0;
  e.death.crashVX = falls ? driftVX : 0;
  e.death.crashVY = falls ? driftVY : 0;
  e.death.crashSpin = falls && mode === 'spin' ? spinRate : 0;
  e.death.crashBank = falls && mode !== 'spin' ? bankAngle : 0;
  e.death.crashLinger = falls ? Math.max(0, fallTime + AIR_CRASH_LINGER - AIR_DEAD_LINGER) : 0;
}

/** The height at which a type flies, worked out from its shadow. */
function airCruiseAlt(type: UnitType): number {
  return AIR_GROUND_SHADOW[type]!.dy / AIR_ALT_PROJ;
}

/**
 * Aircraft are drawn so low that nobody would notice their fall. So a dying aircraft first rises to this many times its
 * cruise height. The second number is the most that is added to this factor for narrow types, which are drawn lowest.
 */
const AIR_CRASH_GAIN = 7;
const AIR_CRASH_GAIN_SPAN = 6;
/** Half the width of the widest shadow, px. */
const AIR_CRASH_GAIN_REF = 42;
/** No aircraft is drawn higher above the ground than this, px. */
const HIGHEST_PX = 70;

export function airCrashPeakAlt(type: UnitType): number {
  const width = Math.min(1, AIR_GROUND_SHADOW[type]!.rx / AIR_CRASH_GAIN_REF);
  const cruise = airCruiseAlt(type);
  const peak = cruise * (AIR_CRASH_GAIN + AIR_CRASH_GAIN_SPAN * (1 - width));
  return Math.max(cruise, Math.min(HIGHEST_PX / AIR_ALT_PROJ, peak));
}

/** How long an aircraft rises before it falls: at most this many seconds, and at most this share of the whole fall. */
const AIR_STALL_TIME = 0.3;
const AIR_STALL_MAX_FRAC = 0.3;

function airStallTime(fallTime: number): number {
  return Math.min(AIR_STALL_TIME, fallTime * AIR_STALL_MAX_FRAC);
}

/** Height `t` seconds after the death of an aircraft that falls for `fallTime`. */
export function airCrashAlt(t: number, fallTime: number, startHeight: number, peakHeight: number): number {
  if (!(fallTime > 0) || t >= fallTime) return 0;
  if (!(t > 0)) return startHeight;
  const stall = airStallTime(fallTime);
  if (t >= stall) return peakHeight * (1 - (t - stall) / (fallTime - stall));
  const u = t / stall;
  return startHeight + (peakHeight - startHeight) * u * u * (3 - 2 * u);
}
