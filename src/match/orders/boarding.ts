import { BDEF } from '../world/buildings';
import type { Building, Entity, Unit } from '../world/entity';
import type { CargoType } from '../world/entity-fields';
import { distSq } from '../world/geometry';
import { field } from '../world/state';
import { FOOT_SOLDIERS, TRANSPORT_TYPES } from '../world/type-sets';
import { UDEF } from '../world/units';
import { issueMove } from './moves';

/* Who is sent into a bunker, and whom a transport is sent for. They get in once they have arrived. */

/** Sends the nearest of some soldiers to a bunker, as many as it has free places; answers who is coming by now. */
export function sendToBunker(soldiers: readonly Unit[], bunker: Building): Unit[] {
  const isComing = (e: Entity) => !e.dead && e.garrisonTarget === bunker.id && e.state === 'moving';
  const taken = (bunker.garrisoned?.length ?? 0) + field.entities.filter(isComing).length;
  const free = Math.max(0, (BDEF[bunker.type].garrisonCap ?? 0) - taken);

  const fit = soldiers.filter((unit) => FOOT_SOLDIERS.has(unit.type) && unit.state !== 'garrisoned');
  const coming = fit.filter(isComing);
  const waiting = fit.filter((soldier) => !isComing(soldier));
  const sent = waiting.sort((a, b) => distSq(a, bunker) - distSq(b, bunker)).slice(0, free);
  for (const soldier of sent) {
    soldier.garrisonTarget = bunker.id;
    issueMove(soldier, bunker.x, bunker.y);
  }
  return [...coming, ...sent];
}

/** Sends a transport for as many of these as it has room for, the first of them first; answers whom it fetches. */
export function sendToFetch(transport: Unit, passengers: readonly Unit[], kind: CargoType): Unit[] {
  if (carriesOther(transport, kind)) return [];
  const fit = passengers.filter((unit) => unit.state !== 'garrisoned' && cargoTypeOf(unit) === kind);
  const fetched = fit.slice(0, freePlaces(transport, kind));
  transport.loadTargets = fetched.map(({ id }) => id);
  transport.loadType = kind;
  const [first] = fetched;
  if (first) issueMove(transport, first.x, first.y);
  return fetched;
}

/** How a transport carries the unit; null for what it doesn't take. */
export function cargoTypeOf(unit: Unit): CargoType | null {
  if (FOOT_SOLDIERS.has(unit.type)) return 'infantry';
  return unit.moveType === 'land' ? 'vehicle' : null;
}

/** Soldiers and vehicles never share a hold. */
export function carriesOther(transport: Unit, kind: CargoType): boolean {
  return !!transport.cargo?.length && transport.cargoType !== kind;
}

/** How many more of that kind a transport takes. */
export function freePlaces({ type, cargo }: Unit, kind: CargoType): number {
  const { carryCapInf = 0, carryCapVeh = 0 } = UDEF[type];
  return Math.max(0, (kind === 'infantry' ? carryCapInf : carryCapVeh) - (cargo?.length ?? 0));
}

export function isTransport({ type }: Unit): boolean {
  return TRANSPORT_TYPES.has(type);
}
