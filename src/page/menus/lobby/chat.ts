import { mpSend } from '../../../multiplayer/line';
import { byId, el } from '../../ui/element';

/** Older lines are dropped. */
const LINES_KEPT = 200;

/** For the button SEND, and for Enter in the lobby's chat box. */
export function sendLobbyChat(event: Event): void {
  event.preventDefault();
  const box = byId<HTMLInputElement>('lobby-chat-input');
  const text = box.value.trim();
  // A text that can't be sent stays in the box. The top of the lobby shows the state of the connection.
  if (!text || !mpSend({ type: 'CHAT', text })) return;
  addLine('You', text, 'green');
  box.value = '';
}

/** Adds a line that another player has written. */
export function appendLobbyChat(name: string, text: string): void {
  addLine(name, text, 'blue');
}

function addLine(name: string, text: string, look: 'green' | 'blue'): void {
  const box = byId('lobby-chat-messages');
  box.append(el('div', {}, el('strong', { class: look }, `${name}: `), text));
  if (box.childElementCount > LINES_KEPT) box.firstElementChild?.remove();
  box.scrollTop = box.scrollHeight;
}

/** Empties the lobby's chat, so that a new room doesn't show the last room's lines. */
export function clearLobbyChat(): void {
  byId('lobby-chat-messages').replaceChildren();
}
