import { cosmeticRandom } from '../../world/random';
import type { Turn } from '../turn';
import { aiChatMood } from './balance';
import type { ChatKind } from './kinds';
import { MOOD_LINES, VOICES } from './lines/library';
import { type ChatContext, transcript } from './memory';

/** What a line is chosen and filled by: the event, and how things stand when the line is said. */
export interface LineContext extends ChatContext {
  /** The name of the side that is addressed. */
  name?: string;
  /** The speaker has destroyed far more than it has lost lately, or the reverse. */
  ahead?: boolean;
  behind?: boolean;
}

/** A wave is big from this many units on, and small with fewer than this many. */
const AI_CHAT_BIG_WAVE = 15;
const AI_CHAT_SMALL_WAVE = 8;

/** For each tag: whether a line that begins with it is true. */
const TAGS: Readonly<Record<string, (ctx: LineContext) => boolean | undefined>> = {
  home: ({ home }) => home,
  away: ({ home }) => home === false,
  again: ({ again }) => again,
  big: ({ n }) => n !== undefined && n >= AI_CHAT_BIG_WAVE,
  small: ({ n }) => n !== undefined && n < AI_CHAT_SMALL_WAVE,
  ground: ({ ground }) => ground,
  air: ({ air }) => air,
  proto: ({ proto }) => proto,
  ahead: ({ ahead }) => ahead,
  behind: ({ behind }) => behind,
  final: ({ final }) => final,
};

const TAG = /^\[([a-z]+)\] /;
const PLACEHOLDER = /\{(name|bld|unit|n|units~?|buildings|oil~?|rank|leader|goal|reason|where)\}/g;

/** No opponent repeats a line before this many others have been said. */
const LINES_BETWEEN = 60;

/**
 * A line of the opponent's voice that is true and was not said lately, still with its tag and placeholders. Null when
 * none is left: silence is better than repetition. The lines of its mood come first.
 */
export function aiChatLine(t: Turn, kind: ChatKind, ctx: LineContext): string | null {
  const mood = aiChatMood(t);
  const ofMood = mood && MOOD_LINES[t.personality]?.[mood][kind];
  return anyOf(ofMood ?? [], ctx) ?? anyOf(VOICES[t.personality]?.[kind] ?? [], ctx);
}

function anyOf(lines: readonly string[], ctx: LineContext): string | null {
  const recent = transcript.said.slice(-LINES_BETWEEN);
  const fresh = lines.filter((line) => aiChatIsTrue(line, ctx) && !recent.some((said) => said.line === line));
  return fresh[Math.floor(cosmeticRandom() * fresh.length)] ?? null;
}

/** Whether the tag of a line holds and everything that the line speaks of is known. */
export function aiChatIsTrue(line: string, ctx: LineContext): boolean {
  const tag = TAG.exec(line)?.[1];
  if (tag && !TAGS[tag]?.(ctx)) return false;
  return [...line.matchAll(PLACEHOLDER)].every(([, fact]) => factOf(fact, ctx) !== '');
}

/** The text to show. Nothing in a player's name is taken for a placeholder. */
export function aiChatFill(line: string, ctx: LineContext): string {
  return line.replace(TAG, '').replace(PLACEHOLDER, (_, fact) => factOf(fact, ctx));
}

function factOf(fact: string, ctx: LineContext): string {
  return String(ctx[fact as keyof LineContext] ?? '');
}
