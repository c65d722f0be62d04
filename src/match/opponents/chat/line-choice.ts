import { cosmeticRandom } from '../../world/random';
import type { Turn } from '../turn';
import { aiChatMood } from './balance';
import type { ChatKind } from './kinds';
import { MOOD_LINES, VOICES } from './lines/library';
import { type ChatContext, transcript } from './memory';

/** The facts by which a line is chosen and filled in: the event, and the situation when the line is said. */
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
 * A line in the opponent's voice that is true and wasn't said lately, still with its tag and placeholders. Lines for
 * its present mood come first. Null when no line is left: silence is better than repetition.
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

/** Whether a line's tag is true and the facts for all its placeholders are known. */
export function aiChatIsTrue(line: string, ctx: LineContext): boolean {
  const tag = TAG.exec(line)?.[1];
  if (tag && !TAGS[tag]?.(ctx)) return false;
  return [...line.matchAll(PLACEHOLDER)].every(([, fact]) => factOf(fact, ctx) !== '');
}

/** The text to show. Placeholders that are part of a player's name aren't filled in. */
export function aiChatFill(line: string, ctx: LineContext): string {
  return line.replace(TAG, '').replace(PLACEHOLDER, (_, fact) => factOf(fact, ctx));
}

function factOf(fact: string, ctx: LineContext): string {
  return String(ctx[fact as keyof LineContext] ?? '');
}
