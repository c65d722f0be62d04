import type { SeatKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';
import type { PresenceOrder } from '../../relay/protocol';
import type { Received } from '../messages';

/** The partner of a shared seat: where it looks and points, in world pixels, and what it last ordered. */
export interface CoPresence {
  side: SeatKey;
  /** The pointer; null while it is off the picture. */
  c: [x: number, y: number] | null;
  /** The camera's rectangle. */
  v: [x: number, y: number, width: number, height: number] | null;
  /** Ids of the selected units. */
  s: number[];
  o: PresenceOrder | null;
  /** When it was last heard of, and when it gave that order, on `net.coPresClock`. */
  at: number;
  oAt: number;
}

/** An order of this player that its partner hasn't been told of yet: the units and its markers. */
export interface OwnOrder {
  u: number[];
  pts: { k: 'move' | 'attack'; x: number; y: number }[];
}

/** Steps the sharing of cursors and selections with the partner of a shared seat, by `dt` real seconds. */
export function coPresenceTick(dt: number): void {
  pending('coPresenceTick');
}

/** Notes an order marker of the local player for the partner. */
export function coPresenceOrder(kind: 'move' | 'attack', x: number, y: number): void {
  pending('coPresenceOrder');
}

export function onPresence(message: Received<'PRESENCE'>): void {
  pending('onPresence');
}

/** Forgets the partner in this seat. */
export function coPresenceDrop(side: SeatKey): void {
  pending('coPresenceDrop');
}

/** The partner, for whoever draws it; null without one, or while nothing is heard of it. */
export function coPresLive(): CoPresence | null {
  return pending('coPresLive', null);
}
