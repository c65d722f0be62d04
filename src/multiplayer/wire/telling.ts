import type { Entity } from '../../match/world/entity';
import type { EntityRecord } from '../../match/world/records/guest-records';

/** Members that count seconds. At 0 they are left out. */
type Clock =
  | 'trainTimer'
  | 'upgradeTimer'
  | 'repairTimer'
  | 'researchTimer'
  | 'ammoReloadTimer'
  | 'doorOpenTimer'
  | 'droneSpawnTimer'
  | 'afh';

/**
 * Whoever is told of an entity, member by member: one listener writes its record, another one finds out whether it has
 * changed. `undefined` is the value at rest, which no record carries. How a member is told says how soon guests hear of
 * a change; what they have to hear of at once costs a record each time.
 */
export interface Listener {
  atOnce<Name extends keyof EntityRecord>(name: Name, value: EntityRecord[Name]): void;
  /** Guests hear when it starts and ends, and every second in between. */
  clock(name: Clock, seconds: number): void;
  /** Goes along with the next change, or with the next full snapshot. */
  later<Name extends keyof EntityRecord>(name: Name, value: EntityRecord[Name]): void;
}

/** Tells a listener some of an entity's members. */
export type Telling<Whole> = { tell(entity: Whole, to: Listener): void }['tell'];

export function tenths(value: number): number {
  return Math.round(value * 10) / 10;
}

export function hundredths(value: number): number {
  return Math.round(value * 100) / 100;
}

/** An empty list isn't told. */
export function unlessEmpty<Item>(list: Item[]): Item[] | undefined {
  return list.length > 0 ? list : undefined;
}

/** Where a base sends its aircraft by itself. */
export function tellAirOperation({ deck }: Entity, to: Listener): void {
  const point = deck?.airOp;
  to.atOnce('ao', point ? [Math.round(point.x), Math.round(point.y)] : undefined);
}

export function tellAmmo({ ammo, ammoReloadTimer }: Entity, to: Listener): void {
  to.atOnce('ammo', ammo);
  to.clock('ammoReloadTimer', ammoReloadTimer);
}
