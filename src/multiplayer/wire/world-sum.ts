import { type SeatKey, SLOT_SIDES } from '../../match/world/match-setup';
import type { EntityRecord } from '../../match/world/records/guest-records';
import { amount } from '../checks';

/**
 * A checksum of what the host has sent, or of what a guest holds: if the two differ, the guest's world has drifted. It
 * counts only values that guests take over unchanged. They are added as whole numbers, so that the order of the
 * entities doesn't matter.
 */
export interface WorldSum {
  count: number;
  types: number;
  /** The places of buildings only: a guest's units lag behind the host's. */
  places: number;
  /** The hit points of units only, in `HP_PARTS`: on a guest, those of buildings change gradually. */
  hp: number;
}

/** Steps per hit point: so fine that the rounded hit points of a thousand units add up to the right whole number. */
const HP_PARTS = 2 ** 24;

export function emptySum(): WorldSum {
  return { count: 0, types: 0, places: 0, hp: 0 };
}

/** Call this only for living entities. */
export function addToSum(sum: WorldSum, { type, x, y, hp, isBuilding }: Counted): void {
  sum.count++;
  sum.types += 3 * type.charCodeAt(0);
  if (isBuilding) sum.places += 7 * Math.round(x) + 13 * Math.round(y);
  else sum.hp += Math.round(hp * HP_PARTS);
}

type Counted = Pick<EntityRecord, 'type' | 'x' | 'y' | 'hp' | 'isBuilding'>;

/** The whole checksum, as a signed number of 32 bits. It includes the oil of each side in `oil`. */
export function sumUp({ count, types, places, hp }: WorldSum, oil: { readonly [side in SeatKey]?: unknown }): number {
  let sum = 31 * count + types + places + Math.round(hp / HP_PARTS);
  for (const [i, side] of SLOT_SIDES.entries()) sum += Math.round(amount(oil[side]) * (7 * i + 7));
  return sum | 0;
}
