import type { Entity } from './entity';
import type { EntityFields } from './entity-fields';
import { Armament } from './records/armament';
import { Creature } from './records/creature';
import { Death } from './records/death';
import { AirDeck, DroneBay, Flight } from './records/flight';
import { GuestNotes } from './records/guest-memory';
import { OpponentNotes } from './records/opponent-notes';
import { ShadowFlight } from './records/shadow-flight';
import { SubmarineGear } from './records/submarine-gear';
import { UnitOrder } from './records/unit-order';

/*
 * For tests and test pictures, which set and read many fields of entities. They needn't know whether a field stands on
 * the entity itself or in one of its records.
 */

/** The records that an entity may have, with their classes. */
const RECORDS = {
  armament: Armament,
  creature: Creature,
  death: Death,
  deck: AirDeck,
  drones: DroneBay,
  flight: Flight,
  guest: GuestNotes,
  notes: OpponentNotes,
  order: UnitOrder,
  shadow: ShadowFlight,
  submarine: SubmarineGear,
};
const RECORD_NAMES = Object.keys(RECORDS) as (keyof typeof RECORDS)[];

/** Fields of an entity and of its records, side by side. */
export type Fields = Partial<
  Omit<EntityFields, 'type' | 'isBuilding'> &
    Armament &
    Creature &
    Death &
    AirDeck &
    DroneBay &
    Flight &
    GuestNotes &
    OpponentNotes &
    UnitOrder &
    ShadowFlight &
    SubmarineGear
>;

/** Sets fields wherever they stand: on the entity itself or in one of its records. A missing record is made. */
export function give<T extends Entity>(entity: T, fields: Fields): T {
  for (const [field, value] of Object.entries(fields)) {
    const name = recordWith(field);
    const place = name ? (entity[name] ?? new RECORDS[name]()) : entity;
    Object.assign(place, { [field]: value });
    if (name) Object.assign(entity, { [name]: place });
  }
  return entity;
}

/** Reads a field wherever it stands; if the entity lacks the field's record, the value at rest. */
export function fieldOf(entity: Entity, field: string): unknown {
  const name = recordWith(field);
  const place: object = name ? (entity[name] ?? new RECORDS[name]()) : entity;
  return place[field as keyof typeof place];
}

/** All fields of an entity and of the records that it has, side by side. */
export function fieldsOf(entity: Entity): Fields {
  const fields = { ...entity };
  for (const name of RECORD_NAMES) {
    Object.assign(fields, entity[name]);
    fields[name] = null;
  }
  return fields;
}

function recordWith(field: string): keyof typeof RECORDS | undefined {
  return RECORD_NAMES.find((name) => field in new RECORDS[name]());
}
