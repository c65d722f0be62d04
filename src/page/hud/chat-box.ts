import { aiChatHeard } from '../../match/opponents/chat/conversation';
import type { SeatKey } from '../../match/world/match-setup';
import { isSeatKey, ownSeat } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { areAllies } from '../../match/world/teams';
import { REFUSED } from '../../match/world/tones';
import { readText } from '../../multiplayer/checks';
import { mpSend } from '../../multiplayer/line';
import { CHAT_MAX_CHARS, type ChatMessage } from '../../multiplayer/messages';
import { byId, el, setText } from '../ui/element';
import { closeOverlay, isOverlayOpen, openOverlay } from '../ui/overlays';
import { showNotification } from '../ui/toasts';
import { aiChatAddRow, chatRow } from './chat-feed';

/** How many seconds a player's line stays, and how many such lines fit. Both are more than for computers. */
const MP_CHAT_SHOW_S = 10;
const MP_CHAT_MAX_ROWS = 6;

const TO_TEAM = 'TEAM:';
const TO_ALL = 'ALL:';

/** Adds the chat's text field below the feed, hidden at first. */
export function mountChatBox(): void {
  const input = el('input', {
    id: 'mp-chat-input',
    class: 'field',
    attrs: { autocomplete: 'off', spellcheck: 'false', 'aria-labelledby': 'mp-chat-scope' },
    props: { maxLength: CHAT_MAX_CHARS },
    // When the field loses the focus, it closes but keeps a half-written text.
    on: { keydown: typeChat, blur: mpChatClose },
  });
  byId('ai-chat').append(el('div', { id: 'mp-chat-box' }, el('b', { id: 'mp-chat-scope' }), input));
}

/** Whether the chat box is open and has the keyboard. */
export function mpChatIsOpen(): boolean {
  return isOverlayOpen(byId('mp-chat-box'));
}

/** Whether there is somebody to write to: only in a running multiplayer match. */
export function mpChatAvailable(): boolean {
  return match.isMultiplayer && clock.gameRunning;
}

/** Opens the chat box to the player's own team, or to everyone. A player without a team always writes to everyone. */
export function mpChatOpen(toAll: boolean): void {
  setText(byId('mp-chat-scope'), toAll || !hasTeam() ? TO_ALL : TO_TEAM);
  byId('ai-chat').classList.add('typing');
  openOverlay(byId('mp-chat-box'));
}

function hasTeam(): boolean {
  const own = ownSeat();
  return match.gameSlots.some(
    ({ side, type }) => side !== own && (type === 'human' || type === 'ai') && areAllies(side, own),
  );
}

/** Closes the chat box if it is open. */
export function mpChatClose(): void {
  closeOverlay(byId('mp-chat-box'));
  byId('ai-chat').classList.remove('typing');
}

/** The game mustn't react to keys that are typed here, not even to the one that closes the chat. */
function typeChat(event: KeyboardEvent): void {
  event.stopPropagation();
  // In some languages, Enter first confirms a word that is being composed.
  if (event.isComposing || !['Enter', 'Escape'].includes(event.key)) return;
  event.preventDefault();
  const input = byId<HTMLInputElement>('mp-chat-input');
  const text = input.value.trim();
  const isSaid = event.key === 'Escape' || !text || sendChat(text, byId('mp-chat-scope').textContent === TO_TEAM);
  if (isSaid) input.value = '';
  mpChatClose();
}

/** Returns false when the text reaches nobody. A host without a connection can still talk to the computer opponents. */
function sendChat(text: string, toTeam: boolean): boolean {
  const isSent = mpSend({ type: 'CHAT', text, to: toTeam ? 'team' : undefined });
  if (!isSent && !match.isHost) {
    showNotification('No connection — your message was not sent', REFUSED);
    return false;
  }
  const own = ownSeat();
  if (!isSeatKey(own)) return true;
  showChat(own, text, toTeam);
  tellOpponents(own, text, toTeam);
  return true;
}

/** Another player has written something. A host's computer opponents read it too. */
export function mpChatReceive(message: ChatMessage): void {
  const { fromSide, aiOnly } = message;
  const text = readText(message.text).slice(0, CHAT_MAX_CHARS);
  const toTeam = message.team === true;
  if (!isSeatKey(fromSide) || !text) return;
  // With `aiOnly`, another team writes to its computer allies, which run on this host. The host's player mustn't see
  // the text.
  if (!aiOnly) showChat(fromSide, text, toTeam);
  tellOpponents(fromSide, text, toTeam);
}

function showChat(from: SeatKey, text: string, toTeam: boolean): void {
  const row = chatRow(from, text);
  row.classList.add('mp-chat-row');
  if (toTeam) row.prepend('TEAM');
  aiChatAddRow(row, MP_CHAT_SHOW_S, MP_CHAT_MAX_ROWS);
}

/** Computer opponents run on the host's machine only. */
function tellOpponents(from: SeatKey, text: string, toTeam: boolean): void {
  if (match.isHost) aiChatHeard(from, text, !toTeam);
}
