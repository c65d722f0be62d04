import { getHumanSlots } from '../../../match/world/seats';
import { match } from '../../../match/world/state';
import type { ConnectionState } from '../../../multiplayer/hooks';
import { lobby, net } from '../../../multiplayer/net';
import { mpHostWireOk } from '../../../multiplayer/session/version-gate';
import { byId, setShown, setText } from '../../ui/element';
import { showMenuPanel } from '../menu-look';
import { mpSeatStatus, roundTripLook } from '../slot-tags';

const CONNECTION_LOOKS: Readonly<Record<ConnectionState, string>> = {
  connecting: 'amber',
  online: 'green',
  failed: 'red',
};

/** Takes a guest from the join panel into the lobby. */
export function showGuestLobby(): void {
  showMenuPanel('lobby-waiting');
}

// ---------------------------------------------------------------- the connection

/**
 * Shows the state of the connection, the room's code once there is one, and RETRY to a host whose connection has
 * failed.
 */
export function mpSetConnState(state: ConnectionState, detail = ''): void {
  const line = byId('lobby-conn-state');
  line.className = CONNECTION_LOOKS[state];
  setText(line, `● ${state.toUpperCase()}`);
  setText(byId('lobby-conn-detail'), detail);
  setShown(byId('lobby-retry-btn'), state === 'failed' && match.isHost);
  if (state !== 'online') showLobbyPing(null);

  const code = byId('lobby-room-code');
  const isComing = state === 'connecting' && !lobby.mpRoomCode;
  setText(code, lobby.mpRoomCode || (isComing ? 'CONNECTING...' : '----'));
  code.classList.toggle('coming', isComing);
  for (const id of ['lobby-copy-btn', 'lobby-invite-btn']) setShown(byId(id), lobby.mpRoomCode !== '');
  // The button may still show the code of the last room.
  if (!lobby.mpRoomCode) setText(byId('lobby-copy-btn'), 'COPY');
}

/** Shows the round trip to the relay in ms; null if it isn't known. */
export function showLobbyPing(rtt: number | null): void {
  const reading = byId('lobby-server-ping');
  setText(reading, rtt === null ? 'PING: --' : `PING: ${rtt}ms`);
  reading.className = rtt === null ? '' : roundTripLook(rtt);
}

// ---------------------------------------------------------------- who is there

/** Updates everything in the lobby that depends on the seats, and disables the host's settings for guests. */
export function paintLobby(): void {
  const isGuest = !match.isHost;
  const humans = getHumanSlots().length;
  const seats = humans + match.gameSlots.filter((slot) => slot.type === 'open').length;
  const isStarting = match.matchState === 'starting';
  byId('lobby-waiting').classList.toggle('guest', isGuest);
  byId<HTMLFieldSetElement>('lobby-settings').disabled = isGuest;
  // START GAME has sent the seats and the rules: the guests would never hear of a later change.
  for (const id of ['mp-slot-config', 'lobby-settings']) byId(id).inert = match.matchState !== 'lobby';
  setText(byId('lobby-cancel-btn'), isGuest ? 'LEAVE' : 'CANCEL');
  setText(byId('lobby-host-ip'), net.isOnlineMode ? 'ONLINE RELAY' : lobby.mpLanAddress);
  setText(byId('lobby-player-count'), `${humans}/${seats} PLAYERS`);
  showReadyLine(isGuest ? guestWaitText() : hostWaitText(humans));

  const ready = byId('lobby-ready-btn');
  setShown(ready, isGuest && mpHostWireOk() && isConnected());
  setText(ready, lobby.mpLobbyReady ? 'NOT READY' : 'READY');
  ready.classList.toggle('btn-primary', !lobby.mpLobbyReady);

  const start = byId<HTMLButtonElement>('lobby-start-btn');
  setShown(start, !isGuest && humans > 1);
  start.disabled = isStarting || !isConnected();
  setText(start, isStarting ? 'STARTING...' : 'START GAME');
}

function isConnected(): boolean {
  return net.mpWs?.isOpen() === true;
}

/** The footer's line: what the lobby waits for, or why the match can't start. */
export function showReadyLine(text: string): void {
  setText(byId('lobby-ready-line'), text);
}

/** What the host waits for. The host may start at any time, even if some guests aren't ready. */
function hostWaitText(humans: number): string {
  // The top of the lobby already shows the state of the connection.
  if (!isConnected()) return '';
  if (humans < 2) return 'Waiting for players to join…';
  const guests = match.gameSlots.slice(1).flatMap((slot) => mpSeatStatus(slot) ?? []);
  const ready = guests.filter((guest) => guest.ready).length;
  if (guests.length === 0) return '';
  if (ready === guests.length) return 'Everyone is ready.';
  return `${ready} of ${guests.length} ready — you can start anyway.`;
}

function guestWaitText(): string {
  const { mpHostWire, mpLobbySettingsSeen, mpOwnPid, mpLobbyReady } = lobby;
  if (mpHostWire === false) return 'Different game version — you cannot play in this lobby.';
  if (!isConnected()) return 'Leave, and join again with the room code.';
  if (mpHostWire === null) return 'Checking game version with the host…';
  const isSeated = getHumanSlots().some((slot) => slot.mpPid === mpOwnPid);
  if (mpLobbySettingsSeen && mpOwnPid !== null && !isSeated) return 'No free slot — waiting for the host to open one…';
  return mpLobbyReady ? 'Ready — waiting for the host to start…' : 'Waiting for the host to start…';
}
