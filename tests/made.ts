/** A record of a class with some of its fields set: most of what a unit has of its own is such a record. */
export function made<T extends object>(Kind: new () => T, fields: Partial<T>): T {
  return Object.assign(new Kind(), fields);
}
