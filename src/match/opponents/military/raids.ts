import { issueAttack } from '../../orders/attacks';
import type { BuildingType } from '../../world/buildings';
import type { Building, Unit } from '../../world/entity';
import { random } from '../../world/random';
import { match } from '../../world/state';
import { aiEnemyBuildings } from '../knowledge/sight';
import { distanceToNearest } from '../places';
import type { Turn } from '../turn';

import { raidCoasts } from './coast-raids';
import { aiStrikeCandidate, QUICK_SPEED } from './opportunity';
import { aiLandReachable } from './reach';
import { aiAirReady, aiWaveHitter } from './unit-roles';
import { aiWaveEligible, isCommitted } from './wave-orders';

/* Between the waves, a few quick units attack the enemy's income where it is least guarded. A turtle never raids. */

// ---------------------------------------------------------------- harassment

/** The basic pause between two raids, in seconds. */
const HARASS_EVERY_S = 30;
/** Full aggression shortens the pause by this many seconds. Chance lengthens it by at most this many. */
const AGGRESSION_HASTE_S = 15;
const HARASS_SPREAD_S = 10;
/** The shortest pause, in seconds. */
const HARASS_LEAST_S = 15;

interface RaidTargets {
  /** Derricks, or power plants if none is known. Those farthest from the middle of all known buildings come first. */
  lonely: Building[];
  known: readonly Building[];
}

/** The kinds of raids; `lastHarassType` is an index into this table. */
const RAIDS: readonly {
  least: number;
  fits: (unit: Unit, t: Turn) => boolean;
  raid: (raiders: Unit[], targets: RaidTargets) => void;
}[] = [
  {
    least: 2,
    fits: (unit, t) => unit.type === 'HELICOPTER' && !t.military.airPatrolIds.has(unit.id),
    raid: (raiders, { lonely }) => send(raiders, 3, lonely[0]),
  },
  { least: 2, fits: ({ type }) => type === 'ROBOT_DOG', raid: raidWithDogs },
  {
    least: 1,
    fits: (unit, t) =>
      unit.type === 'BOMBER' && !t.military.airPatrolIds.has(unit.id) && (unit.ammo ?? 0) > 0 && aiAirReady(unit),
    raid: (raiders, { lonely, known }) =>
      send(raiders, 2, anyOf(ofTypes(known, 'VEHICLE_FACTORY', 'AIRFIELD', 'BARRACKS')) ?? lonely[0]),
  },
  {
    least: 2,
    fits: (unit) =>
      unit.state === 'idle' && unit.moveType === 'land' && unit.def.speed >= QUICK_SPEED && aiStrikeCandidate(unit),
    raid: (raiders, { lonely }) =>
      sendWhoCan(
        raiders,
        lonely.find((target) => raiders.some(canReach(target))),
      ),
  },
];
const NO_RAID = -1;

/** Sends a few fast units at the enemy's economy when `harassTimer` has run out, and restarts it. Runs every turn. */
export function harassmentRaid(t: Turn): void {
  const { military } = t;
  if (military.harassTimer > 0 || t.phase < 2 || t.pDef.turtle) return;
  const pause = HARASS_EVERY_S - AGGRESSION_HASTE_S * military.aggression + random() * HARASS_SPREAD_S;
  military.harassTimer = Math.max(HARASS_LEAST_S, pause);
  const known = aiEnemyBuildings(t);
  raidCoasts(t, known);
  const lonely = loneliest(known);
  if (lonely.length === 0) return;
  const raiders = sortRaiders(t);
  const kind = chooseKind(raiders, military.lastHarassType);
  military.lastHarassType = kind;
  if (kind !== NO_RAID) RAIDS[kind].raid(raiders[kind], { lonely, known });
}

function loneliest(known: readonly Building[]): Building[] {
  const derricks = ofTypes(known, 'OIL_DERRICK');
  const targets = derricks.length > 0 ? derricks : ofTypes(known, 'POWER_PLANT');
  let x = 0;
  let y = 0;
  for (const building of known) {
    x += building.x / known.length;
    y += building.y / known.length;
  }
  const distance = (building: Building) => Math.hypot(building.x - x, building.y - y);
  return targets.sort((a, b) => distance(b) - distance(a));
}

function ofTypes(buildings: readonly Building[], ...types: BuildingType[]): Building[] {
  return buildings.filter(({ type }) => types.includes(type));
}

function sortRaiders(t: Turn): Unit[][] {
  const raiders: Unit[][] = RAIDS.map(() => []);
  for (const unit of t.units) {
    if (unit.state === 'attacking' || !aiWaveEligible(unit) || isCommitted(unit)) continue;
    const kind = RAIDS.findIndex(({ fits }) => fits(unit, t));
    if (kind >= 0) raiders[kind].push(unit);
  }
  return raiders;
}

/** A random kind of raid with enough raiders, but not the last kind again while there is another. */
function chooseKind(raiders: readonly Unit[][], last: number | null): number {
  const able = RAIDS.map((_, kind) => kind).filter((kind) => raiders[kind].length >= RAIDS[kind].least);
  const fresh = able.filter((kind) => kind !== last);
  return anyOf(fresh.length > 0 ? fresh : able) ?? NO_RAID;
}

function anyOf<T>(list: readonly T[]): T | undefined {
  return list[Math.floor(random() * list.length)];
}

function raidWithDogs(dogs: Unit[], { lonely, known }: RaidTargets): void {
  const isInReach = (target: Building) => dogs.some(canReach(target));
  sendWhoCan(dogs, anyOf(ofTypes(known, 'POWER_PLANT').filter(isInReach)) ?? lonely.find(isInReach));
}

/** Only on island maps can water cut raiders off from their target. */
function canReach(target: Building): (unit: Unit) => boolean {
  return (unit) => !match.islandMaps || aiLandReachable(unit.x, unit.y, target);
}

function sendWhoCan(raiders: Unit[], target: Building | undefined): void {
  if (target) send(raiders.filter(canReach(target)), 4, target);
}

function send(raiders: readonly Unit[], most: number, target: Building): void {
  for (const unit of raiders.slice(0, most)) issueAttack(unit, target.id, true);
}

// ---------------------------------------------------------------- from the air

/** For each phase: the seconds between two air raids, and the most seconds that chance adds. */
const AIR_RAID_S = { 1: [50, 20], 2: [50, 20], 3: [35, 15] } as const;
const LEAST_AIRCRAFT = 2;
const MOST_AIRCRAFT = 4;
/** If no anti-air turret is known, every target counts as this far from one, in pixels. */
const UNGUARDED = 9999;

/** Sends aircraft at the enemy. Runs every turn, but acts only when `airRaidTimer` has run out. */
export function airRaid(t: Turn): void {
  const { phase, military } = t;
  military.airRaidTimer -= t.dt;
  if (military.airRaidTimer > 0 || phase < 2 || t.pDef.turtle) return;
  const [least, spread] = AIR_RAID_S[phase];
  military.airRaidTimer = least + random() * spread;
  const aircraft = t.units.filter((unit) => isRaidAircraft(t, unit));
  if (aircraft.length < LEAST_AIRCRAFT) return;
  const target = leastGuarded(aiEnemyBuildings(t));
  if (target) send(escortedBomber(t, aircraft) ?? aircraft, MOST_AIRCRAFT, target);
}

function isRaidAircraft({ military }: Turn, unit: Unit): boolean {
  const { moveType, maxAmmo } = unit.def;
  if (moveType !== 'air' || !aiWaveHitter(unit)) return false;
  if (military.airPatrolIds.has(unit.id) || (maxAmmo && !((unit.ammo ?? 0) > 0))) return false;
  return aiWaveEligible(unit);
}

function escortedBomber({ phase }: Turn, aircraft: readonly Unit[]): Unit[] | null {
  const bomber = aircraft.find(({ type }) => type === 'BOMBER');
  const fighters = aircraft.filter(({ type }) => type === 'FIGHTER').slice(0, 2);
  return phase === 3 && bomber && fighters.length === 2 ? [...fighters, bomber] : null;
}

function leastGuarded(known: readonly Building[]): Building | null {
  const guns = ofTypes(known, 'AA_TURRET');
  let best: Building | null = null;
  let bestDistance = -1;
  for (const target of ofTypes(known, 'OIL_DERRICK', 'POWER_PLANT', 'BARRACKS')) {
    const distance = Math.min(UNGUARDED, distanceToNearest(target, guns));
    if (distance <= bestDistance) continue;
    best = target;
    bestDistance = distance;
  }
  return best;
}
