import type { SideKey } from '../match/world/match-setup';
import { getSlot } from '../match/world/seats';
import { NAME_MAX_CHARS } from '../relay/protocol';
import { readText } from './checks';

/** Characters of markup, and invisible ones, which can reverse a line or hide a name. */
const MISCHIEF = /[<>&"'\p{Cc}\p{Cf}]/gu;

/** A name that came from somebody else: without mischief, at most 20 characters, and `missing` where there is none. */
export function cleanName(sent: unknown, missing: string): string {
  return readText(sent).replace(MISCHIEF, '').trim().slice(0, NAME_MAX_CHARS) || missing;
}

/** How messages name a player: by the name of the seat, which somebody else may have written. */
export function mpSideName(side: SideKey): string {
  return cleanName(getSlot(side)?.name, side === 'player' ? 'Host' : 'A player');
}
