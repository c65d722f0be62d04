import type { Building } from '../../world/entity';
import type { UnitType } from '../../world/units';
import type { Turn } from '../turn';
import type { CapCountKey } from './memory';

/** Live and queued units of a capped kind. */
export interface CapCount {
  owned: number;
  /** Fewer than at the last count: a new unit may be counted nowhere for one frame, so none is ordered now. */
  dropped: boolean;
  have(): number;
  record(): void;
}

/** Whether a unit is of the capped kind. A queued unit is passed as a record with only its type. */
type IsOfKind = (unit: { type: UnitType }) => boolean;

/**
 * Counts the live and queued units of a capped kind. A unit that has just finished is for one frame neither in its
 * queue nor among the live, so a count that fell since the last one is not trusted: `dropped` says to order none now.
 * After the last order of a pass, `record` puts the new number on record.
 */
export function aiCapCount(
  { economy }: Turn,
  key: CapCountKey,
  live: number,
  buildings: readonly Building[],
  pred: IsOfKind,
): CapCount {
  const have = () => live + aiQueuedUnits(buildings, pred);
  const owned = have();
  const dropped = owned < (economy.ownedLast.get(key) ?? 0);
  economy.ownedLast.set(key, owned);
  return { owned, dropped, have, record: () => void economy.ownedLast.set(key, have()) };
}

const queuedUnit: { type: UnitType } = { type: 'INFANTRY' };

function aiQueuedUnits(buildings: readonly Building[], pred: IsOfKind): number {
  let count = 0;
  for (const building of buildings) {
    if (building.dead) continue;
    for (const type of building.trainQueue) {
      queuedUnit.type = type;
      if (pred(queuedUnit)) count++;
    }
  }
  return count;
}

/** The weight of a capped kind in a weighted pick: none at the cap, `hotW` while it is needed, else `calm`. */
export function aiCappedWeight(have: number, cap: number, hot: boolean, calm: number, hotW: number): number {
  if (have >= cap) return 0;
  return hot ? hotW : calm;
}
