import type { Entity, Unit } from '../../match/world/entity';
import { pending } from '../../match/world/pending';
import type { SentRecord } from '../../match/world/records/guest-records';
import type { ResearchKey, SideResearch } from '../../match/world/research';
import type { UnitType } from '../../match/world/units';
import type { CmdMessage } from '../orders/pacer';

/** What one snapshot tells of production: units that left the head of a queue, and units that are new. */
export interface Feedback {
  deq: UnitType[];
  born: UnitType[];
}

/** The latest move that this guest has ordered. */
export interface MoveOrder {
  ids: Set<number>;
  x: number;
  y: number;
  /** In ms. */
  at: number;
  /** The host has taken it. */
  done: boolean;
}

export function mpIsResearchKey(key: unknown): key is ResearchKey {
  return pending('mpIsResearchKey', false);
}

/** Announces what the local side knows now and didn't before. */
export function mpAnnounceResearch(before: SideResearch, now: SideResearch): void {
  pending('mpAnnounceResearch');
}

/** Marks the units of an order that leaves now, so that no record from before it ends it. */
export function mpNoteGuestOrder(order: CmdMessage): void {
  pending('mpNoteGuestOrder');
}

/** Tells the player what a record says between the lines: a loss, an attack on the base, a repair that is done. */
export function mpGuestFeedback(feedback: Feedback, entity: Entity, record: SentRecord, isNew: boolean): void {
  pending('mpGuestFeedback');
}

/** Announces the units that are ready, once all records of a snapshot are applied. */
export function mpGuestFeedbackFlush(feedback: Feedback): void {
  pending('mpGuestFeedbackFlush');
}

/**
 * Keeps the route and the queued legs of an own unit in step with the host's, and marks the order that it has taken;
 * `now` in ms.
 */
export function mpGuestOrderSync(unit: Unit, record: SentRecord, now: number): void {
  pending('mpGuestOrderSync');
}
