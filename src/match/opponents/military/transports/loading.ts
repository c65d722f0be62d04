import { issueMove } from '../../../orders/moves';
import { deployedFlag, type Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { TILE } from '../../../world/match-setup';
import { match } from '../../../world/state';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../../../world/type-sets';
import { UDEF, type UnitType } from '../../../world/units';
import type { Turn } from '../../turn';
import { aiIsLandBattery } from '../unit-roles';
import { centreOf } from '../wave-launch/prongs';
import { AI_WAVE_COMMIT_MAX } from '../wave-orders';
import { sendHome } from './landing';

type LoadType = 'infantry' | 'vehicle';

/** Who waits for which transport, by their ids: no two transports may chase the same soldiers. */
type LoadClaims = Map<number, number>;

/** How far from the base point passengers are looked for, in pixels. */
const PICK_UP_PX = 20 * TILE;
/** The smallest loads. Where everybody has to cross, a small one is better than none. */
const ISLAND_LOAD = 2;
const CRAFT_LOAD = 4;
/** Between islands a landing craft takes vehicles before it crosses with fewer soldiers than this. */
const TROOP = 6;
const HAWK_LOAD = 6;
const VEHICLE_LOAD = 2;
/** Passengers of an aircraft stand so near to each other, in pixels, and so many seeds are tried for the knot. */
const KNOT_PX = 3 * TILE;
const KNOT_SEEDS = 16;

/** The share of its health at or below which a transport takes no new load. */
export const AI_TRANSPORT_LOAD_MIN_HP = 0.45;

/** They fill up a load but don't make one. */
const NO_FIGHTERS: ReadonlySet<string> = new Set(['ENGINEER', 'MEDIC', 'CIVILIAN', 'RABBIT', 'SHEEP', 'DEER']);

// ---------------------------------------------------------------- landing craft

/** Sends an empty landing craft for its load; false when it has troops aboard or is out. */
export function loadLandingCraft(t: Turn, acv: Unit, claims: LoadClaims): boolean {
  if (acv.cargo?.length || (acv.acvAssault && acv.state !== 'idle')) return false;
  if (tooHurtToLoad(acv)) return true;
  const { carryCapInf, carryCapVeh } = UDEF.ACV;
  const picked = findLoadableUnits(t, 'infantry', carryCapInf!, claims, acv.id);
  if (match.islandMaps && picked.length < TROOP) {
    // They are slow, so they must stand close together already.
    const vehicles = findLoadableUnits(t, 'vehicle', Number.POSITIVE_INFINITY, claims, acv.id);
    const knot = aiHawkCluster(vehicles, KNOT_PX, carryCapVeh!);
    if (knot.length >= VEHICLE_LOAD) {
      pickUp(t, acv, knot, 'vehicle', claims);
      return true;
    }
  }
  if (picked.length < (match.islandMaps ? ISLAND_LOAD : CRAFT_LOAD)) return true;
  const before = acv.loadTargets;
  const isNewLoad = before?.length !== picked.length || picked.some(({ id }) => !before.includes(id));
  claim(claims, acv, picked, 'infantry');
  const meeting = centreOf(picked);
  issueMove(acv, meeting.x, meeting.y);
  for (const soldier of picked) issueMove(soldier, acv.x, acv.y, true);
  if (isNewLoad) hooks.aiLog?.(t.side, `ACV LOADING: picking up ${picked.length} infantry for transport assault`);
  return true;
}

// ---------------------------------------------------------------- transport aircraft

/** Sends an empty transport aircraft for its load, marks a full one as ready and calls an emptied one home. */
export function loadHawk(t: Turn, hawk: Unit, claims: LoadClaims): void {
  if (hawk.cargo?.length) {
    if (!hawk.acvAssault) hawk.thReady = true;
    return;
  }
  if (hawk.acvAssault && hawk.state !== 'idle') {
    hawk.acvAssault = false;
    sendHome(t, hawk);
    return;
  }
  if (tooHurtToLoad(hawk)) return;
  const { carryCapInf, carryCapVeh } = UDEF.THUNDERHAWK;
  const soldiers = findLoadableUnits(t, 'infantry', carryCapInf!, claims, hawk.id);
  if (soldiers.length >= (match.islandMaps ? ISLAND_LOAD : HAWK_LOAD)) {
    pickUp(t, hawk, aiHawkCluster(soldiers, KNOT_PX, carryCapInf!), 'infantry', claims);
    return;
  }
  const vehicles = findLoadableUnits(t, 'vehicle', carryCapVeh!, claims, hawk.id);
  if (vehicles.length < VEHICLE_LOAD) return;
  pickUp(t, hawk, aiHawkCluster(vehicles, KNOT_PX, carryCapVeh!), 'vehicle', claims);
}

/** The largest knot of units around one of the first of them, that one first. */
function aiHawkCluster(units: readonly Unit[], reachPx: number, most: number): Unit[] {
  let best: Unit[] = [];
  for (const seed of units.slice(0, KNOT_SEEDS)) {
    const others = units.filter((unit) => unit !== seed && Math.hypot(unit.x - seed.x, unit.y - seed.y) <= reachPx);
    if (others.length + 1 > best.length) best = [seed, ...others];
  }
  return best.slice(0, most);
}

/** The transport goes to the first of the knot, and the others gather there. */
function pickUp(t: Turn, transport: Unit, knot: Unit[], kind: LoadType, claims: LoadClaims): void {
  claim(claims, transport, knot, kind);
  const [first, ...others] = knot;
  issueMove(transport, first.x, first.y);
  for (const unit of others) issueMove(unit, first.x, first.y, true);
  const load = `${knot.length} ${kind === 'infantry' ? 'infantry' : 'vehicles'}`;
  hooks.aiLog?.(t.side, `${transport.type} LOADING: picking up ${load}`);
}

// ---------------------------------------------------------------- claims

/** The claims of every transport that is collecting. */
export function aiLoadClaims(transports: readonly Unit[]): LoadClaims {
  const claims: LoadClaims = new Map();
  for (const { id, loadTargets } of transports) for (const unit of loadTargets ?? []) claims.set(unit, id);
  return claims;
}

function claim(claims: LoadClaims, transport: Unit, picked: readonly Unit[], kind: LoadType): void {
  for (const [unit, holder] of claims) if (holder === transport.id) claims.delete(unit);
  for (const { id } of picked) claims.set(id, transport.id);
  transport.loadTargets = picked.map(({ id }) => id);
  transport.loadType = kind;
  transport.acvAssault = false;
}

/** Whether a transport must be repaired first; it then gives up whom it was to collect. */
function tooHurtToLoad(transport: Unit): boolean {
  if (transport.hp > transport.maxHp * AI_TRANSPORT_LOAD_MIN_HP) return false;
  transport.loadTargets = null;
  transport.loadType = null;
  transport.acvAssault = false;
  return true;
}

// ---------------------------------------------------------------- passengers

/** The units near the base that may board a transport, the fighters first. */
function findLoadableUnits(t: Turn, kind: LoadType, most: number, claims: LoadClaims, forId: number): Unit[] {
  const fighters: Unit[] = [];
  const others: Unit[] = [];
  for (const unit of t.units) {
    if (!isOfKind(unit.type, kind) || (claims.get(unit.id) ?? forId) !== forId || !mayBoard(t, unit)) continue;
    if (Math.hypot(unit.x - t.bx, unit.y - t.by) > PICK_UP_PX) continue;
    if (NO_FIGHTERS.has(unit.type)) others.push(unit);
    else fighters.push(unit);
  }
  return [...fighters, ...others].slice(0, most);
}

function isOfKind(type: UnitType, kind: LoadType): boolean {
  if (UDEF[type].moveType !== 'land' || TRANSPORT_TYPES.has(type)) return false;
  return kind === 'infantry' ? FOOT_SOLDIERS.has(type) : !FOOT_SOLDIERS.has(type) && UDEF[type].attack > 0;
}

function mayBoard({ military }: Turn, unit: Unit): boolean {
  if (unit.dead || unit.state === 'garrisoned' || unit.aiRetreating) return false;
  if (aiIsLandBattery(unit) || unit.deployPhase || unit[deployedFlag(unit)]) return false;
  const isMarching = unit.waveId !== 0 && unit.waveId === military.waveId && unit.waveAge < AI_WAVE_COMMIT_MAX;
  return !isMarching || unit.state === 'idle';
}
