import { match } from '../../../match/world/state';
import { GAME_VERSION } from '../../../match/world/version';
import { mpSend } from '../../../multiplayer/line';
import { ROOM_CODE_LENGTH } from '../../../multiplayer/messages';
import { net } from '../../../multiplayer/net';
import { leaveRoom, mpConnect, mpWarmOnlineRelay } from '../../../multiplayer/session/connection';
import { mpExtractRoomCode } from '../../../multiplayer/session/rooms';
import { button } from '../../ui/controls';
import { byId, el } from '../../ui/element';
import { getLobbyName } from '../commander';
import { showMainLobby } from '../main-menu';
import { showMenuPanel, workPanel } from '../menu-look';
import { mpSetLobbyStatus } from './status';

/** Relays of older hosts on the local network give out codes of four letters. */
const CODE_LENGTHS = [ROOM_CODE_LENGTH, 4];

export function joinPanel(): HTMLElement {
  return workPanel(
    'lobby-joining',
    'Join a match',
    [button('BACK', showMainLobby, { class: 'menu-back' }), el('h1', { class: 'title' }, 'JOIN A MATCH')],
    el(
      'form',
      { class: 'join-room plate', on: { submit: doJoinRoom } },
      el('label', { class: 'nameplate', attrs: { for: 'lobby-code-input' } }, 'Enter Room Code'),
      el('input', {
        id: 'lobby-code-input',
        class: 'field',
        attrs: { autocomplete: 'off', spellcheck: 'false' },
        props: { type: 'text', maxLength: ROOM_CODE_LENGTH, placeholder: 'XXXXXX' },
        on: { input: keepToCode, paste: pasteRoomCode },
      }),
      el('button', { class: 'btn btn-primary' }, 'JOIN GAME'),
      el('p', { id: 'lobby-join-status', class: 'menu-status', attrs: { role: 'status' } }),
    ),
  );
}

/** Points the next connection at the online relay; returns false if the player has set no address for it. */
export function goOnline(): boolean {
  if (!net.onlineWsUrl) {
    mpSetLobbyStatus('No online server is set: enter its address under OPTIONS.', 'red');
    return false;
  }
  leaveRoom();
  net.isOnlineMode = true;
  net.activeWsUrl = net.onlineWsUrl;
  mpWarmOnlineRelay();
  return true;
}

/**
 * For JOIN ONLINE. Opens the join panel before there is a connection, since the online relay may take a while to start.
 */
export function joinOnline(): void {
  if (!goOnline()) return;
  openJoinPanel();
  mpSetLobbyStatus('Connecting to online server...');
  mpConnect(() => mpSetLobbyStatus('Connected — enter room code', 'green'));
}

/** Shows the join panel with an empty box for the code. */
export function openJoinPanel(): void {
  match.matchState = 'lobby';
  showMenuPanel('lobby-joining');
  const box = byId<HTMLInputElement>('lobby-code-input');
  box.value = '';
  box.focus();
}

function keepToCode({ target }: Event): void {
  const box = target as HTMLInputElement;
  box.value = box.value.toUpperCase().replace(/[^A-Z0-9]/g, '');
}

/** Reads a pasted invitation as a whole, before the box cuts it to the length of a code. */
function pasteRoomCode(event: ClipboardEvent): void {
  const text = event.clipboardData?.getData('text/plain');
  if (!text) return;
  event.preventDefault();
  byId<HTMLInputElement>('lobby-code-input').value = mpExtractRoomCode(text);
}

/** For JOIN GAME: joins the room whose code was typed. */
function doJoinRoom(event: Event): void {
  event.preventDefault();
  const code = mpExtractRoomCode(byId<HTMLInputElement>('lobby-code-input').value);
  if (!CODE_LENGTHS.includes(code.length)) {
    mpSetLobbyStatus('Enter the 6-letter room code.', 'red');
    return;
  }
  mpConnect(() => {
    mpSend({ type: 'JOIN_ROOM', code, name: getLobbyName(), version: GAME_VERSION });
  });
}
