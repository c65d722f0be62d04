import { canAttack } from '../../combat/attack-rules';
import { landBodyUnder } from '../../movement/path/terrain-bodies';
import { issueAttack } from '../../orders/attacks';
import { isWaiting } from '../../orders/boarding';
import { issueMove } from '../../orders/moves';
import { type Entity, getLivingUnit, type Unit } from '../../world/entity';
import { combatFirstSeenInto } from '../../world/grids';
import { TILE } from '../../world/match-setup';
import { random } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { ground, match } from '../../world/state';
import { areAllies } from '../../world/teams';
import { TRANSPORT_TYPES } from '../../world/type-sets';
import { aiCanTarget } from '../knowledge/sight';
import { notesOn } from '../notes';
import { aside } from '../places';
import type { Turn } from '../turn';
import { aiStrikeCandidate, QUICK_SPEED } from './opportunity';
import { aiAirReady, aiCarrierHomed } from './unit-roles';

/*
 * An opponent knows only what it has seen, so it keeps looking: quick units and idle aircraft go to the parts of the
 * map that it saw longest ago.
 */

/** The map is divided into this many columns and rows. */
const SECTORS = 6;

/** Sector numbers, the one seen longest ago first. */
function stalestSectors({ knowledge }: Turn): number[] {
  const seen = knowledge.fogSectors;
  return seen.map((_, sector) => sector).sort((a, b) => seen[a] - seen[b]);
}

function centreOf(sector: number): Point {
  return {
    x: (((sector % SECTORS) + 0.5) * ground.MAP_W * TILE) / SECTORS,
    y: ((Math.floor(sector / SECTORS) + 0.5) * ground.MAP_H * TILE) / SECTORS,
  };
}

/** Seconds to the next search: `least`, plus at most `spread` at random. */
function drawPause([least, spread]: readonly [number, number]): number {
  return least + random() * spread;
}

// ---------------------------------------------------------------- on the ground

const LAND_SCOUTS = 4;
const LAND_SPREAD = 100;
const LAND_PAUSE_S = { 1: [20, 15], 2: [20, 15], 3: [15, 10] } as const;
/** A sector to which a scout was sent counts as seen this many seconds ago. */
const ON_THE_WAY_S = 10;

/** When `scoutTimer` has run out, restarts it and sends land units to the sectors seen longest ago. */
export function scoutByLand(t: Turn): void {
  const { military, knowledge } = t;
  if (military.scoutTimer > 0) return;
  military.scoutTimer = drawPause(LAND_PAUSE_S[t.phase]);
  if (t.pDef.calm) return;
  const scouts = t.idle.filter(isLandScout);
  scouts.sort((a, b) => Number(b.type === 'SCOUT') - Number(a.type === 'SCOUT'));
  const sectors = stalestSectors(t);
  let sent = 0;
  for (const scout of scouts) {
    if (sent === LAND_SCOUTS) return;
    const place = sectors.findIndex((sector) => isWithinWalk(scout, centreOf(sector)));
    if (place < 0) continue;
    const [sector] = sectors.splice(place, 1);
    const { x, y } = centreOf(sector);
    issueMove(scout, x + aside(LAND_SPREAD), y + aside(LAND_SPREAD), true);
    knowledge.fogSectors[sector] = t.now - ON_THE_WAY_S;
    sent++;
  }
}

function isLandScout(unit: Unit): boolean {
  if (unit.dead || unit.state !== 'idle' || notesOn(unit).aiRetreating || unit.moveType !== 'land') return false;
  if (isWaiting(unit)) return false;
  return unit.def.speed >= QUICK_SPEED && aiStrikeCandidate(unit);
}

/** Only on island maps can water lie between a scout and a sector. */
function isWithinWalk(scout: Unit, place: Point): boolean {
  if (!match.islandMaps) return true;
  const home = landBodyUnder(scout);
  return home !== 0 && landBodyUnder(place) === home;
}

// ---------------------------------------------------------------- from the air

const AIR_SCOUTS = 3;
const AIR_SPREAD = 150;
const AIR_PAUSE_S = { 1: [15, 10], 2: [15, 10], 3: [10, 8] } as const;

/** Sends aircraft to look around. Runs every turn, but acts only when `airScoutTimer` has run out. */
export function scoutByAir(t: Turn): void {
  const { military, knowledge } = t;
  military.airScoutTimer -= t.dt;
  if (military.airScoutTimer > 0) return;
  military.airScoutTimer = drawPause(AIR_PAUSE_S[t.phase]);
  if (t.pDef.calm) return;
  const scouts = t.idle.filter((unit) => isAirScout(t, unit));
  if (scouts.length === 0) return;
  scouts.sort((a, b) => Number(b.type === 'SPY_DRONE') - Number(a.type === 'SPY_DRONE'));
  const sectors = stalestSectors(t);
  for (const [i, scout] of scouts.slice(0, AIR_SCOUTS).entries()) {
    const { x, y } = centreOf(sectors[i]);
    issueMove(scout, x + aside(AIR_SPREAD), y + aside(AIR_SPREAD), true);
    knowledge.fogSectors[sectors[i]] = t.now - ON_THE_WAY_S;
  }
}

function isAirScout({ military }: Turn, unit: Unit): boolean {
  if (!isFreeAircraft(unit) || unit.type === 'RAPIER' || notesOn(unit).aiRetreating) return false;
  return !military.airPatrolIds.has(unit.id) && !unit.cargo?.length && !unit.order.loadTargets;
}

function isFreeAircraft(unit: Unit): boolean {
  return !unit.dead && unit.state === 'idle' && unit.def.moveType === 'air' && canFly(unit);
}

function canFly(unit: Unit): boolean {
  return !aiCarrierHomed(unit) && aiAirReady(unit);
}

// ---------------------------------------------------------------- the patrol over the base

/** Aircraft on patrol in each phase, not counting the Rapiers. */
const PATROL_SIZE = { 1: 2, 2: 2, 3: 4 } as const;
const PATROL_ORDER = ['RAPIER', 'FIGHTER'];

/** Keeps enough aircraft on patrol. Runs every 2 s. */
export function rosterAirPatrol(t: Turn): void {
  const { airPatrolIds: patrol } = t.military;
  let members = 0;
  for (const id of patrol) {
    const unit = getLivingUnit(id);
    if (!unit || TRANSPORT_TYPES.has(unit.type)) patrol.delete(id);
    else if (unit.type !== 'RAPIER') members++;
  }
  let isRapierIdle = false;
  for (const unit of t.units) {
    if (unit.type !== 'RAPIER' || unit.dead || patrol.has(unit.id)) continue;
    if (unit.state === 'docked' && isArmed(unit) && canFly(unit)) patrol.add(unit.id);
    else if (unit.state === 'idle') isRapierIdle = true;
  }
  const size = PATROL_SIZE[t.phase];
  if (members >= size && !isRapierIdle) return;
  const candidates = t.idle.filter((unit) => isPatrolAircraft(unit) && !patrol.has(unit.id));
  candidates.sort((a, b) => patrolRank(a) - patrolRank(b));
  for (const unit of candidates) {
    if (unit.type !== 'RAPIER' && members++ >= size) return;
    patrol.add(unit.id);
  }
}

function isArmed(unit: Unit): boolean {
  return !unit.def.maxAmmo || (unit.ammo ?? 0) > 0;
}

function isPatrolAircraft(unit: Unit): boolean {
  const { type } = unit;
  if (!isFreeAircraft(unit) || TRANSPORT_TYPES.has(type) || !isArmed(unit)) return false;
  return type !== 'SPY_DRONE' && type !== 'BOMBER' && type !== 'HARPOON';
}

function patrolRank({ type }: Unit): number {
  const place = PATROL_ORDER.indexOf(type);
  return place < 0 ? PATROL_ORDER.length : place;
}

/** How near intruders must be to a building, and to the aircraft that is sent at them, in pixels. */
const INTERCEPT_PX = 30 * TILE;
/** How far Rapiers are sent, in pixels: they wait at home, and are fast enough to reach the farthest derrick. */
const SCRAMBLE_PX = 90 * TILE;
/**
 * The patrol circles the base: the number of stations, the seconds at each, and in pixels the circle's radius and the
 * scatter.
 */
const STATIONS = 6;
const STATION_S = 8;
const CIRCLE_PX = 25 * TILE;
const STATION_SPREAD = 30;

/** Sends the air patrol and parked fighters at intruders. Without intruders, the patrol flies on. Runs every 2 s. */
export function interceptAircraft(t: Turn): void {
  const { airPatrolIds: patrol } = t.military;
  const intruders = findIntruders(t);
  for (const unit of t.units) {
    if (unit.dead) continue;
    if (intruders.length > 0) {
      if (patrol.has(unit.id) || isFreeFighter(unit)) intercept(unit, intruders);
    } else if (unit.state === 'idle' && patrol.has(unit.id)) flyOn(t, unit);
  }
}

/** Whether a unit is a fighter that is parked without orders. The patrol doesn't take these, but they can help. */
function isFreeFighter(unit: Unit): boolean {
  return unit.type === 'FIGHTER' && unit.state === 'docked' && !unit.flight?.pendingOrder && !aiCarrierHomed(unit);
}

function findIntruders(t: Turn): Unit[] {
  const isIntruder = (entity: Entity): entity is Unit => {
    if (entity.isBuilding || areAllies(t.side, entity.side) || entity.type === 'SPY_DRONE') return false;
    return entity.def.moveType === 'air' && aiCanTarget(t, entity);
  };
  const intruders: Unit[] = [];
  combatFirstSeenInto(intruders, t.buildings, INTERCEPT_PX, isIntruder);
  return intruders;
}

function intercept(unit: Unit, intruders: readonly Unit[]): void {
  if (unit.returningToBase || !isArmed(unit) || !aiAirReady(unit)) return;
  let best: Unit | null = null;
  let bestDistance = unit.type === 'RAPIER' ? SCRAMBLE_PX : INTERCEPT_PX;
  for (const intruder of intruders) {
    const distance = Math.hypot(intruder.x - unit.x, intruder.y - unit.y);
    if (distance >= bestDistance || !canAttack(unit, intruder)) continue;
    best = intruder;
    bestDistance = distance;
  }
  if (best) issueAttack(unit, best.id, true);
}

function flyOn({ now, bx, by }: Turn, unit: Unit): void {
  const angle = (((Math.floor(now / STATION_S) + unit.id) % STATIONS) / STATIONS) * 2 * Math.PI;
  const x = bx + CIRCLE_PX * Math.cos(angle) + aside(STATION_SPREAD);
  const y = by + CIRCLE_PX * Math.sin(angle) + aside(STATION_SPREAD);
  issueMove(unit, x, y);
}
