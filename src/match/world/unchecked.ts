/** Data from outside: its members have known names, but their values are unchecked. */
export type Unchecked<T> = { readonly [Member in AllMembers<T>]?: unknown };
type AllMembers<T> = T extends unknown ? keyof T : never;

export function isRecord<T = Record<string, unknown>>(value: unknown): value is Unchecked<T> {
  return typeof value === 'object' && value !== null;
}
