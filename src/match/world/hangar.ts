import { BDEF } from './buildings';
import { type Entity, getById } from './entity';
import { UDEF } from './units';

/** How many parked aircraft are drawn on an airfield, and on a carrier's deck. */
const APRON_SPOTS = BDEF.AIRFIELD.airbase?.spots ?? 12;
const DECK_SPOTS = UDEF.AIRCRAFT_CARRIER.carrier?.deckSpots ?? 8;

/** Whether an aircraft is parked inside its base. There it can't be seen or hit, and `frameAlive` leaves it out. */
export function carrierInHangar(aircraft: Entity): boolean {
  if (aircraft.state !== 'docked') return false;
  const spots = getById(aircraft.homeBaseId)?.isBuilding ? APRON_SPOTS : DECK_SPOTS;
  return (aircraft.flight?.deckSlot ?? 0) >= spots;
}
