import { hooks } from '../../match/world/hooks';
import { clock, match } from '../../match/world/state';
import { BAD_NEWS, LOST, WARNING } from '../../match/world/tones';
import { isRecord } from '../../match/world/unchecked';
import { CLOSE_CODES, HOST_LEFT, LEFT_ON_PURPOSE, type RelayMessage, SERVER_STOPPED } from '../../relay/protocol';
import { machine, page, type Timer } from '../hooks';
import { following, lobby, net, newLobby, newStart, OWN_RELAY, starting } from '../net';
import { mpPaceReset } from '../orders/pacer';
import { decodeSnapshotFrame } from '../wire/frame';
import { readJson } from './clean-settings';
import { onMpMessage } from './dispatch';
import { mpLagSocketReset } from './lag';
import { onSnapshot } from './match-messages';
import { mpRejoinExhausted, mpStopAwaitingHost, mpTryRejoinAfterDrop } from './reconnection';
import { mpForgetSavedSeat } from './saved-seat';
import { mpLoadOwnDropNote } from './staged-start';
import { mpStartAborted } from './start-handshake';
import { mpHostWireOk } from './version-gate';

/** An attempt to connect ends after this time, since a relay that is still starting up may not answer at all. */
const ATTEMPT_MS = 8000;
/**
 * The number of attempts to reach a relay, and the pause between them. The online relay sleeps while nobody plays, so
 * it needs more time.
 */
const PATIENCE = {
  online: { attempts: 13, restMs: 3000 },
  nearby: { attempts: 4, restMs: 800 },
};

/** The last attempt to take a lost seat back starts this long before `mpRejoinDeadline`. */
const LAST_TRY_MS = 100;

/** Long enough to read why the match has ended. */
const LEAVE_MS = 3000;
/** The close code of a connection that broke. */
const BROKEN_OFF = 1006;
const REASON_LENGTH = 100;

// ---------------------------------------------------------------- to the relay

/**
 * Connects to the relay if there is no connection yet, then calls `onOpen`. Failed attempts are repeated, unless there
 * is an `onFail`, which is called instead. Calls in the meantime do nothing.
 */
export function mpConnect(onOpen: () => void, onFail?: () => void): void {
  if (net.mpWs?.isOpen()) onOpen();
  else if (!net.mpConnecting) {
    net.mpConnecting = true;
    net.mpConnectStartedAt = machine.now();
    tryToConnect(1, onOpen, onFail);
  }
}

function tryToConnect(attempt: number, onOpen: () => void, onFail?: () => void): void {
  showProgress(attempt);
  dropSocket();
  mpLagSocketReset();
  const fail = () => onAttemptFailed(attempt, onOpen, onFail);
  net.mpConnectTimer = machine.after(ATTEMPT_MS, fail);
  net.mpWs = machine.openSocket(net.activeWsUrl, {
    onOpen: () => onConnected(onOpen),
    onText: hearText,
    onBytes: hearBytes,
    onClose: (code, reason) => (net.mpConnecting ? fail() : onConnectionLost(code, reason)),
  });
}

function showProgress(attempt: number): void {
  const text = progressText(attempt);
  page.mpSetLobbyStatus?.(text);
  page.mpSetConnState?.('connecting', text);
}

function progressText(attempt: number): string {
  if (attempt === 1) return 'Connecting…';
  if (!net.isOnlineMode) return `Connecting… (${attempt})`;
  const seconds = Math.round((machine.now() - net.mpConnectStartedAt) / 1000);
  return `Server waking up… ${seconds}s (free tier, first connect can take ~60s)`;
}

function onConnected(onOpen: () => void): void {
  net.mpConnectTimer?.cancel();
  net.mpConnecting = false;
  machine.log(`Connected to ${net.activeWsUrl}`);
  page.mpSetLobbyStatus?.('Connected — creating room...');
  page.mpSetConnState?.('connecting', 'Connected, setting up the room…');
  onOpen();
}

function onAttemptFailed(attempt: number, onOpen: () => void, onFail?: () => void): void {
  machine.log(`Attempt ${attempt} to reach ${net.activeWsUrl} has failed`);
  dropSocket();
  if (onFail) {
    net.mpConnecting = false;
    onFail();
    return;
  }
  const restMs = restAfter(attempt);
  if (restMs === null) {
    giveUpConnecting();
    return;
  }
  showProgress(attempt + 1);
  net.mpConnectTimer = machine.after(restMs, () => tryToConnect(attempt + 1, onOpen));
}

/** How long to wait before the next attempt; null when there is none. */
function restAfter(attempt: number): number | null {
  const { attempts, restMs } = net.isOnlineMode ? PATIENCE.online : PATIENCE.nearby;
  const { mpRejoinDeadline: deadline } = lobby;
  if (deadline === 0) return attempt < attempts ? restMs : null;
  // A lost seat can be taken back until this deadline, so the attempts go on until then.
  const leftMs = deadline - LAST_TRY_MS - machine.wallClock();
  return leftMs > 0 ? Math.min(restMs, leftMs) : null;
}

function giveUpConnecting(): void {
  const isReturning = lobby.mpRejoinDeadline > 0;
  const text = net.isOnlineMode
    ? 'Could not reach the online server. It may be asleep — try again in a minute.'
    : 'Could not connect to server.';
  net.mpConnecting = false;
  lobby.mpRejoinDeadline = 0;
  lobby.mpFreshRejoin = null;
  page.mpSetLobbyStatus?.(text, 'red');
  page.mpSetConnState?.('failed', text);
  if (isReturning) mpRejoinExhausted();
}

/** Wakes an online relay that sleeps while nobody plays. */
export function mpWarmOnlineRelay(): void {
  if (!net.isOnlineMode || net.mpWarmed) return;
  net.mpWarmed = true;
  void machine.request(`${net.activeWsUrl.replace(/^ws/, 'http')}/health`);
}

// ---------------------------------------------------------------- while it stands

function hearText(text: string): void {
  const message = readJson(text);
  if (isRecord(message) && typeof message.type === 'string') onMpMessage(message as RelayMessage);
}

/**
 * Binary messages are snapshots, which the relay accepts only from the host. If the host runs another version, they are
 * ignored, since they could be misread.
 */
function hearBytes(bytes: Uint8Array): void {
  const snapshot = mpHostWireOk() ? decodeSnapshotFrame(bytes) : null;
  if (snapshot) onSnapshot(snapshot);
}

// ---------------------------------------------------------------- its end

/**
 * Ends the connection, or the attempts to connect, because the player leaves. The socket's listener isn't called any
 * more.
 */
export function closeLobbySocket(): void {
  net.mpConnecting = false;
  dropSocket(LEFT_ON_PURPOSE);
}

function dropSocket(code?: number): void {
  net.mpConnectTimer?.cancel();
  net.mpWs?.drop(code);
  net.mpWs = null;
}

/** Treats a connection as broken although its socket still counts as open. */
export function mpGiveUpLine(): void {
  dropSocket();
  onConnectionLost(BROKEN_OFF, '');
}

function onConnectionLost(code: number, reason: string): void {
  const isHostGone = !match.isHost && code === CLOSE_CODES.stopped && reason === SERVER_STOPPED;
  if (!match.isMultiplayer) {
    // A relay that stops together with its host may have no time to close the lobby.
    if (isHostGone) mpLobbyEnded(HOST_LEFT);
    else onLobbyLost(code);
  } else if (!mpMatchIsPast()) {
    if (isHostGone) mpGiveUpToMenu('The host closed the game — returning to the menu');
    // Doesn't reconnect: taking the seat back would throw out the other window.
    else if (code === CLOSE_CODES.replaced) mpGiveUpToMenu('Your seat was taken over from another window', true);
    else if (!mpLoadOwnDropNote() && !mpTryRejoinAfterDrop()) onLostForGood();
  }
}

/** Whether the match is over for this player, who now reads the statistics: lost connections don't matter any more. */
export function mpMatchIsPast(): boolean {
  return clock.gameRunning && (clock.gameOver || clock.leftMatchEarly);
}

/** The connection was lost in the lobby. A host's room is closed then, and RETRY opens a new one. */
function onLobbyLost(code: number): void {
  const text = 'Lost the connection to the server.';
  mpStartAborted(text);
  // A relay that refuses or removes a player has already sent the reason.
  const isExplained = code === CLOSE_CODES.evicted || code === CLOSE_CODES.tooMany;
  if (!isExplained) page.mpSetLobbyStatus?.(text, 'red');
  page.mpSetConnState?.('failed', text);
  page.refreshLobby?.();
}

/** There is no way back into the match: a guest leaves it, a host's match is paused. */
function onLostForGood(): void {
  hooks.showNotification?.(`Connection lost to ${lobby.mpOpponentName}. Game paused.`, LOST, 8000);
  page.showMatchLine?.('⚡ DISCONNECTED', LOST);
  if (!match.isHost) {
    following.mpPendingAcks.clear();
    mpPaceReset();
    mpGiveUpToMenu('Lost connection to host — returning to lobby');
  } else if (!clock.gamePaused) {
    clock.gamePaused = true;
    hooks.showNotification?.('Game paused — opponent disconnected', WARNING, 5000);
  }
}

/** Ends a match that can't go on, says why and returns to the menu; with `keepSeat`, the player can still rejoin. */
export function mpGiveUpToMenu(reason: string, keepSeat = false): void {
  mpStopAwaitingHost();
  if (!keepSeat) mpForgetSavedSeat();
  // On an open connection, a late message could bring the player back into the match.
  closeLobbySocket();
  hooks.showNotification?.(reason, LOST, 5000);
  later(LEAVE_MS, () => returnWithReason(reason));
}

/** Returns to the menu and says why, unless a match is running. */
export function mpLobbyEnded(reason: string): void {
  if (clock.gameRunning) return;
  const text = reason.slice(0, REASON_LENGTH) || 'The lobby was closed.';
  returnWithReason(text);
  hooks.showNotification?.(text, BAD_NEWS, 6000);
}

/** The menu keeps showing the reason, for a player who was away from the screen. */
function returnWithReason(reason: string): void {
  page.returnToMenu?.();
  page.mpSetLobbyStatus?.(reason, 'red');
}

// ---------------------------------------------------------------- from one room to the next

/**
 * Leaves the room, or stops entering one, and points the next connection at this machine's own relay. Called when the
 * main menu opens, and again when the player goes on to a lobby or to the set-up screen.
 */
export function leaveRoom(): void {
  closeLobbySocket();
  Object.assign(lobby, newLobby());
  Object.assign(starting, newStart());
  net.roomsLeft++;
  net.activeWsUrl = OWN_RELAY;
  net.isOnlineMode = false;
}

/**
 * Calls `run` after `delay` ms, unless the player has left this lobby or match by then: the late end of one match must
 * not end the next one.
 */
export function later(delay: number, run: () => void): Timer {
  const { roomsLeft } = net;
  return machine.after(delay, () => {
    if (net.roomsLeft === roomsLeft) run();
  });
}
