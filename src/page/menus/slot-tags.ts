import type { Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import type { SeatStatus } from '../../multiplayer/messages';
import { lobby } from '../../multiplayer/net';
import { mpLobbyGuest } from '../../multiplayer/session/rooms';
import { el } from '../ui/element';

interface Tag {
  text: string;
  look: 'amber' | 'blue' | 'green' | 'red' | 'dashed' | 'dashed amber';
  title?: string;
}

/** A connection is good if its round trip is shorter than this. */
const GOOD_MS = 80;
/** A connection is fair if its round trip is shorter than this. */
const FAIR_MS = 150;

/**
 * The tags of a seat in a lobby. They contain only fixed words and a whole number, never a text from another player.
 */
export function seatTags(slot: Slot): HTMLElement {
  return el(
    'span',
    { class: 'slot-tags' },
    ...mpSlotTag(slot).map(({ text, look, title }) => {
      return el('span', { class: `slot-tag ${look}`, title }, text);
    }),
  );
}

function mpSlotTag(slot: Slot): Tag[] {
  if (match.matchState !== 'lobby' && match.matchState !== 'starting') return [];
  const tags: Tag[] = [];
  if (slot.type === 'human' && isHostSeat(slot)) tags.push({ text: 'HOST', look: 'amber' });
  if (isOwnSeat(slot)) tags.push({ text: 'YOU', look: 'blue' });
  const status = mpSeatStatus(slot);
  const standing = versionTag(slot) ?? readyTag(slot, status);
  if (standing) tags.push(standing);
  if (status && status.rtt !== null) tags.push(roundTripTag(status.rtt));
  return tags;
}

function isOwnSeat(slot: Slot): boolean {
  if (mpLobbyGuest()) return slot.mpPid !== null && slot.mpPid === lobby.mpOwnPid;
  return slot.type === 'human' && slot.side === match.localSide;
}

/** Marks a guest whose game version isn't confirmed yet, or differs. Only the host sees this tag. */
function versionTag(slot: Slot): Tag | null {
  if (mpLobbyGuest() || slot.type !== 'human' || slot.side === match.localSide) return null;
  if (slot.mpWire === null) {
    return { text: 'CHECKING', look: 'dashed amber', title: 'Waiting for this player to confirm the game version' };
  }
  if (slot.mpWire === false) {
    return { text: 'VERSION', look: 'red', title: 'This player is on a different game version' };
  }
  return null;
}

/** Null for the host's seat, which is always ready. */
function readyTag(slot: Slot, status: SeatStatus | null): Tag | null {
  if (!status || isHostSeat(slot)) return null;
  return status.ready ? { text: 'READY', look: 'green' } : { text: 'NOT READY', look: 'dashed' };
}

function roundTripTag(rtt: number): Tag {
  return { text: `${rtt}ms`, look: roundTripLook(rtt), title: 'Round trip to the relay' };
}

/** The colour that shows how good a round trip of `rtt` ms is. */
export function roundTripLook(rtt: number): 'green' | 'amber' | 'red' {
  if (rtt < GOOD_MS) return 'green';
  return rtt < FAIR_MS ? 'amber' : 'red';
}

/** The lobby's status of a seat; null for a computer, and for a player whose status isn't known yet. */
export function mpSeatStatus(slot: Slot): SeatStatus | null {
  if (slot.type !== 'human') return null;
  return lobby.mpLobbyRoster.get(isHostSeat(slot) ? 'host' : (slot.mpPid ?? -1)) ?? null;
}

function isHostSeat(slot: Slot): boolean {
  return slot.side === 'player';
}
