import type { Turn } from '../turn';
import { aiChatFocus, aiChatRival, aiChatTopFoe } from './addressees';
import { aiChatMood } from './balance';
import { aiChatEvent } from './candidates';
import { lastSaid } from './memory';

/* What an opponent says although nothing has happened. */

const AI_CHAT_GREET_AT_S = 20;

/** How long an opponent must have been silent to taunt, and how often it considers that. */
const AI_CHAT_TAUNT_QUIET_S = 180;
const AI_CHAT_TAUNT_EVERY_S = 60;

/** How long an opponent must have been silent to think aloud, how often it may, and from which match second on. */
const AI_CHAT_MUSE_QUIET_S = 75;
const AI_CHAT_MUSE_EVERY_S = 40;
const AI_CHAT_MUSE_FROM_S = 50;

/** With a player among the enemies, every third thought becomes a question to that player. */
const AI_CHAT_CHATTER_EVERY = 3;

export function breakSilence(t: Turn): void {
  const { side, chat, now } = t;
  const silentSeconds = now - lastSaid(side);
  if (!chat.greeted && now >= AI_CHAT_GREET_AT_S) {
    chat.greeted = true;
    aiChatEvent(side, 'match_start', { to: aiChatRival(t) });
  }
  if (silentSeconds >= AI_CHAT_TAUNT_QUIET_S && now >= chat.tauntAt) {
    chat.tauntAt = now + AI_CHAT_TAUNT_EVERY_S;
    if (aiChatMood(t) === 'confident') taunt(t);
  }
  if (silentSeconds >= AI_CHAT_MUSE_QUIET_S && now >= chat.museAt && now >= AI_CHAT_MUSE_FROM_S) {
    chat.museAt = now + AI_CHAT_MUSE_EVERY_S;
    thinkAloud(t);
  }
}

function taunt(t: Turn): void {
  aiChatEvent(t.side, 'taunt', { to: aiChatTopFoe(t) ?? aiChatFocus(t) });
}

function thinkAloud(t: Turn): void {
  const { side, chat } = t;
  const player = aiChatTopFoe(t);
  if (aiChatMood(t) === 'confident') taunt(t);
  else if (player && ++chat.museN % AI_CHAT_CHATTER_EVERY === 0) aiChatEvent(side, 'chatter', { to: player });
  else aiChatEvent(side, 'musing');
}
