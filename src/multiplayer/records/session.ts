import type { SeatKey } from '../../match/world/match-setup';
import type { Slot } from '../../match/world/seats';
import type { PresenceOrder } from '../../relay/protocol';

/** What START GAME changed in the lobby, to be undone if the start fails. */
export interface StartUndo {
  closed: { slot: Slot; team: number }[];
  spawns: Record<number, number>;
}

/** This machine has loaded the match and waits for the others. Moments are in ms. */
export interface LoadWait {
  since: number;
  /** On a guest: when it last told the host that it has loaded. */
  sentAt: number;
}

/** What a page needs after a reload to take this guest's seat back. */
export interface SavedSeat {
  /** The version and the wire format of the game that saved it. */
  v: string;
  wire: number;
  code: string;
  token: string;
  /** The relay's address, and whether it is the online relay. */
  url: string;
  online: boolean;
  /** The host's settings, to build the same match again. */
  settings: unknown;
  /** The player's name in that match. */
  name: string;
}

/** The partner who shares a seat: where they look and point, in world pixels, and what they last ordered. */
export interface CoPresence {
  side: SeatKey;
  /** The pointer; null while it is outside the canvas. */
  c: [x: number, y: number] | null;
  /** The camera's rectangle. */
  v: [x: number, y: number, width: number, height: number] | null;
  /** Ids of the selected units and buildings. */
  s: number[];
  o: PresenceOrder | null;
  /** When the partner was last heard from, and when order `o` was given, on `net.coPresClock`. */
  at: number;
  oAt: number;
}

/** An order of this player that the partner hasn't been told of yet: the units and the markers. */
export interface OwnOrder {
  u: number[];
  pts: { k: 'move' | 'attack'; x: number; y: number }[];
}
