import { NEVER } from '../../world/entity-fields';
import { type SeatKey, type SideKey, SLOT_COLORS } from '../../world/match-setup';
import { perMatch } from '../../world/per-match';
import { cosmeticRandom } from '../../world/random';
import { controlSideOf, getSlot } from '../../world/seats';
import { clock } from '../../world/state';
import { areAllies } from '../../world/teams';
import { opponents, type Turn } from '../turn';
import { aiChatHurter, aiChatOut } from './addressees';
import { aiChatFacts } from './facts';
import { aiChatIntent, aiChatSays, aiChatUnitWord, type ChatIntent, insultsBesides, isQuestion } from './intent';
import type { ChatKind } from './kinds';
import { hush } from './memory';
import { forbidsBanter } from './no-banter';
import { aiChatTypingS } from './speaking';

/** A line that a player has written, as the opponents understand it. */
interface HeardLine {
  text: string;
  intent: ChatIntent | 'repeat';
  /** The seat that wrote it, and the side that this seat plays. */
  from: SeatKey;
  side: SideKey;
  toAll: boolean;
}

/** An opponent that reads the line. */
interface Hearer {
  t: Turn;
  isAlly: boolean;
  /** The line calls this opponent by its name or by its colour. */
  isNamed: boolean;
}

/** Assumed lengths of an answer and of a reaction to an answer, in letters. They decide how long the typing takes. */
const ANSWER_LETTERS = 24;
const REACTION_LETTERS = 16;

/** Seconds for which all opponents are silent after a line that `forbidsBanter`. Waiting answers expire meanwhile. */
const AI_CHAT_HUSH_S = 60;

/** Lets the opponents read a line that a player has written; returns how many will answer. */
export function aiChatHeard(from: SeatKey, text: string, toAll: boolean): number {
  if (forbidsBanter(text)) {
    hush.until = clock.gameTime + AI_CHAT_HUSH_S;
    return 0;
  }
  const intent = aiChatIntent(text);
  const heardAs = catchRepeat(from, intent) ? 'repeat' : intent;
  const line: HeardLine = { text, intent: heardAs, from, side: controlSideOf(from), toAll };
  const hearers = hearersOf(line);
  takeOffence(line, hearers);

  const asker = takeQuestion(line, hearers);
  if (asker && isAnswer(line, hearers, asker)) {
    if (!isReady(asker)) return 0;
    answer(asker, 'heard_answer', line, aiChatTypingS(REACTION_LETTERS));
    return 1;
  }

  const answerers = chooseAnswerers(line, hearers);
  let delay = 0;
  for (const hearer of answerers) {
    delay += aiChatTypingS(ANSWER_LETTERS);
    answer(hearer, answerKind(line, hearer), line, delay);
  }
  return answerers.length;
}

// ---------------------------------------------------------------- the same thing, over and over

/** This many lines with the same meaning, within this many seconds, count as a repetition. */
const AI_CHAT_REPEAT_LINES = 3;
const AI_CHAT_REPEAT_S = 90;
/** Never counted as a repetition: what players say often, and lines without a common meaning. */
const AI_CHAT_NO_REPEAT: readonly ChatIntent[] = ['other', 'emote', 'gg', 'bye'];

/** What each player has meant lately, oldest first. */
const lately = perMatch(() => ({ meant: new Map<SeatKey, { intent: ChatIntent; at: number }[]>() }));

function catchRepeat(from: SeatKey, intent: ChatIntent): boolean {
  const now = clock.gameTime;
  const before = (lately.meant.get(from) ?? []).filter(({ at }) => now - at <= AI_CHAT_REPEAT_S);
  const latest = [...before, { intent, at: now }].slice(-AI_CHAT_REPEAT_LINES);
  const isRepeat =
    !AI_CHAT_NO_REPEAT.includes(intent) &&
    latest.length === AI_CHAT_REPEAT_LINES &&
    latest.every((meant) => meant.intent === intent);
  lately.meant.set(from, isRepeat ? [] : latest);
  return isRepeat;
}

// ---------------------------------------------------------------- who reads it

/** The opponents that read the line: all of them, or those of the sender's team. */
function hearersOf({ from, text, toAll }: HeardLine): Hearer[] {
  const hearers: Hearer[] = [];
  for (const t of opponents.aiStates.values()) {
    const isAlly = areAllies(t.side, from);
    if (t.side === from || aiChatOut(t) || !(toAll || isAlly)) continue;
    hearers.push({ t, isAlly, isNamed: isNamedIn(text.toLowerCase(), t.side) });
  }
  return hearers;
}

/** Shorter names are found in too many lines. */
const MIN_NAME_LETTERS = 3;

function isNamedIn(line: string, side: SeatKey): boolean {
  const slot = getSlot(side);
  if (!slot) return false;
  return [SLOT_COLORS[slot.colorIdx]?.name, slot.name].some((name) => name && holdsName(line, name.toLowerCase()));
}

function holdsName(line: string, name: string): boolean {
  if (name.length < MIN_NAME_LETTERS) return false;
  const literally = name.replace(/[^\w\s]/g, '\\$&');
  return new RegExp(`(?<![a-z0-9])${literally}(?![a-z0-9])`).test(line);
}

// ---------------------------------------------------------------- what they make of it

/** An insult is remembered for a while by every enemy that reads it. */
function takeOffence({ text, intent, side }: HeardLine, hearers: readonly Hearer[]): void {
  if (intent !== 'insult' && !(isQuestion(intent) && insultsBesides(intent, text))) return;
  for (const { t, isAlly } of hearers) if (!isAlly) t.chat.insultBy = { side, at: clock.gameTime };
}

/** A line within this many seconds of an opponent's question is taken as the answer to it. */
const AI_CHAT_ASK_WINDOW_S = 30;

/** The opponent whose question the line may answer. The question is closed now, even if the line doesn't answer it. */
function takeQuestion({ intent }: HeardLine, hearers: readonly Hearer[]): Hearer | null {
  if (intent === 'gg') return null;
  const askers = hearers.filter(({ t }) => clock.gameTime - t.chat.askedAt <= AI_CHAT_ASK_WINDOW_S);
  const asker = askers.find(({ isNamed }) => isNamed) ?? askers[0];
  if (!asker) return null;
  asker.t.chat.askedAt = NEVER;
  return asker;
}

/** Whether the line answers the asker: it asks nothing itself, and names no other opponent. */
function isAnswer({ intent }: HeardLine, hearers: readonly Hearer[], asker: Hearer): boolean {
  return !isQuestion(intent) && !hearers.some((hearer) => hearer.isNamed && hearer !== asker);
}

// ---------------------------------------------------------------- who answers

/** Seconds between two answers of one opponent; how likely it answers, and how likely when it is named. */
const AI_CHAT_HEARD_EVERY_S = 6;
const AI_CHAT_ANSWER_CHANCE = 0.85;
const AI_CHAT_ADDRESSED_CHANCE = 0.95;
/** The chance that an opponent that fights the sender is the first choice for an answer. */
const AI_CHAT_FIGHTER_ANSWERS = 0.6;
/** How likely a second enemy joins in: by default, and by what was said. */
const AI_CHAT_SECOND_CHANCE = 0.25;
const AI_CHAT_CHIME: { [intent in HeardLine['intent']]?: number } = {
  insult: 0.45,
  boast: 0.45,
  bot: 0.4,
  gg: 0.4,
  complain: 0.35,
  greet: 0.35,
  rematch: 0.35,
  threat: 0.3,
  peace: 0.3,
  surprise: 0.3,
  other: 0,
};

function chooseAnswerers(line: HeardLine, hearers: readonly Hearer[]): Hearer[] {
  const first = firstToAnswer(line, hearers);
  if (!first) return [];
  const answerers: Hearer[] = [];
  const chance = first.isNamed ? AI_CHAT_ADDRESSED_CHANCE : AI_CHAT_ANSWER_CHANCE;
  if (isReady(first) && cosmeticRandom() < chance) answerers.push(first);
  // No second opponent joins in when the line was for a team or named somebody.
  if (!line.toAll || first.isNamed) return answerers;
  const second = anyOf(hearers.filter((hearer) => hearer !== first && !hearer.isAlly && isReady(hearer)));
  if (second && cosmeticRandom() < (AI_CHAT_CHIME[line.intent] ?? AI_CHAT_SECOND_CHANCE)) answerers.push(second);
  return answerers;
}

/**
 * The opponent that is named; else, more often than not, one that fights the sender; else the one that has been silent
 * for longest.
 */
function firstToAnswer({ side, toAll }: HeardLine, hearers: readonly Hearer[]): Hearer | undefined {
  const named = hearers.find(({ isNamed }) => isNamed);
  if (named) return named;
  const addressed = hearers.filter(({ isAlly }) => isAlly !== toAll);
  const fighter = addressed.find(({ t }) => aiChatHurter(t) === side || t.strategy.directive?.focusSide === side);
  if (fighter && cosmeticRandom() < AI_CHAT_FIGHTER_ANSWERS) return fighter;
  const longestAgo = Math.min(...addressed.map(({ t }) => t.chat.heardAt));
  return anyOf(addressed.filter(({ t }) => t.chat.heardAt === longestAgo)) ?? hearers[0];
}

function isReady({ t }: Hearer): boolean {
  return clock.gameTime - t.chat.heardAt >= AI_CHAT_HEARD_EVERY_S;
}

function anyOf(hearers: readonly Hearer[]): Hearer | undefined {
  return hearers[Math.floor(cosmeticRandom() * hearers.length)];
}

// ---------------------------------------------------------------- the answer

/**
 * An enemy's answer depends on the kind of remark. Apart from `gg`, an ally only cares whether the line calls for help
 * or gives an order, even within a question.
 */
function answerKind({ intent, text }: HeardLine, { isAlly }: Hearer): ChatKind {
  if (!isAlly || intent === 'gg') return `heard_${intent}`;
  const says = (wish: 'help' | 'command') => intent === wish || (isQuestion(intent) && aiChatSays(wish, text));
  if (says('help')) return 'heard_ally_help';
  return says('command') ? 'heard_ally_command' : 'heard_ally';
}

/** Lets an opponent type an answer, in place of whatever else it was typing. */
function answer({ t }: Hearer, kind: ChatKind, { from, side, text, toAll }: HeardLine, delay: number): void {
  const { chat } = t;
  const now = clock.gameTime;
  const ctx = { ...aiChatFacts(t, side), unit: aiChatUnitWord(text), to: from, team: !toAll };
  chat.heardAt = now;
  chat.pending = chat.pending.filter(({ talk }) => !talk);
  chat.pending.push({ kind, ctx, at: now + delay, talk: true });
}
