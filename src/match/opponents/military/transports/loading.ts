import { cargoTypeOf, isOnWayInto, sendToFetch, takenByOthers } from '../../../orders/boarding';
import { type Unit, vanish } from '../../../world/entity';
import { distSq } from '../../../world/geometry';
import { hooks } from '../../../world/hooks';
import { TILE } from '../../../world/match-setup';
import type { Point } from '../../../world/records/geometry';
import type { CargoType } from '../../../world/records/unit-order';
import { match } from '../../../world/state';
import { UDEF, type UnitType } from '../../../world/units';
import { notesOn } from '../../notes';
import type { Turn } from '../../turn';
import { aiIsLandBattery } from '../unit-roles';
import { AI_WAVE_COMMIT_MAX } from '../wave-orders';
import { AI_TRANSPORT_LOAD_MIN_HP, sendHome } from './landing';

/** Transports collect passengers within this many pixels of the base point. */
const PICK_UP_PX = 20 * TILE;
/**
 * The fewest passengers: soldiers on an island map, soldiers for a landing craft and for an aircraft on a land map, and
 * vehicles.
 */
const ISLAND_LOAD = 2;
const CRAFT_LOAD = 4;
const HAWK_LOAD = 6;
const VEHICLE_LOAD = 2;

/** These units fill up a load, but never cross without combat units. */
const HELPERS: ReadonlySet<UnitType> = new Set<UnitType>(['ENGINEER', 'MEDIC']);

/** Sends an empty landing craft to pick up troops; returns false if it has troops aboard or is under way. */
export function loadLandingCraft(t: Turn, acv: Unit): boolean {
  if (acv.cargo?.length || (notesOn(acv).acvAssault && acv.state !== 'idle')) return false;
  if (isTooHurtToLoad(acv)) breakUp(t, acv);
  else fetchLoad(t, acv, match.islandMaps ? ISLAND_LOAD : CRAFT_LOAD);
  return true;
}

/** Scraps a damaged landing craft: it is rarely repaired, and would still count toward the side's limit. */
function breakUp(t: Turn, acv: Unit): void {
  forgetLoad(acv);
  if (acv.state !== 'idle') return;
  vanish(acv);
  hooks.aiLog?.(t.side, 'ACV BROKEN UP: too damaged to cross again');
}

/**
 * Sends an empty transport aircraft to pick up troops, marks a loaded one as ready, and calls one home that has
 * unloaded.
 */
export function loadHawk(t: Turn, hawk: Unit): void {
  if (hawk.cargo?.length) {
    if (!notesOn(hawk).acvAssault && !isAwaited(t, hawk)) notesOn(hawk).thReady = true;
  } else if (notesOn(hawk).acvAssault && hawk.state !== 'idle') {
    notesOn(hawk).acvAssault = false;
    sendHome(t, hawk);
  } else if (isTooHurtToLoad(hawk)) {
    forgetLoad(hawk);
  } else {
    fetchLoad(t, hawk, match.islandMaps ? ISLAND_LOAD : HAWK_LOAD);
  }
}

/** Whether units are still on their way into a transport. */
export function isAwaited({ units }: Turn, transport: Unit): boolean {
  return units.some((unit) => isOnWayInto(unit, transport));
}

function isTooHurtToLoad({ hp, maxHp }: Unit): boolean {
  return hp <= maxHp * AI_TRANSPORT_LOAD_MIN_HP;
}

/** Cancels a transport's pick-up, so that others can collect the units. */
function forgetLoad(transport: Unit): void {
  transport.order.loadTargets = null;
  transport.order.loadType = null;
  notesOn(transport).acvAssault = false;
}

// ---------------------------------------------------------------- the load

/** Sends a transport to pick up soldiers or vehicles, whichever cost more, unless it is already picking some up. */
function fetchLoad(t: Turn, transport: Unit, leastSoldiers: number): void {
  if (transport.order.loadTargets && transport.state === 'moving') return;
  const { carryCapInf = 0, carryCapVeh = 0 } = transport.def;
  // Two transports must not fetch the same units.
  const taken = takenByOthers(transport);
  const soldiers = partyNear(transport, findLoadable(t, 'infantry', taken), leastSoldiers, carryCapInf);
  const vehicles = partyNear(transport, findLoadable(t, 'vehicle', taken), VEHICLE_LOAD, carryCapVeh);
  const isArmour = priceOf(vehicles) > priceOf(soldiers);
  const party = isArmour ? vehicles : soldiers;
  if (party.length === 0) return;
  notesOn(transport).acvAssault = false;
  sendToFetch(transport, party, isArmour ? 'vehicle' : 'infantry');
  const load = `${party.length} ${isArmour ? 'vehicles' : 'infantry'}`;
  const purpose = transport.type === 'ACV' ? ' for transport assault' : '';
  hooks.aiLog?.(t.side, `${transport.type} LOADING: picking up ${load}${purpose}`);
}

/**
 * Chooses the passengers: the combat unit nearest to the transport, then the units nearest to that unit, helpers last.
 * Returns none if there are fewer than `least`.
 */
function partyNear(transport: Unit, units: readonly Unit[], least: number, most: number): Unit[] {
  const fighters = units.filter(({ type }) => !HELPERS.has(type));
  const [first] = byDistance(fighters, transport);
  if (!first || units.length < least) return [];
  const helpers = units.filter(({ type }) => HELPERS.has(type));
  return [...byDistance(fighters, first), ...byDistance(helpers, first)].slice(0, most);
}

function byDistance(units: readonly Unit[], from: Point): Unit[] {
  return units.toSorted((a, b) => distSq(a, from) - distSq(b, from));
}

function priceOf(units: readonly Unit[]): number {
  return units.reduce((sum, { type }) => sum + UDEF[type].cost, 0);
}

// ---------------------------------------------------------------- passengers

/** The units near the base that may board a transport; of the vehicles only the armed ones. */
function findLoadable(t: Turn, kind: CargoType, taken: ReadonlySet<number>): Unit[] {
  return t.units.filter(
    (unit) =>
      cargoTypeOf(unit) === kind &&
      (kind === 'infantry' || unit.def.attack > 0) &&
      !taken.has(unit.id) &&
      mayBoard(t, unit) &&
      Math.hypot(unit.x - t.bx, unit.y - t.by) <= PICK_UP_PX,
  );
}

function mayBoard({ military }: Turn, unit: Unit): boolean {
  if (unit.dead || unit.state === 'garrisoned' || notesOn(unit).aiRetreating) return false;
  if (aiIsLandBattery(unit) || unit.deployPhase || unit.deployed) return false;
  const isMarching =
    notesOn(unit).waveId !== 0 &&
    notesOn(unit).waveId === military.waveId &&
    notesOn(unit).waveAge < AI_WAVE_COMMIT_MAX;
  return !isMarching || unit.state === 'idle';
}
