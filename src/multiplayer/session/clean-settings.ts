import { SLOT_BASES, SLOT_COLORS, SLOT_SIDES, TEAMS } from '../../match/world/match-setup';
import { knownPersonality } from '../../match/world/personalities';
import { isSeatKey, type Slot } from '../../match/world/seats';
import { isRecord } from '../../match/world/unchecked';
import { readWhole } from '../checks';
import { cleanName } from '../player-names';

/** A slot that a host sent, with every invalid value replaced. */
export function mpCleanSlot(
  raw: unknown,
  current: Pick<Slot, 'colorIdx'>,
): Pick<Slot, 'type' | 'team' | 'colorIdx' | 'name' | 'personality' | 'coOf' | 'mpPid'> {
  const sent = isRecord(raw) ? raw : {};
  const colours = [sent.colorIdx, current.colorIdx, 0];
  return {
    type: oneOf(['human', 'ai', 'open', 'closed'], sent.type, 'closed'),
    team: isWholeBelow(sent.team, TEAMS + 1) ? sent.team : 0,
    colorIdx: colours.find((colour): colour is number => isWholeBelow(colour, SLOT_COLORS.length)) ?? 0,
    name: cleanName(sent.name, ''),
    personality: knownPersonality(sent.personality),
    coOf: isSeatKey(sent.coOf) ? sent.coOf : null,
    mpPid: readWhole(sent.pid),
  };
}

/** The host's picks of start positions, without the invalid ones. */
export function mpCleanSpawns(raw: unknown): Record<number, number> {
  const picks: Record<number, number> = {};
  if (!isRecord(raw)) return picks;
  for (const idx of SLOT_SIDES.keys()) {
    const position = Object.hasOwn(raw, String(idx)) ? raw[String(idx)] : undefined;
    if (isWholeBelow(position, SLOT_BASES.length)) picks[idx] = position;
  }
  return picks;
}

/** `sent` if it is one of the choices, else `otherwise`. */
export function oneOf<T>(choices: readonly T[], sent: unknown, otherwise: T): T {
  return choices.includes(sent as T) ? (sent as T) : otherwise;
}

/** The value of a JSON text; null if the text isn't valid. */
export function readJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

function isWholeBelow(value: unknown, limit: number): value is number {
  return Number.isInteger(value) && (value as number) >= 0 && (value as number) < limit;
}
