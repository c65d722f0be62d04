import { cosmeticRandom } from '../../world/random';
import { opponents, type Turn } from '../turn';
import { aiChatPriority } from './candidates';
import { CHAT_KINDS } from './kinds';
import { type Chat, type ChatCandidate, lastSaid, transcript } from './memory';

/* Which opponent may speak now, and about what: if all of them always spoke, the chat would be noise. */

/** The chance that a remark is made at all, for the priorities 1 to 5. */
const AI_CHAT_CHANCE = [0.9, 0.75, 0.6, 0.45, 0.3];
/** For this many seconds, each line halves the chance of another line of its kind, by any opponent. */
const AI_CHAT_REPEAT_WINDOW_S = 300;

/** The most urgent remark allowed now, the newest among equals; null without one, or when chance is against it. */
export function pickCandidate(t: Turn): ChatCandidate | null {
  const { chat, now } = t;
  if (chat.pending.length === 0) return null;
  chat.pending = chat.pending.filter((candidate) => now - candidate.at <= lifetimeOf(candidate));

  let best: ChatCandidate | null = null;
  for (const candidate of chat.pending) {
    if (maySay(t, candidate) && (!best || isMoreUrgent(candidate, best))) best = candidate;
  }
  if (!best || best.talk || cosmeticRandom() < chanceOf(best, now)) return best;
  drop(chat, best);
  return null;
}

export function drop({ pending }: Chat, candidate: ChatCandidate): void {
  pending.splice(pending.indexOf(candidate), 1);
}

// ---------------------------------------------------------------- how long it stays worth saying

const AI_CHAT_CANDIDATE_TTL_S = 6;
const AI_CHAT_BIG_TTL_S = 25;
/** Longer than the longest `gap` in `maySay`: otherwise, many opponents might never mention a rival's fall. */
const LASTING_TTL_S = 45;

function lifetimeOf(candidate: ChatCandidate): number {
  if (CHAT_KINDS[candidate.kind].lasting) return LASTING_TTL_S;
  return candidate.talk || aiChatPriority(candidate) <= 2 ? AI_CHAT_BIG_TTL_S : AI_CHAT_CANDIDATE_TTL_S;
}

// ---------------------------------------------------------------- whether it may be said now

/** Seconds of silence between any two lines: this many, or this many for each opponent if that is more. */
const AI_CHAT_GLOBAL_GAP_S = 10;
const AI_CHAT_GAP_PER_AI = 4;

const AI_CHAT_KIND_COOLDOWN_S = 60;

function maySay({ side, chat, now }: Turn, { kind, at, talk }: ChatCandidate): boolean {
  if (now < at) return false;
  if (talk) return true;
  const { urgent, pauseSeconds = AI_CHAT_KIND_COOLDOWN_S } = CHAT_KINDS[kind];
  if (now - lastSaid(side, kind) < pauseSeconds) return false;
  if (urgent) return true;
  const gap = Math.max(AI_CHAT_GLOBAL_GAP_S, AI_CHAT_GAP_PER_AI * opponents.aiStates.size);
  return now >= chat.nextAt && now - lastSaid() >= gap;
}

function isMoreUrgent(a: ChatCandidate, b: ChatCandidate): boolean {
  return (aiChatPriority(a) - aiChatPriority(b) || b.at - a.at) < 0;
}

function chanceOf(candidate: ChatCandidate, now: number): number {
  const chance = AI_CHAT_CHANCE[aiChatPriority(candidate) - 1];
  const { urgent, lasting } = CHAT_KINDS[candidate.kind];
  return urgent || lasting ? chance : chance * 0.5 ** timesSaid(candidate, now);
}

function timesSaid({ kind }: ChatCandidate, now: number): number {
  return transcript.said.filter((line) => line.kind === kind && now - line.at < AI_CHAT_REPEAT_WINDOW_S).length;
}
