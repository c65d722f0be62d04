import { type Entity, getById, getLivingAircraft } from '../world/entity';
import { carrierCounts, isLiveBase } from './bases';

/* What other modules need to know about the aircraft of a base. */

/** The base has room for another aircraft after `extra` more that are already ordered. */
export function carrierCanQueue(c: Entity, extra = 0): boolean {
  const { total, capacity } = carrierCounts(c);
  return total + extra < capacity;
}

/** Which of several selected bases builds the next aircraft. */
export function carrierPickForBuild(carriers: readonly Entity[]): Entity | null {
  const withRoom = carriers.filter((c) => carrierCanQueue(c)).map((c) => ({ c, ...carrierCounts(c) }));
  withRoom.sort((a, b) => a.queued - b.queued || a.total - b.total || a.c.id - b.c.id);
  return withRoom[0]?.c ?? null;
}

/** The panel's line about the base's aircraft. */
export function carrierStatusText(c: Entity): string {
  const { total, queued, capacity, ready, airborne, servicing } = carrierCounts(c);
  const parts = `${ready} ready · ${airborne} airborne · ${servicing} servicing`;
  return `Aircraft: ${total - queued} / ${capacity} (${parts})${total >= capacity ? ' · FULL' : ''}`;
}

/** Deselects docked aircraft whose base is also selected; returns how many. */
export function carrierTrimSelection(sel: Set<number>): number {
  if (sel.size < 2) return 0;
  let dropped = 0;
  for (const id of sel) {
    const a = getLivingAircraft(id);
    if (a?.state !== 'docked' || !sel.has(a.homeBaseId ?? -1) || !isLiveBase(getById(a.homeBaseId))) continue;
    sel.delete(id);
    dropped++;
  }
  return dropped;
}
