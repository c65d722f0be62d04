import { type SideKey, SLOT_COLORS } from '../../match/world/match-setup';
import { getSlot } from '../../match/world/seats';
import { byId, el } from '../ui/element';

/** How long a computer opponent's line stays, and how many fit. */
const AI_CHAT_SHOW_S = 5;
const AI_CHAT_MAX_ROWS = 3;

const APPEAR_S = 0.2;
const AI_CHAT_FADE_S = 1;

/** Makes the strip under the top bar in which everybody's lines appear, the newest below. */
export function mountChatFeed(): void {
  document.body.append(el('div', { id: 'ai-chat', class: 'match-ui', attrs: { role: 'log', 'aria-label': 'Chat' } }));
}

/** Shows a line that a side says, with the side's colour and name. */
export function aiChatShow(side: SideKey, text: string): void {
  aiChatAddRow(chatRow(side, text), AI_CHAT_SHOW_S, AI_CHAT_MAX_ROWS);
}

/** A row for the feed. Markup in `text` stays text, and right-to-left writing doesn't disturb the name. */
export function chatRow(side: SideKey, text: string): HTMLElement {
  const slot = getSlot(side);
  const colour = slot && SLOT_COLORS[slot.colorIdx];
  // In a sandbox, a side's name is its colour: the word is shown only once.
  const speaker = slot ? [...new Set([colour?.name, slot.name || 'AI'])].join(' ').trim() : side;
  const who = el('b', { class: 'ai-chat-who' }, `[${speaker}]`);
  who.style.color = colour?.hud ?? '#88ccff';
  return el('div', { class: 'ai-chat-row' }, who, el('bdi', {}, text));
}

/**
 * Shows a row for `seconds`. When there are more than `maxRows` rows of the same kind, the oldest of these is removed.
 * Players and computers have rows of different kinds, so computers never push out what a player has just written.
 */
export function aiChatAddRow(row: HTMLElement, seconds: number, maxRows: number): void {
  const feed = byId('ai-chat');
  const kin = [...feed.children].filter(({ className }) => className === row.className);
  for (const surplus of kin.slice(0, Math.max(0, kin.length + 1 - maxRows))) surplus.remove();
  feed.insertBefore(row, byId('mp-chat-box'));

  const life = seconds + AI_CHAT_FADE_S;
  const course = [
    { opacity: 0 },
    { opacity: 1, offset: APPEAR_S / life },
    { opacity: 1, offset: seconds / life },
    { opacity: 0 },
  ];
  row.animate(course, { duration: life * 1000, fill: 'forwards' });
  // Does nothing if the row was removed earlier.
  setTimeout(() => row.remove(), life * 1000);
}

/** Empties the feed for the next match. */
export function clearChatFeed(): void {
  for (const row of byId('ai-chat').querySelectorAll('.ai-chat-row')) row.remove();
}
