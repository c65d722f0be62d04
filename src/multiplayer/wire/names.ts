/** Members that have another name on the wire: from their own names to those sent, and back. */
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

// The names in an entity's record stand with its rows: see `record-names`.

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
