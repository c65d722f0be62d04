import { hooks } from '../../match/world/hooks';
import { SLOT_SIDES } from '../../match/world/match-setup';
import { ownSeat, partnerSideOf } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { GOOD_NEWS, LOST, WARNING } from '../../match/world/tones';
import { MAX_PLAYERS, TOO_MANY_ATTEMPTS } from '../../relay/protocol';
import { readText } from '../checks';
import { mpRequestResync } from '../guest/watchdogs';
import { machine, page } from '../hooks';
import { mpSendAnew } from '../host/pacing';
import { mpResendSeatAI } from '../host/seats';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { following, lobby, net, shared } from '../net';
import { mpSendOrdersAgain } from '../orders/acknowledgement';
import { mpHoldPause, mpSetPause, mpTellPause } from '../orders/pause';
import { closeLobbySocket, later, mpConnect, mpGiveUpToMenu, mpLobbyEnded, mpMatchIsPast } from './connection';
import { mpForgetSavedSeat, mpResumeSavedMatch } from './saved-seat';
import { mpCoopStatusText } from './staged-start';
import { mpDoubtTakeovers, mpSeatBack, mpSeatsGone } from './takeover';

/** For this many seconds, a lost guest's side is held, and the guests wait for a lost host. */
export const MP_DISCONNECT_GRACE_S = 30;
/**
 * How long this machine tries to reconnect: a little less than `MP_DISCONNECT_GRACE_S`, since the others may have
 * noticed the loss earlier.
 */
const BUDGET_MS = (MP_DISCONNECT_GRACE_S - 4) * 1000;
/** How many times this machine starts to reconnect before it gives up. Each time, `mpConnect` tries repeatedly. */
const MAX_ATTEMPTS = 3;
const REST_MS = 2000;

const REASON_LENGTH = 100;

/** Keeps the secret by which this machine can take its seat back. */
export function mpNoteSeatToken({ rejoinToken }: Received<'ROOM_CREATED' | 'JOINED_ROOM'>): void {
  lobby.mpRejoinToken = readText(rejoinToken) || null;
  if (lobby.mpRejoinToken || net.mpRelayWarned) return;
  net.mpRelayWarned = true;
  hooks.showNotification?.('Online relay is out of date — if you disconnect you cannot rejoin', WARNING, 7000);
}

// ---------------------------------------------------------------- this machine is gone

/** Tries to take the seat back after the connection to a running match was lost; false without a token for the seat. */
export function mpTryRejoinAfterDrop(): boolean {
  if (!lobby.mpRejoinToken) {
    hooks.showNotification?.('Cannot rejoin: the online relay needs updating', LOST, 8000);
    return false;
  }
  // The host may come back while this guest is away and can't hear of it. If the host is still gone when this guest
  // returns, the relay says so again.
  mpStopAwaitingHost();
  lobby.mpRejoinDeadline ||= machine.wallClock() + BUDGET_MS;
  if (lobby.mpReconnectAttempts === MAX_ATTEMPTS || machine.wallClock() >= lobby.mpRejoinDeadline) {
    mpRejoinExhausted();
    return true;
  }
  const attempt = `${++lobby.mpReconnectAttempts}/${MAX_ATTEMPTS}`;
  hooks.showNotification?.(`Connection lost — reconnecting (${attempt})...`, WARNING, 3000);
  page.showMatchLine?.('⚡ Reconnecting...');
  if (match.isHost && !clock.gamePaused) {
    mpSetPause(match.localSide, 'Connection lost — reconnecting…');
    shared.mpHostDropPaused = true;
  }
  later(REST_MS, () => mpConnect(sendRejoin));
  return true;
}

/** Asks the relay to give this machine its seat back. */
export function sendRejoin(): void {
  const { mpRoomCode: code, mpRejoinToken: rejoinToken } = lobby;
  mpSend({ type: 'REJOIN_ROOM', code, rejoinToken: rejoinToken!, name: page.getLobbyName?.() });
}

/** The seat couldn't be taken back in time. A guest may still ask for it from the menu; a host's match stands still. */
export function mpRejoinExhausted(): void {
  lobby.mpRejoinDeadline = 0;
  if (mpMatchIsPast()) return;
  if (match.isHost) standAlone();
  else {
    // A computer opponent never takes a co-pilot's seat.
    const promise = partnerSideOf(ownSeat()) ? '' : ' — an AI will hold your seat';
    mpGiveUpToMenu(`Could not reconnect${promise}. Rejoin from the menu.`, true);
  }
  page.showMatchLine?.('⚡ DISCONNECTED', LOST);
}

/** The host keeps its match without the guests. It owns the pause from now on, so that no leaving guest ends it. */
function standAlone(): void {
  const label = 'Disconnected from the server';
  if (clock.gamePaused) page.setPauseByLabel?.(label);
  else page.applyPause?.(true, label);
  mpHoldPause(match.localSide);
  // Treats all guests as gone, so that computer opponents play their sides if the player goes on alone.
  mpSeatsGone([]);
  hooks.showNotification?.('Could not reconnect to the server — the match is paused.', LOST, 8000);
}

// ---------------------------------------------------------------- and back

/** This machine has its seat back. */
export function onRejoinedRoom(message: Received<'REJOINED_ROOM'>): void {
  lobby.mpReconnectAttempts = 0;
  lobby.mpRejoinDeadline = 0;
  net.mpRelayMask = message.frameMask === true;
  if (mpResumeSavedMatch(message)) return;
  hooks.showNotification?.('Reconnected', GOOD_NEWS, 4000);
  page.showMatchLine?.(mpCoopStatusText());
  if (match.isHost) takeUpMatch(message.live);
  else catchUp();
}

/** The guests may have missed a change of the pause, and the host doesn't know who has left or come back. */
function takeUpMatch(live: unknown): void {
  if (shared.mpHostDropPaused) mpSetPause(null);
  else mpTellPause();
  for (const side of SLOT_SIDES) mpSendAnew(side, false);
  if (!Array.isArray(live)) return;
  const present = live.slice(0, MAX_PLAYERS);
  for (const side of present) mpSeatBack(side);
  mpSeatsGone(present);
  // Guests who came back earlier haven't been told which seats computer opponents hold.
  mpResendSeatAI();
}

function catchUp(): void {
  mpDoubtTakeovers();
  // The host may still be waiting for players to load: it must hear that this guest has loaded.
  if (following.mpSnapTime === 0) mpSend({ type: 'CMD', action: 'MATCH_LOADED' });
  // Asks even if the last request was a moment ago, since its answer may be lost.
  net.mpResyncRequested = Number.NEGATIVE_INFINITY;
  mpRequestResync();
  mpSendOrdersAgain();
}

/** The relay refuses to give the seat back. */
export function onRejoinError({ reason }: Received<'REJOIN_ERROR'>): void {
  const text = `Reconnect failed: ${readText(reason).slice(0, REASON_LENGTH) || 'unknown'}`;
  // A relay that refuses too many quick attempts still keeps the seat.
  const keepSeat = reason === TOO_MANY_ATTEMPTS;
  if (!clock.gameRunning) {
    if (!keepSeat) mpForgetSavedSeat();
    mpLobbyEnded(text);
  } else if (match.isHost) {
    // The match runs on the host itself, which needs no connection for it.
    closeLobbySocket();
    mpRejoinExhausted();
  } else mpGiveUpToMenu(text, keepSeat);
}

// ---------------------------------------------------------------- the host is gone

/** The host has dropped out: this guest waits a while for its return. */
export function awaitHost(): void {
  const text = 'Host connection lost — waiting for them to reconnect…';
  hooks.showNotification?.(text, WARNING, 8000);
  // The match now waits for the host, even if another player had paused it.
  if (clock.gamePaused) page.setPauseByLabel?.(text);
  following.mpHostLeftTimer?.cancel();
  following.mpHostLeftTimer = later(MP_DISCONNECT_GRACE_S * 1000, () => {
    if (!mpMatchIsPast()) mpGiveUpToMenu('Host did not reconnect — returning to lobby');
  });
}

/** The host is back. It sends its whole world without being asked, so this guest doesn't ask for a while. */
export function mpHostBack(): void {
  mpStopAwaitingHost();
  net.mpResyncRequested = machine.now();
  // If this page was reloaded while the host was away, its request for the ground was lost, and the host believes that
  // this guest has the ground.
  if (clock.gameRunning && !following.mpMapReceived) mpSend({ type: 'CMD', action: 'RESYNC_REQUEST', needMap: true });
  mpSendOrdersAgain();
}

/** Ends a guest's wait for a lost host. */
export function mpStopAwaitingHost(): void {
  following.mpHostLeftTimer?.cancel();
  following.mpHostLeftTimer = null;
}
