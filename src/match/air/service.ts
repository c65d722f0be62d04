import { dropRoute } from '../movement/route';
import { issueMove } from '../orders/moves';
import { BDEF } from '../world/buildings';
import type { Aircraft, Building, Unit } from '../world/entity';
import { isAircraft, isDroneCarrier } from '../world/entity';
import { distSq } from '../world/geometry';
import { TILE } from '../world/match-setup';
import { frame } from '../world/state';
import { areAllies } from '../world/teams';
import type { UnitDef } from '../world/units';
import { airBaseDef, isServiceable } from './bases';
import { runDroneCarrier } from './drone-carrier';
import { airFuelTick } from './fuel';
import { buyRepair } from './parked-service';

/** A rotorcraft is served this near to an Airfield's middle, px, or within a tile of its footprint. */
const SERVICE_REACH = 3 * TILE;
/** Seconds until `ammo` has risen by 1. */
const REARM_SECONDS = 1;
/** A Prism Tank's charge, from 0 to 1, falls by this much in a second. */
const PRISM_FADE = 2;

/**
 * Updates a unit's supplies before it moves: a rotorcraft rearms and is repaired near an Airfield, a jet burns fuel, a
 * Drone Carrier looks after its drones, a Prism Tank's charge fades. Does nothing for other units.
 */
export function serveUnit(unit: Unit, def: Readonly<UnitDef>, dt: number): void {
  // Most units aren't aircraft, so this test comes first.
  if (!isAircraft(unit)) {
    if (unit.def.prismBeam) fadePrism(unit, dt);
    return;
  }
  if (unit.flight.airfieldHealing > 0) unit.flight.airfieldHealing -= dt;
  if (def.fixedWing) {
    airFuelTick(unit, dt);
    return;
  }
  if (def.maxAmmo) rearm(unit, def.maxAmmo, dt);
  if (def.maxAmmo && (unit.ammo ?? 0) <= 0 && !unit.returningToBase) flyBackForRounds(unit, dt);
  if (unit.hp < unit.maxHp) repair(unit, dt);
  if (isDroneCarrier(unit)) runDroneCarrier(unit, def, dt);
}

/** A Prism Tank that isn't charging loses its charge little by little. */
export function fadePrism(unit: Unit, dt: number): void {
  if (!unit.prismCharging) unit.prismCharge = Math.max(0, unit.prismCharge - PRISM_FADE * dt);
}

// ---------------------------------------------------------------- rotorcraft at an Airfield

function rearm(unit: Aircraft, full: number, dt: number): void {
  if ((unit.ammo ?? 0) >= full) return;
  if (!fieldNear(unit)) {
    unit.ammoReloadTimer = 0;
    return;
  }
  unit.ammoReloadTimer += dt;
  if (unit.ammoReloadTimer < REARM_SECONDS) return;
  unit.ammoReloadTimer -= REARM_SECONDS;
  unit.ammo = (unit.ammo ?? 0) + 1;
  if (unit.ammo < full) return;
  unit.ammo = full;
  unit.ammoReloadTimer = 0;
  // Only a rotorcraft that came to rearm stops here. One that passes by keeps its order.
  if (unit.returningToBase && (unit.state === 'moving' || unit.state === 'idle')) {
    unit.state = 'idle';
    dropRoute(unit);
  }
  unit.returningToBase = false;
}

/**
 * A rotorcraft without ammunition flies back by itself when it is idle. If an order interrupts its flight back, it
 * tries again after some time.
 */
function flyBackForRounds(unit: Aircraft, dt: number): void {
  if (unit.flight.returnRetryTimer > 0) {
    unit.flight.returnRetryTimer -= dt;
    if (unit.flight.returnRetryTimer > 0) return;
    unit.flight.returnRetryTimer = 0;
  } else if (unit.state !== 'idle') {
    return;
  }
  const airfield = airReturnField(unit, frame.frameAirfields);
  if (!airfield) return;
  issueMove(unit, airfield.x, airfield.y);
  unit.returningToBase = true;
}

function repair(unit: Aircraft, dt: number): void {
  const airfield = fieldNear(unit);
  const service = airfield && airBaseDef(airfield);
  if (!service) {
    unit.flight.airfieldRepairTimer = 0;
    return;
  }
  unit.flight.airfieldRepairTimer += dt;
  if (unit.flight.airfieldRepairTimer < service.repairEvery) return;
  unit.flight.airfieldRepairTimer -= service.repairEvery;
  buyRepair(unit, service.repairOil, service.repairHp);
}

/** A working Airfield of the unit's alliance, near enough to serve it. */
function fieldNear(unit: Aircraft): Building | null {
  const airfields = frame.frameAirfields;
  for (let i = 0; i < airfields.length; i++) {
    const airfield = airfields[i];
    if (!airfield.dead && isServiceable(airfield) && isAt(unit, airfield) && isFriendly(unit, airfield))
      return airfield;
  }
  return null;
}

function isAt(unit: Aircraft, airfield: Building): boolean {
  const dx = Math.abs(unit.x - airfield.x);
  const dy = Math.abs(unit.y - airfield.y);
  if (dx * dx + dy * dy <= SERVICE_REACH * SERVICE_REACH) return true;
  return dx <= airfield.w / 2 + TILE && dy <= airfield.h / 2 + TILE;
}

function isFriendly(unit: Aircraft, airfield: Building): boolean {
  if (unit.tk === undefined || airfield.tk === undefined) return areAllies(unit.side, airfield.side);
  return unit.tk === airfield.tk;
}

/** The Airfield to fly back to for ammunition: the nearest that can rearm, else the nearest of all. */
export function airReturnField(e: Unit, airfields: readonly Building[]): Building | null {
  let nearest: Building | null = null;
  let nearestSq = Infinity;
  let ready: Building | null = null;
  let readySq = Infinity;
  for (const airfield of airfields) {
    if (!areAllies(e.side, airfield.side)) continue;
    const dSq = distSq(e, airfield);
    if (dSq < nearestSq) {
      nearest = airfield;
      nearestSq = dSq;
    }
    if (dSq < readySq && canRearm(airfield)) {
      ready = airfield;
      readySq = dSq;
    }
  }
  return ready ?? nearest;
}

function canRearm(airfield: Building): boolean {
  if (airfield.dead || airfield.constructing || airfield.upgrading) return false;
  return airfield.powered || !BDEF[airfield.type].needsPower;
}
