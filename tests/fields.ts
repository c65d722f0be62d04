import type { Entity } from '../src/match/world/entity';
import { Armament } from '../src/match/world/records/armament';
import { Creature } from '../src/match/world/records/creature';
import { Death } from '../src/match/world/records/death';
import { AirDeck, DroneBay, Flight } from '../src/match/world/records/flight';
import { GuestNotes } from '../src/match/world/records/guest-memory';
import { OpponentNotes } from '../src/match/world/records/opponent-notes';
import { ShadowFlight } from '../src/match/world/records/shadow-flight';
import { SubmarineGear } from '../src/match/world/records/submarine-gear';

/** The records of an entity, and what makes each. */
const RECORDS = {
  death: Death,
  creature: Creature,
  guest: GuestNotes,
  notes: OpponentNotes,
  shadow: ShadowFlight,
  flight: Flight,
  deck: AirDeck,
  drones: DroneBay,
  submarine: SubmarineGear,
  armament: Armament,
} as const;

type RecordName = keyof typeof RECORDS;
type Everything = { [Name in RecordName]: (fields: InstanceType<(typeof RECORDS)[Name]>) => void }[RecordName] extends (
  fields: infer All,
) => void
  ? All
  : never;

/** Fields of an entity and of its records, side by side, as a table of cases names them. */
export type Fields = Partial<Omit<Entity, 'type' | 'isBuilding'> & Everything>;

const RECORD_OF = new Map(
  (Object.keys(RECORDS) as RecordName[]).flatMap((name) =>
    Object.keys(new RECORDS[name]()).map((field) => [field, name] as const),
  ),
);

/** Sets fields wherever they stand: on the entity itself or in one of its records, which is made if it has none. */
export function give<T extends Entity>(entity: T, fields: Fields): T {
  for (const [field, value] of Object.entries(fields)) {
    const name = RECORD_OF.get(field);
    const place = name
      ? ((entity[name] as object | null) ?? Object.assign(entity, { [name]: new RECORDS[name]() })[name])
      : entity;
    Object.assign(place as object, { [field]: value });
  }
  return entity;
}

/** Reads a field that `give` has set. */
export function fieldOf(entity: Entity, field: string): unknown {
  const name = RECORD_OF.get(field);
  return ((name ? entity[name] : entity) as unknown as Record<string, unknown> | null)?.[field];
}
