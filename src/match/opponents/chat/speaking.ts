import { hooks } from '../../world/hooks';
import { cosmeticRandom } from '../../world/random';
import { match } from '../../world/state';
import { isPlayerSide } from '../../world/teams';
import { isBeaten } from '../defeat';
import { opponentOf, type Turn } from '../turn';
import { aiChatNameOf, aiChatOut } from './addressees';
import { aiChatTrade, outweighs } from './balance';
import { breakSilence } from './idle-talk';
import { CHAT_KINDS } from './kinds';
import { aiChatFill, aiChatLine, type LineContext } from './line-choice';
import { type ChatCandidate, hush, transcript } from './memory';
import { drop, pickCandidate } from './turn-taking';

const AI_CHAT_TICK_S = 0.5;

/** Lets one opponent speak when it has something to say. It considers that about twice a second. */
export function aiChatTick(t: Turn): void {
  const { chat, now } = t;
  if (now < chat.tickAt || now < hush.until) return;
  // The interval is random: otherwise the opponent in the first seat would always speak first.
  chat.tickAt = now + AI_CHAT_TICK_S * (0.5 + cosmeticRandom());

  if (isBeaten(t)) keepLastWords(t);
  else breakSilence(t);

  for (let candidate = pickCandidate(t); candidate; candidate = pickCandidate(t)) {
    const ctx = aboutNow(t, candidate);
    const line = aiChatLine(t, candidate.kind, ctx);
    drop(chat, candidate);
    if (line) {
      say(t, candidate, line, ctx);
      return;
    }
  }
}

function keepLastWords({ chat }: Turn): void {
  chat.pending = chat.pending.filter(({ kind }) => kind === 'last_words');
}

/** The facts of the event, and whether the speaker is ahead or behind by now. */
function aboutNow(t: Turn, { ctx }: ChatCandidate): LineContext {
  aiChatTrade(t);
  const { won, lost } = t.chat;
  return { ...ctx, name: aiChatNameOf(ctx.to), ahead: outweighs(won, lost), behind: outweighs(lost, won) };
}

// ---------------------------------------------------------------- saying it

/** After a line, an opponent is silent for a random time between these. */
const AI_CHAT_COOLDOWN_MIN_S = 25;
const AI_CHAT_COOLDOWN_MAX_S = 50;

function say(t: Turn, candidate: ChatCandidate, line: string, ctx: LineContext): void {
  const { side, chat, now } = t;
  const { kind } = candidate;
  transcript.said.push({ side, kind, line, at: now });
  chat.nextAt = now + AI_CHAT_COOLDOWN_MIN_S + cosmeticRandom() * (AI_CHAT_COOLDOWN_MAX_S - AI_CHAT_COOLDOWN_MIN_S);
  // Other events are out of date by now, but lines that are still being typed will be sent.
  chat.pending = chat.pending.filter(({ at, talk }) => talk && at > now);

  inviteReply(t, candidate);
  if (kind === 'chatter') chat.askedAt = now;
  if (CHAT_KINDS[kind].followUp) goOn(t, candidate);

  const text = aiChatFill(line, ctx);
  hooks.aiLog?.(side, `CHAT [${kind}] ${text}`);
  show(t, text, ctx.team ?? false);
}

/** A line for the team is shown on this machine only if its player belongs to that team. */
function show({ side }: Turn, text: string, toTeam: boolean): void {
  if (!toTeam || isPlayerSide(side)) hooks.aiChatShow?.(side, text);
  if (match.isMultiplayer) hooks.sendAiChat?.(side, text, toTeam);
}

// ---------------------------------------------------------------- what follows from it

const AI_CHAT_REPLY_DELAY_S = 4;
const AI_CHAT_REPLY_EVERY_S = 180;

/** Another opponent that was addressed may reply. There is no answer to a reply, so the exchange ends there. */
function inviteReply({ side, now }: Turn, { kind, ctx }: ChatCandidate): void {
  const other = ctx.to && CHAT_KINDS[kind].answerable && opponentOf(ctx.to);
  if (!other || aiChatOut(other) || now - other.chat.replyAt < AI_CHAT_REPLY_EVERY_S) return;
  other.chat.replyAt = now;
  other.chat.pending.push({ kind: 'reply', ctx: { to: side }, at: now + AI_CHAT_REPLY_DELAY_S, talk: true });
}

const AI_CHAT_FOLLOWUP_CHANCE = 0.15;
const AI_CHAT_FOLLOWUP_EVERY_S = 90;
const FOLLOWUP_LETTERS = 12;

/** Now and then a quick second line comes after the first. */
function goOn({ chat, now }: Turn, { ctx: { team } }: ChatCandidate): void {
  if (now - chat.followAt < AI_CHAT_FOLLOWUP_EVERY_S || cosmeticRandom() >= AI_CHAT_FOLLOWUP_CHANCE) return;
  chat.followAt = now;
  chat.pending.push({ kind: 'followup', ctx: { team }, at: now + aiChatTypingS(FOLLOWUP_LETTERS), talk: true });
}

/** A person's average reaction time, in seconds, and typing speed, in letters a second. */
const AI_CHAT_REACT_S = 1;
const AI_CHAT_TYPE_CPS = 14;

/** The seconds that a person would take to react and to type this many letters. */
export function aiChatTypingS(letters: number): number {
  return AI_CHAT_REACT_S * (0.6 + 0.8 * cosmeticRandom()) + letters / AI_CHAT_TYPE_CPS;
}
