import { airStatus } from '../../air/bases';
import { airFuelNeed } from '../../air/fuel';
import { canAttack } from '../../combat/attack-rules';
import { type Entity, getById, isAircraft, type Unit } from '../../world/entity';
import { peaceActive } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { TRANSPORT_TYPES } from '../../world/type-sets';
import { UDEF, type UnitType } from '../../world/units';

/*
 * The roles of units in an attack: which ones can hurt the target, and which ones don't join waves, because an AI pass
 * of their own gives them orders. The unit table decides, so that a new unit type needs no code here.
 */

/** How far from the target a wave's escorts stop, in tiles: from there they can still protect and heal the wave. */
const ESCORT_DISTANCE = 4;

/** An aircraft is sent out only if it has fuel for its way home and for this many more seconds. */
const FUEL_TO_SPARE = 20;

// ---------------------------------------------------------------- in a wave

/** Whether a unit can hurt buildings; a transport counts when it is loaded. */
export function aiWaveHitter(u: Unit | null | undefined): boolean {
  if (!u) return false;
  if (TRANSPORT_TYPES.has(u.type)) return !isEmptyTransport(u);
  const { attackType } = u.def;
  return attackType === 'land' || attackType === 'both';
}

export function isEmptyTransport(u: Unit): boolean {
  return TRANSPORT_TYPES.has(u.type) && !u.cargo?.length;
}

/** Whether a unit of a wave may be sent at a target. Always true in peace, when `canAttack` refuses every target. */
export function aiWaveCanHit(u: Unit, target: Entity): boolean {
  return peaceActive() || canAttack(u, target);
}

/** Where an escort of a wave stops: `ESCORT_DISTANCE` tiles before it reaches the target. */
export function aiWaveEscortPoint(u: Unit, tgt: Entity, tile: number): Point {
  const dx = u.x - tgt.x;
  const dy = u.y - tgt.y;
  const distance = Math.hypot(dx, dy) || 1;
  const share = Math.min(distance, ESCORT_DISTANCE * tile) / distance;
  return { x: tgt.x + dx * share, y: tgt.y + dy * share };
}

// ---------------------------------------------------------------- units of one pass

/** Whether the unit is a ship with interceptors, but no capital ship. It stays with the fleet and joins no waves. */
export function aiIsFleetEscort(u: { type: string }): boolean {
  const def = UDEF[u.type as UnitType];
  return Boolean(def?.interceptors && def.moveType === 'sea' && !def.dreadnought);
}

/** Whether the unit is a land unit with interceptors. Only the battery pass gives it orders. */
export function aiIsLandBattery(u: { type: string }): boolean {
  const def = UDEF[u.type as UnitType];
  return Boolean(def?.interceptors && def.moveType === 'land');
}

/** Whether the unit is a carrier's aircraft, a large bomber or an AWACS. These don't join waves. */
export function aiCarrierHomed(u: Unit | null | undefined): boolean {
  if (!u) return false;
  const { carpetBomb, moab, awacs } = u.def;
  if (carpetBomb || moab || awacs) return true;
  const home = getById(u.homeBaseId);
  return home !== null && !home.isBuilding && home.def.carrier !== undefined;
}

/** Whether an aircraft can be sent out now. */
export function aiAirReady(u: Unit): boolean {
  if (!isAircraft(u) || !u.def.fixedWing) return true;
  if (u.state === 'docked') return airStatus(u) === 'Ready';
  if (u.returningToBase) return false;
  const home = getById(u.homeBaseId);
  return home === null || (u.flight.fuel ?? 0) > airFuelNeed(u, home) + FUEL_TO_SPARE;
}

/** Damage per second of the unit's main weapon. */
export function firePower({ type }: Unit): number {
  return UDEF[type].attack * UDEF[type].attackRate;
}
