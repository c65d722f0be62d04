import { himarsLoad } from '../../../match/movement/himars';
import type { Unit } from '../../../match/world/entity';
import { T_GRASS, T_WATER, TILE } from '../../../match/world/match-setup';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';
import { halfSide, type Look, lodBucketAngle, lodFacingBucket } from '../entity-picture';
import { isArmed } from '../infantry/weapons';
import { sectorOf } from '../pictures/sectors';
import { LOD_ANIM_PERIOD } from '../stride';
import type { UnitImpostorProfile } from '../types';
import { unitMoving } from '../units/pipeline';
import {
  differ,
  isAnimated,
  isQuarterTurn,
  lodProbeBudget,
  looksDiffer,
  type Pixels,
  painted,
  takeProbe,
} from './probe-pictures';

/** How many pictures make a stride. */
export const LOD_ANIM_BUCKETS = 6;

export const LOD_TURRET_BUCKETS = 8;

/** By type and pose, which of a unit's fields change its art. */
export const lodTypeProfile = new Map<string, UnitImpostorProfile>();

/** The profile of the unit's art; null when it can't be measured in this frame. */
export function lodProbeType(e: Unit): UnitImpostorProfile | null {
  const pose = lodPose(e);
  const key = pose ? `${e.type}|${pose}` : e.type;
  const known = lodTypeProfile.get(key);
  if (known) return known;
  if (!lodProbeBudget()) return null;
  const { simDt } = clock;
  // `vx` is the distance moved in one simulation step. With steps of a fixed length, it means the same speed at any
  // frame rate.
  clock.simDt = 1 / 60;
  try {
    const profile = measure(e, pose !== '');
    lodTypeProfile.set(key, profile);
    return profile;
  } finally {
    clock.simDt = simDt;
  }
}

/** 'd' deployed, 'v' dived, '' in the ordinary pose. */
export function lodPose(e: Unit): '' | 'd' | 'v' {
  if (e.deployProgress >= 1) return 'd';
  return (e.submarine?.subDiveProgress ?? 1) === 0 ? 'v' : '';
}

// ---------------------------------------------------------------- measuring

/*
 * A type is measured only once, and whatever its first unit in view does must not matter. A walking Bastion would hide
 * its firing stance. A SCUD that has just fired has no missile, whose long shadow doesn't turn with the truck.
 */
const RESTING: Look = { state: 'idle', vx: 0, vy: 0, attackTimer: 0, recoil: 0, prismCharge: 0, scudLoaded: true };
const WALKING: Look = { ...RESTING, state: 'moving', vx: 60 };
const FIGHTING: Look = { ...RESTING, state: 'attacking', attackTimer: 0.5, prismCharge: 1 };

/** Several moments, since a pulsing recoil can't be seen for half of the time. */
const HOT_MOMENTS = [10, 10.07, 10.13, 10.41];

/** Draws the unit again and again with one thing changed, and notes which changes show. */
function measure(e: Unit, isPosed: boolean): UnitImpostorProfile {
  painted.reach = 0;
  const anim = !isPosed && changesAlongStride(e, WALKING);
  const live = isPosed && isAnimated(e, {});
  const turret = looksDiffer(e, { turretAngle: 0 }, [{ turretAngle: Math.PI / 2 }]);
  const hotArt = HOT_MOMENTS.some((moment) =>
    looksDiffer(e, { ...RESTING, lodProbeTime: moment }, [{ ...FIGHTING, lodProbeTime: moment }]),
  );
  const states: UnitImpostorProfile['states'] = [];
  for (const id in LOD_UNIT_STATES) {
    const buckets = measureState(e, LOD_UNIT_STATES[id]);
    if (buckets) states.push({ id, buckets });
  }
  const showsGait = states.some(({ id }) => id === 'g');
  const animIdle = showsGait && !isPosed ? changesAlongStride(e, RESTING) : anim;
  return {
    anim,
    animIdle,
    live,
    turret,
    hotArt,
    speedArt: showsGait && showsSpeed(e),
    restless: isAnimated(e, RESTING),
    turns: turnsAsOne(e),
    half: trimmedHalf(e),
    states,
  };
}

/**
 * Compares the art at all quarters of the stride. Its start and its middle alone aren't enough, because swinging legs
 * look the same at both.
 */
function changesAlongStride(e: Unit, look: Look): boolean {
  const at = (share: number) => ({ ...look, lodProbeTime: LOD_ANIM_PERIOD * share });
  return looksDiffer(e, at(0), [at(0.25), at(0.5), at(0.75)]);
}

function turnsAsOne(e: Unit): boolean {
  const at = (angle: number) => ({ ...RESTING, lodProbeTime: 10, facingAngle: angle, turretAngle: angle });
  return isQuarterTurn(takeProbe(e, at(0)), takeProbe(e, at(Math.PI / 2)));
}

/** Extra room, px, for what the probes miss: a turret's shadow beside its ring, and a hull that rocks after a shot. */
const SPARE = 4;

/**
 * Half the side of the smallest picture that holds the art. A soldier fills only a tenth of a picture of the usual
 * size, and empty pixels cost as much to draw as painted ones. Called last, when all other probes have shown how far
 * the art reaches.
 */
function trimmedHalf(e: Unit): number {
  const room = halfSide(e);
  // The wake of a ship and the shadow of an aircraft reach farther out than the probes see.
  if (e.moveType !== 'land') return room;
  for (let quarter = 0; quarter < 4; quarter++) takeProbe(e, { ...WALKING, facingAngle: (quarter * TAU) / 4 });
  return painted.reach > 0 ? Math.min(room, Math.ceil(painted.reach) + SPARE) : room;
}

function showsSpeed(e: Unit): boolean {
  const at = (vx: number) => ({ lodProbeTime: 1.3, state: 'moving', vx, vy: 0 }) as const;
  return looksDiffer(e, at(60), [at(12), at(0.4)]);
}

// ---------------------------------------------------------------- what sets units of a type apart

interface UnitState {
  /** All values of the state. If the art shows the state at all, the first and the last value look different. */
  values(e: Unit): readonly number[];
  read(e: Unit): number;
  look(value: number): Look;
}

const YES_NO = [0, 1] as const;
const DIRECTIONS = [0, 1, 2, 3, 4, 5, 6, 7] as const;

/** The states in which units of a type can differ, by the letter that stands for each in a picture's key. */
const LOD_UNIT_STATES: Readonly<Record<string, UnitState>> = {
  /** The SCUD's missile lies on its rail. */
  m: {
    values: () => YES_NO,
    read: (e) => (e.scudLoaded ? 1 : 0),
    look: (loaded) => ({ scudLoaded: loaded === 1 }),
  },
  /** Rockets in the HIMARS' pod. */
  r: {
    values: (e) => Array.from({ length: himarsLoad(e).max + 1 }, (_, rockets) => rockets),
    read: (e) => himarsLoad(e).rockets,
    look: (rockets) => ({ salvoLeft: rockets, salvoReloading: rockets === 0 }),
  },
  /** Aim of the second turret. */
  u: {
    values: () => DIRECTIONS,
    read: (e) => sectorOf(e.armament?.turretAngle2 ?? 0, DIRECTIONS.length),
    look: (sector) => ({ turretAngle2: (sector * TAU) / DIRECTIONS.length }),
  },
  /** Moving. */
  g: {
    values: () => YES_NO,
    read: (e) => (unitMoving(e) ? 1 : 0),
    look: (moving) => ({ vx: moving ? 60 : 0, vy: 0 }),
  },
  /** Over water. */
  w: {
    values: () => YES_NO,
    read: (e) => (unitOnWater(e) ? 1 : 0),
    look: (afloat) => ({ currentTileT: afloat ? T_WATER : T_GRASS }),
  },
  /** Wings swept. */
  s: {
    values: () => YES_NO,
    read: (e) => ((e.flight?.sbSweep ?? 1) === 0 ? 0 : 1),
    look: (swept) => ({ sbSweep: swept }),
  },
};

/** A moment at which legs are farthest apart: at second 0, a walking soldier looks like one at rest. */
const MID_STRIDE = 2.25 * LOD_ANIM_PERIOD;

/**
 * The number of the picture for each value of a state; values that look alike share a picture. Null when the art
 * doesn't show the state.
 */
function measureState(e: Unit, state: UnitState): Map<number, number> | null {
  const values = state.values(e);
  const last = values.length - 1;
  const probe = (value: number) => takeProbe(e, { lodProbeTime: MID_STRIDE, ...state.look(value) });
  const first = probe(values[0]);
  const final = probe(values[last]);
  if (!differ(first, final)) return null;
  const buckets = new Map<number, number>();
  const distinct: Pixels[] = [];
  for (const [i, value] of values.entries()) {
    const picture = i === 0 ? first : i === last ? final : probe(value);
    if (!picture) continue;
    let bucket = distinct.findIndex((known) => !differ(known, picture));
    if (bucket < 0) bucket = distinct.push(picture) - 1;
    buckets.set(value, bucket);
  }
  return buckets;
}

/** The part of a picture's key that tells the unit's state; null when no picture can show that state. */
export function lodUnitState(e: Unit, prof: UnitImpostorProfile): string | null {
  return prof.speedArt && (e.vx !== 0 || e.vy !== 0) ? null : stateAtAnySpeed(e, prof);
}

/** `lodUnitState` for pictures in which all moving units have the same speed. */
export function stateAtAnySpeed(e: Unit, prof: UnitImpostorProfile): string | null {
  // A soldier who fights differs only by his jolting weapon, and there are pictures for each step of the jolt.
  if (prof.hotArt && unitHot(e) && !isArmed(e.type)) return null;
  let text = '';
  for (const { id, buckets } of prof.states) {
    const bucket = buckets.get(LOD_UNIT_STATES[id].read(e));
    if (bucket === undefined) return null;
    text += id + bucket;
  }
  return text;
}

/** Whether the unit fights, or its weapon still shows that it did. */
function unitHot(e: Unit): boolean {
  return e.attackTimer > 0 || e.state === 'attacking' || e.prismCharge > 0.05;
}

function unitOnWater(e: Unit): boolean {
  return (e.currentTileT ?? getTile(Math.floor(e.x / TILE), Math.floor(e.y / TILE))) === T_WATER;
}

// ---------------------------------------------------------------- stride and aim

/** Whether the unit's art moves in the rhythm of a stride at this moment. */
export function lodAnimates(e: Unit, prof: UnitImpostorProfile): boolean {
  return prof.anim === prof.animIdle || unitMoving(e) ? prof.anim : prof.animIdle;
}

/** Which sixth of the stride the unit is in, 0 to 5. All units of a type are in step. */
export function lodAnimBucket(e: Unit, prof: UnitImpostorProfile): number {
  if (!lodAnimates(e, prof)) return 0;
  const turn = (clock.gameTime / LOD_ANIM_PERIOD) % 1;
  return Math.floor((turn < 0 ? turn + 1 : turn) * LOD_ANIM_BUCKETS) % LOD_ANIM_BUCKETS;
}

/**
 * Where the turret of the unit's picture points, 0 to 7. The whole picture, turret included, is then turned to the
 * unit's exact heading. So that turn is subtracted from the aim: otherwise the turret would swing with the hull and
 * jump back.
 */
export function lodTurretBucket(e: Unit, prof: UnitImpostorProfile): number {
  if (!prof.turret) return 0;
  const turn = e.facingAngle - lodBucketAngle(e.type, lodFacingBucket(e));
  return sectorOf(e.turretAngle - turn, LOD_TURRET_BUCKETS);
}
