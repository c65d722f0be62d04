import { spendCarriedDeaths } from '../combat/death-accounting';
import { dropRoute } from '../movement/route';
import { forgetOrder } from '../orders/moves';
import { isRunning } from '../world/building-states';
import { BDEF } from '../world/buildings';
import type { AirBase } from '../world/entity';
import { type Aircraft, type Entity, getById, isAircraft, type Unit } from '../world/entity';
import { perMatch } from '../world/per-match';
import { field, frame } from '../world/state';
import { UDEF, type UnitType } from '../world/units';
import { airBaseSpotHeading, airBaseSpotLocal, standAt } from './base-frames';
import { carrierLaunchStep, carrierProduce } from './carrier-deck';
import { airRecalledStep } from './flight';
import { carrierService } from './parked-service';
import { carrierRehome, carrierReturnCheck } from './re-homing';
import { carrierRecoveryStep } from './recovery';

/*
 * Airfields and carriers are both bases. Only the aircraft itself records which base it belongs to, so a lost aircraft
 * frees its place by itself.
 */

/** What makes an Airfield or a carrier a base for aircraft. */
export interface AirBaseDef {
  /** The most aircraft that may belong to it: in the air, parked and in its queue. */
  capacity: number;
  deckSpots?: number;
  spots?: number;
  canTrain: readonly UnitType[];
  /** Seconds between two launches. */
  launchInterval: number;
  rearmPerSec: number;
  /** Seconds to fill an empty tank. */
  refuelSec?: number;
  /** Seconds between two repair steps, and the hit points and oil of each. */
  repairEvery: number;
  repairHp: number;
  repairOil: number;
  /** Share of the hit points below which an aircraft is sent home. */
  returnHp: number;
}

/** How many aircraft a base has, in total and by what they are doing. */
interface WingCounts {
  capacity: number;
  total: number;
  docked: number;
  ready: number;
  servicing: number;
  airborne: number;
  queued: number;
}

// ---------------------------------------------------------------- the bases' step

/** The bases in this frame, and the aircraft of each by the base's id. */
export const bases = perMatch(() => ({ carrierList: [] as AirBase[], carrierWings: new Map<number, Aircraft[]>() }));
const NO_WING: readonly Aircraft[] = [];

/** Every base's step, after the units have moved. */
export function carrierFrame(dt: number): void {
  carrierIndexWings(frame.frameAirUnits);
  joinNewcomers();
  lookAfterStranded();
  listBases();
  const { carrierList } = bases;
  for (let i = 0; i < carrierList.length; i++) {
    const base = carrierList[i];
    mindAirborne(base, dt);
    if (!base.isBuilding) carrierProduce(base, dt);
    carrierService(base, dt);
    carrierLaunchStep(base, dt);
    carrierRecoveryStep(base, dt);
    carrierPlaceDocked(base);
  }
}

/** Lists the aircraft of each base anew. */
function carrierIndexWings(list: readonly Entity[]): void {
  emptyWings();
  for (let i = 0; i < list.length; i++) joinWing(list[i]);
}

/** Empties the lists of aircraft for reuse; a list that stayed empty for a frame is deleted. */
function emptyWings(): void {
  const { carrierWings } = bases;
  for (const [id, wing] of carrierWings) {
    if (wing.length === 0) carrierWings.delete(id);
    else wing.length = 0;
  }
}

function joinWing(a: Entity): void {
  if (a.dead || !isAircraft(a) || a.homeBaseId == null) return;
  const { carrierWings } = bases;
  const wing = carrierWings.get(a.homeBaseId);
  if (wing) wing.push(a);
  else carrierWings.set(a.homeBaseId, [a]);
}

/**
 * Adds the aircraft that were trained after the frame's lists were filled. They are parked, and stand at the end of
 * `entities`.
 */
function joinNewcomers(): void {
  const { entities } = field;
  const { idMark = Number.POSITIVE_INFINITY } = frame.frameBuildings;
  let first = entities.length;
  while (first > 0 && entities[first - 1].id >= idMark) first--;
  for (let i = first; i < entities.length; i++) joinWing(entities[i]);
}

function listBases(): void {
  const { carrierList } = bases;
  carrierList.length = 0;
  const { frameAirfields: airfields, frameSeaUnits: ships } = frame;
  for (let i = 0; i < airfields.length; i++) {
    const airfield = airfields[i];
    if (!airfield.dead && !airfield.constructing && isAirBase(airfield)) carrierList.push(airfield);
  }
  for (let i = 0; i < ships.length; i++) {
    const ship = ships[i];
    if (!ship.dead && isAirBase(ship)) carrierList.push(ship);
  }
}

/**
 * When a base was removed from the map without being destroyed, its parked aircraft die and the others look for a new
 * base.
 */
function lookAfterStranded(): void {
  let isAnyMoved = false;
  for (const [id, wing] of bases.carrierWings) {
    if (wing.length === 0 || isLiveBase(getById(id))) continue;
    isAnyMoved = true;
    spendCarriedDeaths(wing.filter((a) => a.state === 'docked').map((a) => a.id));
    for (const a of wing) if (!a.dead) carrierRehome(a);
  }
  if (isAnyMoved) carrierIndexWings(field.entities);
}

export function isLiveBase(e: Entity | null): e is AirBase {
  return e !== null && !e.dead && isAirBase(e);
}

function mindAirborne(base: Entity, dt: number): void {
  const wing = carrierWing(base);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (a.dead || a.state === 'docked') continue;
    // A new order has replaced the aircraft's flight home.
    if (!a.returningToBase) a.flight.carrierReturn = false;
    const wasIdle = a.state === 'idle';
    carrierReturnCheck(a, base);
    // Nothing else moves this jet in this frame: only idle jets are flown later, and it isn't idle any more.
    if (wasIdle && a.state !== 'idle') airRecalledStep(a, dt);
  }
}

// ---------------------------------------------------------------- what is what

/** The entity's data as a base for aircraft; null when it isn't one. */
export function airBaseDef(e: Entity): AirBaseDef | null {
  return (e.isBuilding ? BDEF[e.type].airbase : e.def.carrier) ?? null;
}

/** Another name for `airBaseDef`. */
export function carrierDef(e: Entity): AirBaseDef | null {
  return airBaseDef(e);
}

/** An Airfield or a carrier. */
export function isAirBase(e: Entity): e is AirBase {
  return e.deck !== null;
}

export function isCarrier(e: Entity): boolean {
  return !e.isBuilding && e.def.carrier !== undefined;
}

/** Takes an entity or a unit type. */
export function isFixedWing(u: Entity | string | null | undefined): boolean {
  const type = typeof u === 'string' ? u : u?.type;
  return UDEF[type as UnitType]?.fixedWing === true;
}

/** The base builds and takes in jets of this type. */
export function airBaseAccepts(b: Entity, type: UnitType): boolean {
  return isFixedWing(type) && airBaseDef(b)?.canTrain.includes(type) === true;
}

/** The base can refuel, rearm and repair; a ship always can. */
export function isServiceable(b: Entity): boolean {
  return !b.isBuilding || isRunning(b);
}

export function airFuelFull(a: Aircraft): boolean {
  const { fuel } = a.def;
  return !fuel || (a.flight.fuel ?? 0) >= fuel;
}

function isWhole(a: Aircraft): boolean {
  const { maxAmmo } = a.def;
  return airFuelFull(a) && (!maxAmmo || (a.ammo ?? 0) >= maxAmmo) && a.hp >= a.maxHp;
}

// ---------------------------------------------------------------- wings

/** The aircraft of a base, as `carrierFrame` last listed them. */
export function carrierWing(c: Entity): readonly Aircraft[] {
  return bases.carrierWings.get(c.id) ?? NO_WING;
}

/** The living aircraft of the base's own side that are based on it, in the air or parked. */
export function carrierWingScan(c: Entity): Aircraft[] {
  const wing: Aircraft[] = [];
  for (const e of field.entities) {
    if (!e.dead && isAircraft(e) && e.homeBaseId === c.id && e.side === c.side) wing.push(e);
  }
  return wing;
}

/** The aircraft's own base, or null when that is gone or belongs to another side. */
export function carrierHomeFor(a: Unit): Entity | null {
  const home = getById(a.homeBaseId);
  return isLiveBase(home) && home.side === a.side ? home : null;
}

export function carrierCounts(c: Entity): WingCounts {
  const wing = carrierWingScan(c);
  const queued = c.isBuilding ? c.trainQueue.filter(isFixedWing).length : c.trainQueue.length;
  let docked = 0;
  let ready = 0;
  for (const a of wing) {
    if (a.state !== 'docked' || (a.flight.deckSlot ?? 0) < 0) continue;
    docked++;
    if (isWhole(a)) ready++;
  }
  return {
    capacity: airBaseDef(c)?.capacity ?? 0,
    total: wing.length + queued,
    docked,
    ready,
    servicing: docked - ready,
    airborne: wing.length - docked,
    queued,
  };
}

/** The word for what the aircraft is doing. */
export function airStatus(a: Aircraft): string {
  if (!a || a.dead) return 'Destroyed';
  return a.state === 'docked' ? parkedStatus(a) : airborneStatus(a);
}

function parkedStatus(a: Aircraft): string {
  if (a.flight.deckPhase === 'landing') return 'Landing';
  if (a.flight.deckPhase === 'launching' || (a.flight.deckSlot ?? 0) < 0) return 'Launching';
  const base = getById(a.homeBaseId);
  if (!base || base.dead || !isServiceable(base)) return 'Parked';
  return isWhole(a) ? 'Ready' : 'Refuelling';
}

function airborneStatus(a: Aircraft): string {
  if (a.homeBaseId === null && a.flight.airNoBaseT !== undefined) return 'Ditching';
  if (a.returningToBase) return 'Returning';
  if (isOnMission(a)) return 'On Mission';
  return a.flight.awacsStation && a.state === 'idle' ? 'On Station' : 'Flying';
}

function isOnMission(a: Aircraft): boolean {
  if (a.order.waypoints?.length || a.targetId !== null || a.flight.carpetRun || (a.order.patrolA && a.order.patrolB))
    return true;
  return a.state === 'attacking' || a.state === 'patrol' || a.state === 'attackground';
}

// ---------------------------------------------------------------- parking places

const taken: boolean[] = [];

/**
 * The lowest free parking place of the base, or -1. Callers that ask every frame pass `air`, a list that holds the
 * base's aircraft, such as the frame's air units.
 */
export function carrierFreeSlot(c: Entity, air: readonly Aircraft[] | null = null): number {
  const capacity = airBaseDef(c)?.capacity ?? 0;
  taken.length = capacity;
  taken.fill(false);
  const list = air ?? field.entities;
  for (let i = 0; i < list.length; i++) {
    const a = list[i];
    if (a.homeBaseId !== c.id || a.dead || a.side !== c.side || a.state !== 'docked' || !isAircraft(a)) continue;
    // A landing aircraft has its place already, a launching one has none.
    const slot = a.flight.deckPhase === 'landing' ? a.flight.landSlot : a.flight.deckSlot;
    if (slot !== null && slot >= 0 && slot < capacity) taken[slot] = true;
  }
  return taken.indexOf(false);
}

/** Parks the aircraft on the parking place `slot`. It keeps its `pendingOrder` for the next launch. */
export function carrierDock(a: Aircraft, c: Entity, slot: number): void {
  a.state = 'docked';
  a.flight.deckPhase = 'parked';
  a.flight.deckSlot = slot;
  a.flight.deckT = 0;
  dropRoute(a);
  a.targetId = null;
  a.returningToBase = false;
  a.flight.carrierReturn = false;
  forgetOrder(a);
  a.flight.airBingo = false;
  a.flight.airDir = 1;
  a.flight.airLeg = null;
  a.flight.airPath = null;
  a.flight.airPathT = 0;
  a.flight.airLoiter = null;
  a.flight.airMission = null;
  carrierPlace(a, c);
}

/** Puts a parked aircraft on its parking place, which moves along with a ship. */
export function carrierPlace(a: Aircraft, c: Entity): void {
  const slot = a.flight.deckSlot ?? -1;
  const spot = airBaseSpotLocal(c, slot);
  standAt(a, c, spot.x, spot.y);
  a.facingAngle = airBaseSpotHeading(c, slot);
  a.vx = 0;
  a.vy = 0;
}

function carrierPlaceDocked(c: Entity): void {
  const wing = carrierWing(c);
  for (let i = 0; i < wing.length; i++) {
    const a = wing[i];
    if (!a.dead && a.state === 'docked' && a.flight.deckPhase === 'parked') carrierPlace(a, c);
  }
}
