import type { Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { mpLobbyGuest } from '../../multiplayer/session/rooms';
import { lobbyRoster, type SeatStatus } from '../../multiplayer/session/roster';
import { el } from '../ui/element';

interface Tag {
  text: string;
  look: 'amber' | 'blue' | 'green' | 'red' | 'dashed' | 'dashed amber';
  title?: string;
}

/** Up to which round trip, in ms, a connection is good, and fair. */
const GOOD_MS = 80;
const FAIR_MS = 150;
const LONGEST_MS = 9999;

/** What a lobby says of a seat: only fixed words and a whole number, nothing that a peer wrote. */
export function seatTags(slot: Slot): HTMLElement {
  return el(
    'span',
    { class: 'slot-tags' },
    ...mpSlotTag(slot).map(({ text, look, title }) => {
      return el('span', { class: `slot-tag ${look}`, title }, text);
    }),
  );
}

export function mpSlotTag(slot: Slot): Tag[] {
  if (match.matchState !== 'lobby' && match.matchState !== 'starting') return [];
  const tags: Tag[] = [];
  if (slot.type === 'human' && slot.side === 'player') tags.push({ text: 'HOST', look: 'amber' });
  if (isOwnSeat(slot)) tags.push({ text: 'YOU', look: 'blue' });
  const status = mpSeatStatus(slot);
  const standing = versionTag(slot) ?? readyTag(status);
  if (standing) tags.push(standing);
  if (status && Number.isFinite(status.rtt)) tags.push(roundTripTag(status.rtt as number));
  return tags;
}

function isOwnSeat(slot: Slot): boolean {
  if (mpLobbyGuest()) return slot.mpPid !== null && slot.mpPid === lobbyRoster.mpOwnPid;
  return slot.type === 'human' && slot.side === match.localSide;
}

/** A host checks every guest's game before it counts. */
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

function readyTag(status: SeatStatus | null): Tag | null {
  if (!status || status.host) return null;
  return status.ready ? { text: 'READY', look: 'green' } : { text: 'NOT READY', look: 'dashed' };
}

function roundTripTag(rtt: number): Tag {
  const ms = Math.max(0, Math.min(LONGEST_MS, Math.round(rtt)));
  return {
    text: `${ms}ms`,
    look: ms < GOOD_MS ? 'green' : ms < FAIR_MS ? 'amber' : 'red',
    title: 'Round trip to the relay',
  };
}

/** What the roster knows of a seat; null for a computer, or for a guest that never said anything. */
export function mpSeatStatus(slot: Slot): SeatStatus | null {
  if (slot.type !== 'human') return null;
  if (slot.side !== 'player') return lobbyRoster.mpLobbyRoster.get(slot.mpPid ?? -1) ?? null;
  const host = lobbyRoster.mpLobbyRoster.get('host');
  return host ? { host: true, ready: true, rtt: host.rtt } : null;
}
