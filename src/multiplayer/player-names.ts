import type { SideKey } from '../match/world/match-setup';
import { getSlot } from '../match/world/seats';
import { NAME_MAX_CHARS } from '../relay/protocol';
import { readText } from './checks';

/** Characters of markup, and invisible ones, which can reverse a line or hide a name. */
const MISCHIEF = /[<>&"'\p{Cc}\p{Cf}]/gu;

/** A name that another machine has sent: without `MISCHIEF`, at most 20 characters, or `missing` if nothing is left. */
export function cleanName(sent: unknown, missing: string): string {
  return readText(sent).replace(MISCHIEF, '').trim().slice(0, NAME_MAX_CHARS) || missing;
}

/** A player's name for messages. It is cleaned, since another machine may have sent it. */
export function mpSideName(side: SideKey): string {
  return cleanName(getSlot(side)?.name, side === 'player' ? 'Host' : 'A player');
}
