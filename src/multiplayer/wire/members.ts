import type { EntityRecord, SentRecord } from '../../match/world/records/guest-records';
import type { Form } from './forms';

/**
 * How soon guests hear of a change. `atOnce`: with the next snapshot. `clock`: when it starts or ends, and every second
 * in between. `later`: with the entity's next record, or with the next full snapshot.
 */
type News = 'atOnce' | 'clock' | 'later';

/** One member of a record. This row says how the host writes it and how guests read it. */
export interface Member<Whole> {
  name: keyof EntityRecord;
  /** The member's name on the wire. */
  wire: string;
  news: News;
  form: Form<unknown, unknown>;
  of(whole: Whole): unknown;
  /** Puts a received value into the entity; absent if other code does that. */
  lay?(whole: Whole, value: unknown, isNew: boolean, record: SentRecord, leadS: number): void;
  /** Whether orders change the member. If so, a guest takes it only from snapshots that already show the last order. */
  waitsForOrder: boolean;
}

/**
 * Applies a received value to an entity. `isNew` means that this is the entity's first record. Guests show the world
 * with a delay: they reach the record's moment in `leadS` game seconds.
 */
type Lay<Whole, Value> = (whole: Whole, value: Value, isNew: boolean, record: SentRecord, leadS: number) => void;

/** Makes a row: a member's name, its form on the wire, how to read it from an entity and how guests apply it. */
type Row<Whole> = <Name extends keyof EntityRecord, Value>(
  name: Name,
  form: Form<Value, Exclude<EntityRecord[Name], undefined>>,
  of: (whole: Whole) => NoInfer<Value>,
  lay?: Lay<Whole, NoInfer<Exclude<Value, undefined>>>,
  wire?: string,
) => Member<Whole>;

/** The functions that make the rows. A member keeps its name on the wire unless its row ends with another one. */
export function rowsOf<Whole>(): Readonly<Record<News, Row<Whole>>> {
  const rows =
    (news: News): Row<Whole> =>
    (name, form, of, lay, wire = name) =>
      ({ name, wire, news, form, of, lay, waitsForOrder: false }) as Member<Whole>;
  return { atOnce: rows('atOnce'), clock: rows('clock'), later: rows('later') };
}

/** Applies these members of a record to an entity. `isOrdered` means that snapshots don't show its last order yet. */
export function takeMembers<Whole>(
  members: readonly Member<Whole>[],
  whole: Whole,
  record: SentRecord,
  isNew: boolean,
  isOrdered = false,
  leadS = 0,
): void {
  for (let i = 0; i < members.length; i++) {
    const { name, form, lay, waitsForOrder } = members[i];
    if (waitsForOrder && isOrdered) continue;
    const value = form.take(record[name]);
    if (value !== undefined) lay?.(whole, value, isNew, record, leadS);
  }
}

// ---------------------------------------------------------------- which type has which

/** A test that tells which types have these members, then the members. */
export type Group<Def, Type, Whole> = readonly [
  has: (def: Def, type: Type) => unknown,
  ...members: readonly Member<Whole>[],
];

export function byType<Type extends string, Def, Whole>(
  defs: Readonly<Record<Type, Def>>,
  groups: readonly Group<Def, Type, Whole>[],
): Readonly<Record<Type, readonly Member<Whole>[]>> {
  const result = {} as Record<Type, Member<Whole>[]>;
  for (const type in defs) {
    result[type] = groups.flatMap(([has, ...members]) => (has(defs[type], type) ? members : []));
  }
  return result;
}
