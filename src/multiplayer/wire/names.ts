/** Members that have another name on the wire. `sent` maps their own names to those on the wire, `own` maps back. */
export interface Names {
  sent: ReadonlyMap<string, string>;
  own: ReadonlyMap<string, string>;
}

export function namesOf(pairs: readonly (readonly [own: string, sent: string])[]): Names {
  return { sent: new Map(pairs), own: new Map(pairs.map(([own, sent]) => [sent, own])) };
}

/** The same members, renamed as `names` says. */
export function rename(members: object, names: ReadonlyMap<string, string>): object {
  return Object.fromEntries(Object.entries(members).map(([name, value]) => [names.get(name) ?? name, value]));
}

// The members of an entity's record aren't listed here: `record-names` collects their names from the rows that define
// them.

export const HEADER = namesOf([
  ['ht', '_ht'],
  ['stateHash', '_stateHash'],
]);

export const ORDER = namesOf([
  ['cmdId', '_cmdId'],
  ['batch', '_batch'],
  ['part', '_part'],
  ['of', '_of'],
]);
