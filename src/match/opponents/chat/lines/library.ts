import type { PersonalityKey } from '../../../world/personalities';
import type { ChatKind } from '../kinds';
import { AGGRESSIVE } from './aggressive';
import { CALM, CALM_MOODS } from './calm';
import { DEFENSIVE } from './defensive';
import { EXTREME } from './extreme';
import { NEWBIE } from './newbie';
import { NORMAL } from './normal';
import { TECHER } from './techer';

/**
 * What a voice can say, by kind of remark. A line may begin with a tag in square brackets, a condition for saying it,
 * and may contain placeholders in braces; `line-choice` defines both. A voice without lines of a kind never makes that
 * remark.
 */
export type ChatLines = { readonly [kind in ChatKind]?: readonly string[] };

export type Mood = 'confident' | 'pressed' | 'desperate';

/** The lines of each personality. An evolving opponent speaks with the voice of its present personality. */
export const VOICES: { readonly [voice in PersonalityKey]?: ChatLines } = {
  newbie: NEWBIE,
  normal: NORMAL,
  aggressive: AGGRESSIVE,
  defensive: DEFENSIVE,
  calm: CALM,
  techer: TECHER,
  extreme: EXTREME,
};

/** Lines that a voice prefers while the opponent is in a certain mood. */
export const MOOD_LINES: { readonly [voice in PersonalityKey]?: Readonly<Record<Mood, ChatLines>> } = {
  calm: CALM_MOODS,
};
