import { orderUnit } from '../../economy/training';
import type { Entity } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { getOil } from '../../world/oil';
import { UDEF, type UnitType } from '../../world/units';
import type { Turn } from '../turn';
import { aiArmyCap } from './wealth';

/**
 * Orders a unit and pays for it; every pass uses this function. Returns false without power, deck space or army room.
 * The caller has already checked the price and the length of the queue.
 */
export function queueUnit(t: Turn, producer: Entity, type: UnitType): boolean {
  if (producer.isBuilding && t.capLeft <= 0) return false;
  if (orderUnit(producer, type)) return false;
  t.oil = getOil(t.side);
  if (producer.isBuilding) t.capLeft--;
  hooks.aiLog?.(
    t.side,
    `TRAIN ${type} from ${producer.type} cost=${UDEF[type].cost} oil=${Math.floor(getOil(t.side))}`,
  );
  return true;
}

/** How many more units fit under the army cap; queued units count, too. */
export function armyRoom({ pDef, units, buildings, economy }: Turn): number {
  const cap = aiArmyCap(pDef, economy.richTier, economy.calmArmyOpen, economy.isleCapExtra);
  if (cap === 0) return Number.POSITIVE_INFINITY;
  let queued = 0;
  for (const building of buildings) if (!building.dead) queued += building.trainQueue.length;
  return cap - units.length - queued;
}
