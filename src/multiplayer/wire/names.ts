/** What the members of a thing are called on the wire, where that is something else than here; and the other way round. */
export interface Names {
  sent: ReadonlyMap<string, string>;
  own: ReadonlyMap<string, string>;
}

export function namesOf(pairs: readonly (readonly [own: string, sent: string])[]): Names {
  return { sent: new Map(pairs), own: new Map(pairs.map(([own, sent]) => [sent, own])) };
}

/** The same members under their other names. */
export function rename(members: object, names: ReadonlyMap<string, string>): object {
  return Object.fromEntries(Object.entries(members).map(([name, value]) => [names.get(name) ?? name, value]));
}

// Those of a record stand with its rows: see `record-names`.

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
