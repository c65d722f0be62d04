import { isSubmergedSub } from '../movement/submarines';
import type { Entity, Fallen, Unit } from '../world/entity';
import { T_WATER } from '../world/match-setup';
import { DEATH_KIND, type DeathContext, type NavalDeathOutcome } from '../world/records/effects';
import { isWaterAt } from '../world/tiles';
import { NAVAL_TYPES, TURRETED } from '../world/type-sets';
import { UDEF, type UnitType } from '../world/units';
import { blastGeometry, blastSeverity } from './blast-geometry';

/**
 * Limits for the death of one ship, since one salvo may sink many at once. `impulse` is in px/s, `sinkTime` in seconds,
 * `listAngle` in radians, `listRate` in rad/s.
 */
const NAVAL_DEBRIS_CAP = {
  parts: 7,
  fires: 5,
  secondaries: 4,
  turrets: 2,
  impulse: 130,
  sinkTime: 3.2,
  listAngle: 1.4,
  listRate: 1.6,
} as const;

/** Light ships mostly break up before they can sink. `NAVAL_LIGHT_BREAKUP` is the lowest chance of this. */
const NAVAL_LIGHT_TYPES: ReadonlySet<UnitType> = new Set<UnitType>(['PT_BOAT']);
const NAVAL_LIGHT_BREAKUP = 0.68;

/**
 * A ship can break up above a certain severity: the first number for the smallest hull, the sum of the first and the
 * second for the largest. From the third number on, every ship breaks up.
 */
const NAVAL_BREAKUP_FLOOR = 0.35;
const NAVAL_HULL_FLOOR_SPAN = 1.05;
const NAVAL_BREAKUP_CEIL = 3;

/**
 * Above this severity, the ship's ammunition (`magazine`) may explode. `NAVAL_MAGAZINE_MAX` is the highest chance of
 * this.
 */
const NAVAL_MAGAZINE_SEVERITY = 1.25;
const NAVAL_MAGAZINE_MAX = 0.22;
const NAVAL_SINK_SHARE_MAX = 0.92;
const NAVAL_TURRET_CHANCE_MAX = 0.85;
/** A severity above this adds no more pieces and no more speed. */
const NAVAL_SEVERITY_CLAMP = 2.4;

/**
 * Whether the entity is on water and not on land. A ship under a bridge is on water, a hovercraft on a bridge is not.
 */
export function navalAfloat(e: Entity | null | undefined): boolean {
  if (!e || e.isBuilding) return false;
  if (e.moveType === 'sea') return true;
  if (e.moveType !== 'amphibious') return false;
  // On a guest, units have no `currentTileT`.
  return e.currentTileT === undefined ? isWaterAt(e.x, e.y) : e.currentTileT === T_WATER;
}

/** Everything that the outcome of a ship's death depends on. */
interface Hit {
  type: UnitType;
  kind: DeathContext['kind'];
  isBlast: boolean;
  severity: number;
  /** `severity`, but at most `NAVAL_SEVERITY_CLAMP`. */
  force: number;
  /** Size of the hull from 0 to 1. */
  hull: number;
  roll: () => number;
}

/**
 * Decides how a ship goes down, without changing the ship. The match doesn't depend on the result, so `cosmeticRandom`
 * decides.
 */
export function navalDeathResult(e: Unit, d: DeathContext | null | undefined): NavalDeathOutcome {
  const blast = blastGeometry(e, d);
  const { kind, ix, iy, R: roll } = blast;
  const isBlast = kind === DEATH_KIND.EXPLOSION || kind === DEATH_KIND.HIGH_EXPLOSIVE;
  const severity = isBlast ? blastSeverity(blast) : 0;
  const hull = navalHullScale(e.type);
  const force = Math.min(NAVAL_SEVERITY_CLAMP, severity);
  const hit: Hit = { type: e.type, kind, isBlast, severity, force, hull, roll };
  const submerged = isSubmergedSub(e);
  const magazine = severity > NAVAL_MAGAZINE_SEVERITY && roll() < magazineChance(severity, hull);
  const mode = magazine ? 'breakup' : wayDown(hit, submerged);
  const breaksUp = mode === 'breakup';
  const burning = !submerged && (magazine || kind === DEATH_KIND.FIRE || roll() < fireChance(hit));
  return {
    mode,
    sinkTime: breaksUp ? 0 : sinkTime(hit, mode === 'settle', submerged),
    listAngle: listAngle(hit, mode === 'sink'),
    listRate: Math.min(NAVAL_DEBRIS_CAP.listRate, (0.25 + 0.9 * roll()) * (1.7 - 1.1 * hull)),
    bowFirst: roll() < 0.5,
    turretsLost: TURRETED.has(e.type) ? lostTurrets(hit, magazine, breaksUp) : 0,
    parts: Math.min(NAVAL_DEBRIS_CAP.parts, (breaksUp ? 1 + Math.floor(2 * hull) : 0) + some(hit, 0.8, 4)),
    fires: burning ? Math.min(NAVAL_DEBRIS_CAP.fires, 1 + some(hit, 0.6, 3.2)) : 0,
    secondaries: breaksUp ? 0 : Math.min(NAVAL_DEBRIS_CAP.secondaries, some(hit, 0.4, 3.2)),
    magazine,
    submerged,
    burning,
    impulse: impulseOf(hit),
    ix,
    iy,
  };
}

/** A random count that grows with the size of the hull and the force of the hit. */
function some({ hull, force, roll }: Hit, least: number, ofHull: number): number {
  return Math.floor(roll() * (least + ofHull * hull + 1.2 * force));
}

function magazineChance(severity: number, hull: number): number {
  return Math.min(NAVAL_MAGAZINE_MAX, 0.08 * severity * (0.35 + 0.9 * hull));
}

/**
 * The harder the hit, the more likely the ship breaks up, and the less likely it settles. A dived submarine never
 * settles.
 */
function wayDown(hit: Hit, submerged: boolean): NavalDeathOutcome['mode'] {
  const { severity, hull, roll } = hit;
  const breaks = Math.max(0, Math.min(1, breakupChance(hit)));
  const sinks = submerged ? 1 : Math.min(NAVAL_SINK_SHARE_MAX, 0.3 + 0.45 * hull + 0.22 * Math.min(1, severity));
  const chance = roll();
  if (chance < breaks) return 'breakup';
  return chance < breaks + (1 - breaks) * sinks ? 'sink' : 'settle';
}

function breakupChance({ type, severity, hull }: Hit): number {
  if (NAVAL_LIGHT_TYPES.has(type)) {
    return NAVAL_LIGHT_BREAKUP + (1 - NAVAL_LIGHT_BREAKUP) * Math.min(1, severity / NAVAL_BREAKUP_CEIL);
  }
  const floor = NAVAL_BREAKUP_FLOOR + NAVAL_HULL_FLOOR_SPAN * hull;
  return (severity - floor) / (NAVAL_BREAKUP_CEIL - floor);
}

function sinkTime({ hull, roll }: Hit, settles: boolean, submerged: boolean): number {
  const seconds = 0.5 + 2.4 * hull + roll() * (0.6 + 1.6 * hull);
  return Math.min(NAVAL_DEBRIS_CAP.sinkTime, seconds * (settles ? 1.25 : 1) * (submerged ? 0.6 : 1));
}

function listAngle({ hull, roll }: Hit, sinks: boolean): number {
  const heel = Math.min(NAVAL_DEBRIS_CAP.listAngle, 0.15 + roll() * (0.5 + 1.1 * hull) + (sinks ? 0.45 : 0));
  return roll() < 0.5 ? -heel : heel;
}

function lostTurrets({ severity, force, roll }: Hit, magazine: boolean, breaksUp: boolean): number {
  if (magazine) return NAVAL_DEBRIS_CAP.turrets;
  if (!breaksUp && roll() >= Math.min(NAVAL_TURRET_CHANCE_MAX, 0.12 + 0.3 * severity)) return 0;
  return Math.min(NAVAL_DEBRIS_CAP.turrets, 1 + Math.floor(roll() * ((breaksUp ? 1 : 0.4) + force)));
}

function fireChance({ kind, isBlast, severity }: Hit): number {
  if (!isBlast) return 0.3;
  if (severity <= 0) return 0;
  return (kind === DEATH_KIND.HIGH_EXPLOSIVE ? 0.55 : 0.4) * Math.min(1.6, 0.5 + severity);
}

function impulseOf({ kind, isBlast, force, roll }: Hit): number {
  if (isBlast) return Math.min(NAVAL_DEBRIS_CAP.impulse, (20 + 40 * roll()) * (0.4 + force));
  return kind === DEATH_KIND.HEAVY_BULLET ? 5 + 12 * roll() : 0;
}

/** The size of a hull: 0 for the smallest ordinary ship, 1 for the largest one and for everything bigger. */
export function navalHullScale(type: UnitType): number {
  let smallest = Infinity;
  let largest = 0;
  for (const ship of NAVAL_TYPES as ReadonlySet<UnitType>) {
    const { carrier, zeusSub, dreadnought, ring } = UDEF[ship];
    if (carrier || zeusSub || dreadnought) continue;
    smallest = Math.min(smallest, ring);
    largest = Math.max(largest, ring);
  }
  return Math.max(0, Math.min(1, (UDEF[type].ring - smallest) / (largest - smallest)));
}

// ---------------------------------------------------------------- the sinking

type SinkPhase = Pick<NavalDeathOutcome, 'mode' | 'sinkTime' | 'listAngle' | 'listRate' | 'bowFirst' | 'submerged'>;

/** Seconds for which every dead ship stays on the field; a long sinking adds to them. */
const NAVAL_DEAD_LINGER = 1;

/** Writes every field of a sinking, or clears them all when the ship doesn't sink. */
export function applySinkPhase(e: Fallen, r: SinkPhase | null | undefined): void {
  const phase = r && r.mode !== 'breakup' && r.sinkTime > 0 ? r : null;
  e.death.sinkTime = phase?.sinkTime ?? 0;
  e.death.sinkT = 0;
  e.death.sinkList = 0;
  e.death.sinkListTarget = phase?.listAngle ?? 0;
  e.death.sinkListRate = phase?.listRate ?? 0;
  e.death.sinkBowFirst = phase?.bowFirst ?? false;
  e.death.sinkFoamT = 0;
  e.death.sinkSubmerged = phase?.submerged ?? false;
  e.death.sinkLinger = Math.max(0, e.death.sinkTime - NAVAL_DEAD_LINGER);
}

/**
 * How far a ship leans, in radians, `t` seconds after it began to sink. A guest that learns of the sinking late begins
 * with this value.
 */
export function sinkListAt(t: number, target: number, rate: number): number {
  return Math.sign(target) * Math.min(Math.abs(target), Math.max(0, rate) * Math.max(0, t));
}
