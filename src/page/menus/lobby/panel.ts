import { CHAT_MAX_CHARS } from '../../../multiplayer/messages';
import { mpToggleReady } from '../../../multiplayer/session/rooms';
import { sendStartGame } from '../../../multiplayer/session/start-handshake';
import { button } from '../../ui/controls';
import { el } from '../../ui/element';
import { battlefield } from '../battlefield';
import { showMainLobby } from '../main-menu';
import { workPanel } from '../menu-look';
import { ruleButtons } from '../rule-buttons';
import { sendLobbyChat } from './chat';
import { mpRetryLobby } from './hosting';
import { copyRoomCode, copyRoomInvite } from './invitation';

/**
 * The lobby, for the host and the guests. A guest's panel has the class `guest`, which hides the elements marked
 * `host-only` and shows those marked `guest-only`. Guests see the host's settings, but can't change them.
 */
export function lobbyPanel(): HTMLElement {
  return workPanel(
    'lobby-waiting',
    'Lobby',
    [
      button('CANCEL', showMainLobby, { id: 'lobby-cancel-btn', class: 'menu-back' }),
      el('h1', { class: 'title' }, 'MULTIPLAYER'),
      connectionStrip(),
    ],
    el(
      'div',
      { class: 'setup-columns' },
      commandersColumn(),
      el(
        'fieldset',
        { id: 'lobby-settings' },
        battlefield('-host'),
        el(
          'div',
          { class: 'setup-rules plate' },
          el('h2', { class: 'nameplate' }, 'Rules', el('span', { class: 'faint guest-only' }, "HOST'S SETTINGS")),
          ...ruleButtons('-host'),
        ),
      ),
    ),
    el(
      'footer',
      { class: 'menu-foot' },
      el('span', { id: 'lobby-ready-line', attrs: { role: 'status' } }),
      button('READY', mpToggleReady, { id: 'lobby-ready-btn', class: 'menu-start' }),
      button('START GAME', sendStartGame, { id: 'lobby-start-btn', class: 'menu-start', tone: 'primary' }),
    ),
  );
}

function connectionStrip(): HTMLElement {
  return el(
    'div',
    { class: 'lobby-strip plate' },
    el(
      'div',
      { class: 'lobby-room' },
      el('span', { class: 'faint' }, 'ROOM CODE'),
      el('strong', { id: 'lobby-room-code' }, '----'),
    ),
    button('COPY', () => void copyRoomCode(), { id: 'lobby-copy-btn' }),
    button('INVITE', () => void copyRoomInvite(), {
      id: 'lobby-invite-btn',
      title: 'Copy an invite with the room code (and, on LAN, the address to connect to)',
    }),
    el('span', { id: 'lobby-player-count' }),
    el(
      'div',
      { class: 'lobby-connection', attrs: { role: 'status' } },
      el('span', { id: 'lobby-host-ip' }),
      el('span', { id: 'lobby-conn-state' }),
      el('span', { id: 'lobby-server-ping' }),
      el('span', { id: 'lobby-conn-detail', class: 'soft' }),
    ),
    button('RETRY', mpRetryLobby, { id: 'lobby-retry-btn', tone: 'primary' }),
  );
}

function commandersColumn(): HTMLElement {
  return el(
    'div',
    { class: 'setup-commanders plate' },
    el('h2', { class: 'nameplate' }, 'Commanders'),
    el('div', { id: 'mp-slot-config' }),
    el('div', { id: 'lobby-chat-messages', class: 'recess', attrs: { role: 'log', 'aria-label': 'Chat' } }),
    el(
      'form',
      { class: 'field-line', on: { submit: sendLobbyChat } },
      el('input', {
        id: 'lobby-chat-input',
        class: 'field',
        attrs: { 'aria-label': 'Message', autocomplete: 'off' },
        props: { type: 'text', maxLength: CHAT_MAX_CHARS, placeholder: 'Type a message...' },
      }),
      el('button', { class: 'btn' }, 'SEND'),
    ),
  );
}
