import { reportLoss } from '../../match/combat/damage';
import { announceRepairEnd, announceResearch, REPAIR_PRICE } from '../../match/economy/building-tick';
import { announceUnit } from '../../match/economy/production';
import type { Building, Entity } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { canAfford } from '../../match/world/oil';
import type { SentRecord } from '../../match/world/records/guest-records';
import { isResearchFlag, type ResearchKey, type SideResearch } from '../../match/world/research';
import { match } from '../../match/world/state';
import { UDEF, type UnitType } from '../../match/world/units';
import { amount, ifSound, keyOf, listOf } from '../checks';
import type { Feedback } from '../records/guest';
import { guestNotes } from './notes';

/*
 * On the host, the match itself announces what happens to the player's side. A guest finds the same news by comparing
 * two records of an entity, and announces it in the same words.
 */

/** Tells the player what is new in a record. Must run before the record is applied to the entity. */
export function mpGuestFeedback(feedback: Feedback, entity: Entity, record: SentRecord): void {
  const before = guestNotes(entity).mpSe;
  if (record.side !== match.localSide || record === before || entity.dead) return;
  if (!before) {
    if (!record.isBuilding && !record.dead) feedback.born.push(record.type as UnitType);
  } else if (!record.dead) {
    if (entity.isBuilding) tellOfBuilding(feedback, entity, before, record);
  } else if (record.dk) {
    // `dk` is absent if nobody killed the entity: the player sold it or blew it up, or it drowned.
    reportLoss(record);
  }
}

const isQueue = listOf(keyOf(UDEF));

function tellOfBuilding(feedback: Feedback, building: Building, before: SentRecord, now: SentRecord): void {
  const queue = ifSound(before.trainQueue, isQueue, []);
  const rest = [...ifSound(now.trainQueue, isQueue, [])];
  for (const type of queue) {
    const place = rest.indexOf(type);
    if (place < 0) feedback.deq.push(type);
    else rest.splice(place, 1);
  }
  if (before.hp - now.hp >= 1) hooks.noteBuildingHit?.(building, now.hp, now.x, now.y, null);
  const isArmed = amount(now.ammo) > amount(before.ammo) && amount(now.ammoQueue) < amount(before.ammoQueue);
  if (isArmed) hooks.playUI?.('unitready');
  if (!before.repairing || now.repairing) return;
  const isWhole = now.hp >= building.maxHp;
  // If there is still damage and enough oil, the player has stopped the repair and needs no notice.
  if (isWhole || !canAfford(REPAIR_PRICE)) announceRepairEnd(isWhole);
}

/**
 * Announces newly trained units, after all records of a snapshot are applied. A unit counts as trained if its type has
 * left a queue and a new unit of that type has appeared. One of the two isn't enough: the player may have cancelled the
 * training, or the unit may be new only to this machine. If a snapshot was skipped, one of the two may come later than
 * the other, at the latest with the next full snapshot.
 */
export function mpGuestFeedbackFlush(feedback: Feedback, isFull: boolean): void {
  const { deq, born } = feedback;
  feedback.deq = deq.filter((type) => {
    const place = born.indexOf(type);
    if (place < 0) return true;
    born.splice(place, 1);
    announceUnit(type);
    return false;
  });
  if (isFull) Object.assign(feedback, { deq: [], born: [] });
}

/** Announces the research that the player's side has finished since `before`. */
export function mpAnnounceResearch(before: SideResearch, now: SideResearch): void {
  for (const key of Object.keys(now) as ResearchKey[]) {
    if (now[key] > before[key]) announceResearch(key, isResearchFlag(key) ? 0 : Number(now[key]));
  }
}
