/** Members that have another name on the wire. `sent` leads from their own names to those on the wire, `own` back. */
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

// The rows of an entity's record contain the names of its members on the wire: see `record-names`.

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
