import { mpSend } from '../../../multiplayer/line';
import { byId, el } from '../../ui/element';

/** Older lines are dropped. */
const LINES_KEPT = 200;

/** For the button SEND, and for Enter in the lobby's chat box. */
export function sendLobbyChat(event: Event): void {
  event.preventDefault();
  const box = byId<HTMLInputElement>('lobby-chat-input');
  const text = box.value.trim();
  // What can't be sent stays in the box; the strip above says why.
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

/** Empties the lobby's chat, so that no room shows the lines of the last one. */
export function clearLobbyChat(): void {
  byId('lobby-chat-messages').replaceChildren();
}
