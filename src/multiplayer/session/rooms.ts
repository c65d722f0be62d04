import { hooks } from '../../match/world/hooks';
import { getHumanSlots, type Slot } from '../../match/world/seats';
import { resolveSpawnAssignments } from '../../match/world/start-positions';
import { match } from '../../match/world/state';
import { ADDED, MISSING } from '../../match/world/tones';
import { isRecord } from '../../match/world/unchecked';
import { MAX_PLAYERS } from '../../relay/protocol';
import { readText, readWhole } from '../checks';
import { machine, page } from '../hooks';
import { mpSend } from '../line';
import { type Received, ROOM_CODE_LENGTH } from '../messages';
import { lobby, net, starting } from '../net';
import { cleanName } from '../player-names';
import { mpAssignCoPilot } from './co-pilot';
import { mpLobbyEnded } from './connection';
import { sendLobbySettings } from './lobby-settings';
import { mpNoteSeatToken } from './reconnection';
import { mpStartAborted } from './start-handshake';
import { mpHostWireOk, mpSendVersionCheck, noteJoinVersion } from './version-gate';

/** The least time between two reports of a guest's round trip. */
const STATUS_EVERY_MS = 5000;
/** Changes of the seats within this time are shown together, since each may need a new map. */
const ROSTER_DELAY_MS = 250;
/** Changes of the host's round trip below this aren't sent to the guests. */
const RTT_STEP_MS = 10;
const LONGEST_RTT_MS = 9999;

/** Finds the room's code in an invitation. */
const INVITED_CODE = /ROOM CODE\W*([A-Z0-9]{4,6})\b/;

const NEWS_MS = 3000;

/**
 * Whether this machine hosts a lobby. `isHost` alone doesn't tell: until the relay has answered, it is also true on a
 * machine that joins another lobby.
 */
export function mpLobbyHost(): boolean {
  return match.isHost && match.matchState === 'lobby' && lobby.mpRoomCode !== '';
}

/** Whether this machine sits in somebody else's lobby. It has no side yet, and finds its seat by its lobby id. */
export function mpLobbyGuest(): boolean {
  return !match.isHost && match.matchState === 'lobby';
}

// ---------------------------------------------------------------- the relay's word

/** The relay has created this host's room. */
export function onRoomCreated(message: Received<'ROOM_CREATED'>): void {
  match.isHost = true;
  match.localSide = 'player';
  match.mpNetSide = null;
  net.mpRelayMask = message.frameMask === true;
  enterRoom(message);
}

/** This machine has entered somebody else's lobby as a guest. */
export function onJoinedRoom(message: Received<'JOINED_ROOM'>): void {
  match.isHost = false;
  match.mpAllowCheats = false;
  match.mpSharedControl = false;
  mpAssignCoPilot();
  lobby.mpHostWire = null;
  lobby.mpOwnPid = readWhole(message.pid);
  lobby.mpOpponentName = cleanName(message.hostName, 'Host');
  page.showGuestLobby?.();
  page.paintRules?.();
  enterRoom(message);
  hooks.playUI?.('alert');
}

function enterRoom(message: Received<'ROOM_CREATED' | 'JOINED_ROOM'>): void {
  lobby.mpRoomCode = readText(message.code).slice(0, ROOM_CODE_LENGTH);
  page.clearLobbyChat?.();
  mpResetLobbyStatus();
  mpNoteSeatToken(message);
  page.mpSetConnState?.('online');
  page.refreshLobby?.();
}

/** The relay refuses to let this guest into a room, or has no seat for it when the match starts. */
export function onJoinError({ reason }: Received<'JOIN_ERROR'>): void {
  if (mpLobbyGuest()) mpLobbyEnded(readText(reason));
  else page.mpSetLobbyStatus?.(readText(reason), 'red');
}

/** A guest has come into this host's lobby: it gets the first open seat. Without one, it is removed again. */
export function onPlayerJoined(message: Received<'PLAYER_JOINED'>): void {
  const name = cleanName(message.name, 'Player');
  const pid = readWhole(message.pid);
  const seat = match.gameSlots.find((slot) => slot.type === 'open');
  if (seat) {
    lobby.mpOpponentName = name;
    Object.assign(seat, { type: 'human', name, mpPid: pid });
    mpAssignCoPilot(seat);
    noteJoinVersion(seat, name, message.version);
  } else if (pid !== null) mpSend({ type: 'KICK', pid, reason: 'The lobby is full.' });
  queueSeats();
  hooks.showNotification?.(`${name} joined the lobby`, ADDED, NEWS_MS);
  hooks.playUI?.('alert');
}

/** A guest has left this host's lobby: its seat is open again. */
export function onPlayerLeft(message: Received<'PLAYER_LEFT'>): void {
  const name = cleanName(message.name, 'Player');
  const pid = readWhole(message.pid);
  const seat = guestSeat(pid);
  if (pid !== null) lobby.mpLobbyRoster.delete(pid);
  if (seat) {
    if (match.matchState === 'starting') starting.mpStartGone.set(seat.side, name);
    Object.assign(seat, { type: 'open', name: '', mpPid: null });
    mpAssignCoPilot();
    queueSeats();
  }
  hooks.showNotification?.(`${name} ${message.kicked ? 'was removed from' : 'left'} the lobby`, MISSING, NEWS_MS);
  if (match.matchState !== 'starting') return;
  // The relay also counts guests who found no seat.
  const remaining = readWhole(message.remaining) ?? getHumanSlots().length;
  if (remaining < 2) mpStartAborted(`${name} left — nobody to start the match with.`);
}

/** Somebody has come or gone: everybody is shown the new seats with the next roster. */
function queueSeats(): void {
  lobby.mpSeatsChanged = true;
  mpQueueRoster();
}

/** Gives every player a start position, shows the guests the current seats, and asks the guests for their versions. */
function showSeats(): void {
  lobby.mpSeatsChanged = false;
  resolveSpawnAssignments();
  page.refreshSpawnMarkers?.();
  sendLobbySettings();
  mpSendVersionCheck();
}

/** The lobby was closed, or this guest was removed from it. */
export function onRoomClosed({ type, reason }: Received<'ROOM_CLOSED' | 'KICKED'>): void {
  const usual = type === 'KICKED' ? 'You were removed from the lobby' : 'The host left — lobby closed';
  mpLobbyEnded(readText(reason) || usual);
}

/** Asks the relay to remove a guest from this host's lobby. Its `PLAYER_LEFT` then frees the seat. */
export function mpKickSlot(idx: number): void {
  const slot = match.gameSlots[idx];
  if (mpLobbyHost() && slot?.mpPid != null && guestSeat(slot.mpPid)) mpSend({ type: 'KICK', pid: slot.mpPid });
}

/** The seat of the guest with this lobby id. Names can't be used for this: two guests may have the same. */
export function guestSeat(pid: unknown): Slot | undefined {
  if (typeof pid !== 'number') return undefined;
  return match.gameSlots.find((slot) => slot.type === 'human' && slot.side !== 'player' && slot.mpPid === pid);
}

// ---------------------------------------------------------------- who is ready

/** The button READY or NOT READY. */
export function mpToggleReady(): void {
  if (!mpLobbyGuest() || !mpHostWireOk()) return;
  lobby.mpLobbyReady = !lobby.mpLobbyReady;
  mpSendLobbyStatus();
  page.refreshLobby?.();
}

/** Sends this guest's status to the host. */
export function mpSendLobbyStatus(): void {
  if (!mpLobbyGuest() || lobby.mpOwnPid === null) return;
  const own = { ready: lobby.mpLobbyReady, rtt: lobby.mpLobbyRtt };
  lobby.mpLobbyStatusAt = machine.wallClock();
  lobby.mpLobbyRoster.set(lobby.mpOwnPid, own);
  mpSend({ type: 'LOBBY_STATUS', ...own });
}

export function onLobbyStatus({ pid, ready, rtt }: Received<'LOBBY_STATUS'>): void {
  if (!mpLobbyHost() || !guestSeat(pid)) return;
  lobby.mpLobbyRoster.set(pid as number, { ready: ready === true, rtt: readRtt(rtt) });
  mpQueueRoster();
}

/**
 * Redraws this host's lobby and sends everybody's status to the guests, once for all changes within `ROSTER_DELAY_MS`.
 */
export function mpQueueRoster(): void {
  if (!mpLobbyHost() || net.mpRosterTimer) return;
  net.mpRosterTimer = machine.after(ROSTER_DELAY_MS, () => {
    net.mpRosterTimer = null;
    if (mpLobbyHost()) showRoster();
  });
}

function showRoster(): void {
  if (lobby.mpSeatsChanged) showSeats();
  page.refreshLobby?.();
  const seats = getHumanSlots().flatMap(({ mpPid: pid }) => {
    const status = pid !== null && lobby.mpLobbyRoster.get(pid);
    return status ? [{ pid, ...status }] : [];
  });
  mpSend({ type: 'LOBBY_ROSTER', seats, hostRtt: lobby.mpLobbyRtt });
}

export function onLobbyRoster({ seats, hostRtt }: Received<'LOBBY_ROSTER'>): void {
  if (!mpLobbyGuest()) return;
  const roster = lobby.mpLobbyRoster;
  const own = roster.get(lobby.mpOwnPid ?? -1);
  roster.clear();
  for (const seat of Array.isArray(seats) ? seats.slice(0, MAX_PLAYERS) : []) {
    const pid = isRecord(seat) ? readWhole(seat.pid) : null;
    if (pid !== null) roster.set(pid, { ready: seat.ready === true, rtt: readRtt(seat.rtt) });
  }
  const rtt = readRtt(hostRtt);
  if (rtt !== null) roster.set('host', { ready: true, rtt });
  // What the host knows of this guest may be a moment old.
  if (own) roster.set(lobby.mpOwnPid!, own);
  page.refreshLobby?.();
}

/** This machine's round trip to the relay was measured in the lobby, in ms. */
export function noteLobbyRtt(rtt: number): void {
  lobby.mpLobbyRtt = readRtt(rtt);
  if (mpLobbyHost()) showOwnRtt();
  else if (mpHostWireOk() && machine.wallClock() - lobby.mpLobbyStatusAt >= STATUS_EVERY_MS) {
    mpSendLobbyStatus();
    page.refreshLobby?.();
  }
}

function showOwnRtt(): void {
  const rtt = lobby.mpLobbyRtt;
  const before = lobby.mpLobbyRoster.get('host')?.rtt ?? Number.NEGATIVE_INFINITY;
  lobby.mpLobbyRoster.set('host', { ready: true, rtt });
  if (Math.abs((rtt ?? 0) - before) >= RTT_STEP_MS) mpQueueRoster();
}

/** A round trip in whole ms; null if the value isn't valid. */
function readRtt(sent: unknown): number | null {
  return Number.isFinite(sent) && (sent as number) >= 0 ? Math.min(LONGEST_RTT_MS, Math.round(sent as number)) : null;
}

/** Forgets who was ready, and how everybody's connection was. */
function mpResetLobbyStatus(): void {
  net.mpRosterTimer?.cancel();
  net.mpRosterTimer = null;
  lobby.mpLobbyReady = false;
  lobby.mpLobbyRoster.clear();
  lobby.mpLobbyRtt = null;
  lobby.mpLobbyStatusAt = 0;
  lobby.mpLobbySettingsSeen = false;
}

// ---------------------------------------------------------------- the room's code

/** Finds the room code in a text; at most six characters. */
export function mpExtractRoomCode(text: string): string {
  const capitals = text.toUpperCase();
  return INVITED_CODE.exec(capitals)?.[1] ?? capitals.replace(/[^A-Z0-9]/g, '').slice(0, ROOM_CODE_LENGTH);
}

/** The line that invites a friend; empty without a room. */
export function mpInviteText(): string {
  const { mpRoomCode: code, mpLanAddress } = lobby;
  if (!code) return '';
  if (net.isOnlineMode) return `Join my Drovane game: MULTIPLAYER > JOIN ONLINE, room code ${code}`;
  return `Join my Drovane LAN game: connect to ${mpLanAddress || 'my LAN address'}, room code ${code}`;
}
