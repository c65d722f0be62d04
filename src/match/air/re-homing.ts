import { spendCarriedDeaths } from '../combat/death-accounting';
import { dropRoute } from '../movement/route';
import type { AirBase, Aircraft, Entity } from '../world/entity';
import { distSq } from '../world/geometry';
import type { Attacker, DeathContext } from '../world/records/effects';
import { field } from '../world/state';
import { airBaseAccepts, airBaseDef, carrierDock, carrierFreeSlot, carrierWingScan } from './bases';
import { airFuelNeed } from './fuel';
import { leaveBase } from './launch-queue';
import { carrierRecall, steerHome } from './recovery';
import { carrierCanQueue } from './wing-places';

/**
 * Calls an aircraft home: always when it is low on fuel; when it is damaged or out of ammunition, unless a new order
 * has just replaced its flight home.
 */
export function carrierReturnCheck(a: Aircraft, c: Entity): void {
  if (a.state === 'docked' || a.flight.carrierReturn) return;
  const { def } = a;
  if (def.fuel && (a.flight.fuel ?? 0) <= airFuelNeed(a, c)) {
    a.flight.airBingo = true;
    carrierRecall(a, c);
    return;
  }
  if (a.flight.returnRetryTimer > 0) return;
  const isEmpty = !!def.maxAmmo && (a.ammo ?? 0) <= 0;
  if (isEmpty || a.hp < a.maxHp * (airBaseDef(c)?.returnHp ?? 0)) carrierRecall(a, c);
}

// ---------------------------------------------------------------- a new base

/**
 * Gives the aircraft another base of its side: the nearest with room or, if all are full, the nearest. If there is
 * none, the aircraft loses its base. With `roomOnly`, full bases don't count, and an aircraft that finds no room keeps
 * its base.
 */
export function carrierRehome(a: Aircraft, roomOnly = false): Entity | null {
  const base = findBase(a, roomOnly);
  if (base) moveIn(a, base);
  else if (!roomOnly) loseBase(a);
  return base;
}

function findBase(a: Aircraft, roomOnly: boolean): Entity | null {
  let withRoom: Entity | null = null;
  let withRoomSq = Infinity;
  let full: Entity | null = null;
  let fullSq = Infinity;
  for (const base of field.entities) {
    if (base.dead || base.side !== a.side || base.id === a.homeBaseId) continue;
    if (base.constructing || base.upgrading || !airBaseAccepts(base, a.type)) continue;
    const dSq = distSq(base, a);
    // Counting a base's aircraft is costly, so it is done only for a base nearer than the best one so far.
    if (dSq < withRoomSq && carrierCanQueue(base)) {
      withRoom = base;
      withRoomSq = dSq;
    } else if (dSq < fullSq) {
      full = base;
      fullSq = dSq;
    }
  }
  return withRoom ?? (roomOnly ? null : full);
}

function moveIn(a: Aircraft, base: Entity): void {
  belongTo(a, base);
  a.flight.airLeg = null;
  if (a.flight.carrierReturn) steerHome(a, base);
}

/** Makes `base` the aircraft's own. The aircraft takes orders again: its fuel may be enough for the new way home. */
export function belongTo(a: Aircraft, base: Entity): void {
  a.homeBaseId = base.id;
  a.flight.airNoBaseT = undefined;
  a.flight.airBingo = false;
}

function loseBase(a: Aircraft): void {
  a.homeBaseId = null;
  a.flight.airNoBaseT = 0;
  if (!a.flight.carrierReturn) return;
  a.flight.carrierReturn = false;
  a.returningToBase = false;
  dropRoute(a);
  a.state = 'idle';
}

// ---------------------------------------------------------------- the base goes

/**
 * The aircraft of a destroyed base look for a new one; `dctx` tells how the base died. Aircraft parked on it die with
 * it.
 */
export function carrierOnDestroyed(c: AirBase, dctx: DeathContext | null, attacker: Attacker | null): void {
  const wing = carrierWingScan(c);
  spendCarriedDeaths(
    wing.filter((a) => a.state === 'docked').map((a) => a.id),
    dctx,
    attacker,
  );
  for (const a of wing) if (!a.dead) carrierRehome(a);
  closeBase(c);
}

/**
 * Sends the aircraft away from a base that is being sold. Returns how many of the parked ones got a place on another
 * base and how many took off.
 */
export function carrierEvacuate(b: AirBase): { rebased: number; airborne: number } {
  const moved = { rebased: 0, airborne: 0 };
  if (!airBaseDef(b)) return moved;
  for (const a of carrierWingScan(b)) {
    if (a.state !== 'docked') {
      carrierRehome(a);
      continue;
    }
    takeOffFromPlace(a);
    const base = carrierRehome(a);
    const slot = base ? carrierFreeSlot(base) : -1;
    if (base && slot >= 0) {
      carrierDock(a, base, slot);
      moved.rebased++;
    } else {
      if (base) carrierRecall(a, base);
      moved.airborne++;
    }
  }
  closeBase(b);
  return moved;
}

function takeOffFromPlace(a: Aircraft): void {
  leaveBase(a);
  a.flight.landSlot = null;
  a.flight.landFrom = null;
  a.flight.launchAfterLanding = false;
  a.flight.pendingOrder = null;
  a.flight.airLeg = null;
  a.flight.airPath = null;
  a.flight.airPathT = 0;
  dropRoute(a);
}

function closeBase(c: AirBase): void {
  c.deck.launchQueue = [];
  c.deck.catId = null;
  c.deck.landId = null;
}
