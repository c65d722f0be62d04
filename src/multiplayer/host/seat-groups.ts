import type { SeatKey } from '../../match/world/match-setup';
import type { Slot } from '../../match/world/seats';
import { match } from '../../match/world/state';
import { teamKeyOf } from '../../match/world/teams';
import { hosting, shared } from '../net';
import type { SeatGroup, SeatMemory } from '../records/host';
import { mpSeatReveals } from './team-vision';

/** The guests that get the present tick, grouped by what they may know. */
export function mpSeatGroups(): SeatGroup[] {
  const members = new Map<string, SeatKey[]>();
  for (const slot of match.gameSlots) {
    if (!isListening(slot)) {
      // A seat that misses frames will need the whole world later.
      hosting.mpSeatKnown.delete(slot.side);
      continue;
    }
    const key = mpSeatReveals(slot.side) ? `reveal:${slot.side}` : teamKeyOf(slot);
    members.set(key, [...(members.get(key) ?? []), slot.side]);
  }
  return Array.from(members, ([key, sides]) => ({ sides, memory: memoryOf(sides), scouted: scoutedBy(key) }));
}

/** Guests that have dropped out get no frames, and neither do computer opponents that play for missing players. */
function isListening({ side, type, aiTakeover }: Slot): boolean {
  const isGuest = type === 'human' && side !== 'player';
  return isGuest && !aiTakeover && !shared.mpDisconnectGrace.has(side) && !hosting.mpCoPilotAway.has(side);
}

/** Only guests that have received the same frames share a memory. A changed group gets the whole world again. */
function memoryOf(sides: SeatKey[]): SeatMemory {
  const known = hosting.mpSeatKnown;
  const memory = known.get(sides[0]);
  const sharers = [...known.keys()].filter((side) => known.get(side) === memory);
  if (memory && sharers.length === sides.length && sides.every((side) => sharers.includes(side))) return memory;
  const fresh: SeatMemory = { held: new Map(), seq: 0, gone: new Set(), tech: null };
  for (const side of sides) known.set(side, fresh);
  return fresh;
}

function scoutedBy(key: string): SeatGroup['scouted'] {
  let scouted = hosting.mpScouted.get(key);
  if (!scouted) {
    scouted = new Map();
    hosting.mpScouted.set(key, scouted);
  }
  return scouted;
}
