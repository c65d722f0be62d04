import { match } from '../../../match/world/state';
import { BAD_NEWS } from '../../../match/world/tones';
import { mpSend } from '../../../multiplayer/line';
import { ROOM_CODE_LENGTH } from '../../../multiplayer/messages';
import { lobby, net } from '../../../multiplayer/net';
import { leaveRoom, mpConnect } from '../../../multiplayer/session/connection';
import type { LocalRelay, ServerStatus } from '../../desktop';
import { byId } from '../../ui/element';
import { showNotification } from '../../ui/toasts';
import { showFreshMap } from '../battlefield';
import { getLobbyName } from '../commander';
import { showMainLobby } from '../main-menu';
import { showMenuPanel } from '../menu-look';
import { resetRules } from '../rule-buttons';
import { updateServerIndicator } from '../server-browser';
import { setupMPSlots } from '../slot-table';
import { goOnline } from './joining';
import { mpSetConnState } from './screen';
import { mpSetLobbyStatus } from './status';

const REASON_LENGTH = 200;
const FAILURE_MS = 6000;

/** For the button HOST ONLINE. */
export function hostOnline(): void {
  if (goOnline()) openLobby('Reaching the online relay…');
}

/**
 * For HOST LAN: opens a lobby on this machine's relay. The desktop version starts that relay first; in a browser, the
 * relay must already be running.
 */
export async function hostGame(): Promise<void> {
  leaveRoom();
  const relay = globalThis.drovaneServer;
  if (relay) {
    const status = await startRelay(relay);
    if (!status) return;
    lobby.mpLanAddress = `${status.ip}:${status.wsPort}`;
  }
  openLobby('Starting the LAN server…');
}

/** Null when the relay doesn't start, for example because its port is taken. The player is then told why. */
async function startRelay(relay: LocalRelay): Promise<ServerStatus | null> {
  const menu = byId('lobby-main');
  mpSetLobbyStatus('Starting server...');
  // The menu is locked while the relay starts. Otherwise, a player could open another screen and be pulled back into a
  // lobby.
  menu.inert = true;
  const status = await relay.start().catch(() => null);
  menu.inert = false;
  updateServerIndicator(status);
  if (status?.running) return status;
  const reason = (status?.bindError ?? 'the server did not start.').slice(0, REASON_LENGTH);
  const text = `Could not host a LAN game: ${reason}`;
  mpSetLobbyStatus(text, 'red');
  showNotification(text, BAD_NEWS, FAILURE_MS);
  relay.stop().catch(() => {});
  return null;
}

function openLobby(detail: string): void {
  match.matchState = 'lobby';
  showMenuPanel('lobby-waiting');
  mpSetConnState('connecting', detail);
  resetRules();
  setupMPSlots();
  showFreshMap();
  mpConnect(() => {
    mpSend({ type: 'CREATE_ROOM', name: getLobbyName(), codeLength: ROOM_CODE_LENGTH });
  });
}

/** For RETRY: a host whose connection has failed leaves the lobby and opens a new one. */
export function mpRetryLobby(): void {
  const { isOnlineMode } = net;
  showMainLobby();
  if (isOnlineMode) hostOnline();
  else void hostGame();
}
