/** What came from outside: its members go by their names, but nobody has looked at what is in them. */
export type Unchecked<T> = { readonly [Member in AllMembers<T>]?: unknown };
type AllMembers<T> = T extends unknown ? keyof T : never;

export function isRecord<T = Record<string, unknown>>(value: unknown): value is Unchecked<T> {
  return typeof value === 'object' && value !== null;
}
