import { airStatus } from '../../air/bases';
import { airFuelNeed } from '../../air/fuel';
import { canAttack } from '../../combat/attack-rules';
import { type Entity, getById, isAircraft, type Unit } from '../../world/entity';
import { peaceActive } from '../../world/peace';
import type { Point } from '../../world/records/geometry';
import { TRANSPORT_TYPES } from '../../world/type-sets';
import { UDEF, type UnitType } from '../../world/units';

/*
 * Not every unit of a wave can hurt the target, and some units take orders from one pass only. All answers come from
 * the unit table, so that the data of a new type decides its role.
 */

/** How far from the target a wave's escorts stop, in tiles: from there they can still protect and heal the wave. */
const ESCORT_DISTANCE = 4;

/** Seconds of fuel that an aircraft must have beyond its way home to be worth sending out. */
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

/** Whether a unit of a wave may be sent at a target. In peace every unit may, so that the wave keeps its plan. */
export function aiWaveCanHit(u: Unit, target: Entity): boolean {
  return peaceActive() || canAttack(u, target);
}

/** Where an escort of a wave stops: short of the target, on the side from which it comes. */
export function aiWaveEscortPoint(u: Unit, tgt: Entity, tile: number): Point {
  const dx = u.x - tgt.x;
  const dy = u.y - tgt.y;
  const distance = Math.hypot(dx, dy) || 1;
  const share = Math.min(distance, ESCORT_DISTANCE * tile) / distance;
  return { x: tgt.x + dx * share, y: tgt.y + dy * share };
}

// ---------------------------------------------------------------- units of one pass

/** A ship with an interceptor battery that is no capital ship; only the escort pass orders it. */
export function aiIsFleetEscort(u: { type: string }): boolean {
  const def = UDEF[u.type as UnitType];
  return Boolean(def?.interceptors && def.moveType === 'sea' && !def.dreadnought);
}

/** A land unit with an interceptor battery; only the battery pass orders it. */
export function aiIsLandBattery(u: { type: string }): boolean {
  const def = UDEF[u.type as UnitType];
  return Boolean(def?.interceptors && def.moveType === 'land');
}

/** An aircraft that gets its orders only from the carrier and bomber passes. */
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

/** Damage a second of its main weapon. */
export function firePower({ type }: Unit): number {
  return UDEF[type].attack * UDEF[type].attackRate;
}
