import type { Building } from '../../world/entity';
import type { UnitType } from '../../world/units';
import type { Turn } from '../turn';
import type { CapCountKey } from './memory';

/** Live and queued units of a capped kind. */
export interface CapCount {
  owned: number;
  /** The count has fallen since the last time, so it may be missing a unit: order none now. */
  dropped: boolean;
  have(): number;
  record(): void;
}

/** Whether a unit is of the capped kind. A queued unit is passed as a record with only its type. */
type IsOfKind = (unit: { type: UnitType }) => boolean;

/**
 * Counts the live and queued units of a capped kind. For one frame, a finished unit is neither in its queue nor among
 * the live ones. So when the count has fallen, `dropped` is true and no unit should be ordered now. `record` stores the
 * new count; call it after the last order of a pass.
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

/** The weight of a capped kind in a weighted pick: 0 at the cap, `hotW` while the kind is needed, else `calm`. */
export function aiCappedWeight(have: number, cap: number, hot: boolean, calm: number, hotW: number): number {
  if (have >= cap) return 0;
  return hot ? hotW : calm;
}
