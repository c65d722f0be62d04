import type { Turn } from '../turn';
import type { Mood } from './lines/library';

/*
 * What an opponent has destroyed and lost lately, as values in oil. These values and the pressure on its base decide
 * its mood.
 */

const AI_CHAT_BALANCE_HALF_S = 180;

/** The desperation, 0 to 1, from which an opponent feels pressed, and from which it feels desperate. */
const AI_CHAT_MOOD_PRESSED = 0.25;
const AI_CHAT_MOOD_DESPERATE = 0.6;
const AI_CHAT_MOOD_WIN_V = 2500;
const AI_CHAT_MOOD_HURT_V = 4000;

/** One value outweighs another if it is at least this much oil, and more than this many times the other. */
const CLEAR_VALUE = 1500;
const CLEAR_MARGIN = 1.5;

/** Lets the balance fade, then adds what the opponent has just destroyed or lost. */
export function aiChatTrade({ chat, now }: Turn, won = 0, lost = 0): void {
  const kept = 0.5 ** ((now - chat.balAt) / AI_CHAT_BALANCE_HALF_S);
  chat.won = chat.won * kept + won;
  chat.lost = chat.lost * kept + lost;
  chat.balAt = now;
}

export function aiChatMood(t: Turn): Mood | null {
  const { calmDesp } = t.calm;
  if (calmDesp >= AI_CHAT_MOOD_DESPERATE) return 'desperate';
  if (calmDesp >= AI_CHAT_MOOD_PRESSED) return 'pressed';
  aiChatTrade(t);
  const { won, lost } = t.chat;
  if (lost >= AI_CHAT_MOOD_HURT_V && lost > won) return 'pressed';
  return won >= AI_CHAT_MOOD_WIN_V && won >= 2 * lost ? 'confident' : null;
}

/** Whether the first of two values clearly outweighs the second. */
export function outweighs(value: number, other: number): boolean {
  return value >= CLEAR_VALUE && value > CLEAR_MARGIN * other;
}
