import { rewriteFog } from '../../match/vision/whole-map';
import { hooks } from '../../match/world/hooks';
import { FOG_HIDDEN, FOG_SEEN } from '../../match/world/match-setup';
import { clock, fog, match } from '../../match/world/state';
import { BAD_NEWS, GOOD_NEWS } from '../../match/world/tones';
import { GAME_VERSION, MP_WIRE_VERSION } from '../../match/world/version';
import { anything, flag, ifSound, numbers, oneOf, shape, text } from '../checks';
import { machine, page } from '../hooks';
import type { Received } from '../messages';
import { lobby, net } from '../net';
import type { SavedSeat } from '../records/session';
import { readJson } from './clean-settings';
import { mpConnect } from './connection';
import { sendRejoin } from './reconnection';
import { onGameStart } from './start-handshake';

/*
 * A guest can take its seat back after its page was reloaded: everything needed for this is kept as long as the window
 * is open. A host can't come back, since the match ran in the page that was reloaded.
 */

const isSavedSeat = shape<SavedSeat>({
  v: oneOf(GAME_VERSION),
  wire: oneOf(MP_WIRE_VERSION),
  code: text,
  token: text,
  url: text,
  online: flag,
  settings: anything,
  name: text,
});

const SEAT_KEY = 'drovane.mpSeat';
/** When the seat's match was last known to run. Stored apart, since it changes often and the seat's text is long. */
const SEAT_AT_KEY = 'drovane.mpSeatAt';
/** What the player has explored, a bit for each tile. */
const EXPLORED_KEY = 'drovane.mpExplored';
const KEEP_MS = 30 * 60 * 1000;

const TOLD_MS = 4000;

// ---------------------------------------------------------------- while the match runs

/** Saves this guest's seat as `GAME_START` has given it. */
export function mpSaveSeat({ settings }: Received<'GAME_START'>): void {
  const { mpRoomCode: code, mpRejoinToken: token } = lobby;
  if (!token) return;
  const seat: SavedSeat = {
    v: GAME_VERSION,
    wire: MP_WIRE_VERSION,
    code,
    token,
    url: net.activeWsUrl,
    online: net.isOnlineMode,
    settings,
    name: page.getLobbyName?.() ?? '',
  };
  mpForgetSavedSeat();
  machine.keep(SEAT_KEY, JSON.stringify(seat));
  machine.keep(SEAT_AT_KEY, String(machine.wallClock()));
}

/** Notes that the match still runs. REJOIN MATCH is offered for half an hour after the last such note. */
export function mpTouchSavedSeat(): void {
  if (isSeatSaved()) machine.keep(SEAT_AT_KEY, String(machine.wallClock()));
}

/** Notes what the player has explored, which no other machine knows. */
export function mpSaveExplored(): void {
  const { fogMap, noFog } = fog;
  if (!clock.gameRunning || !fogMap || noFog || !isSeatSaved()) return;
  const words = new Uint32Array(Math.ceil(fogMap.length / 32));
  for (let tile = 0; tile < fogMap.length; tile++) {
    if (fogMap[tile] !== FOG_HIDDEN) words[tile >>> 5] |= 1 << (tile & 31);
  }
  machine.keep(EXPLORED_KEY, JSON.stringify([...words]));
}

function isSeatSaved(): boolean {
  const isGuest = match.isMultiplayer && !match.isHost && !clock.gameOver;
  return isGuest && machine.kept(SEAT_KEY) !== null;
}

export function mpForgetSavedSeat(): void {
  for (const key of [SEAT_KEY, SEAT_AT_KEY, EXPLORED_KEY]) machine.keep(key, null);
}

// ---------------------------------------------------------------- the way back

/** Shows the REJOIN MATCH button while a seat can still be reclaimed, else hides it. */
export function mpOfferSavedRejoin(): void {
  page.offerRejoin?.(loadSeat()?.code ?? null);
}

/** The saved seat, unless another version of the game saved it or it is too old. */
function loadSeat(): SavedSeat | null {
  const seat = readJson(machine.kept(SEAT_KEY) ?? '');
  const isFresh = machine.wallClock() - Number(machine.kept(SEAT_AT_KEY)) < KEEP_MS;
  if (isFresh && isSavedSeat(seat)) return seat;
  mpForgetSavedSeat();
  return null;
}

/** The button REJOIN MATCH. */
export function mpRejoinSavedMatch(): void {
  const seat = loadSeat();
  if (!seat) {
    mpOfferSavedRejoin();
    hooks.showNotification?.('That match can no longer be rejoined', BAD_NEWS, TOLD_MS);
    return;
  }
  page.setLobbyName?.(seat.name);
  net.activeWsUrl = seat.url;
  net.isOnlineMode = seat.online;
  Object.assign(lobby, { mpRoomCode: seat.code, mpRejoinToken: seat.token, mpFreshRejoin: seat });
  mpConnect(() => {
    page.mpSetLobbyStatus?.(`Rejoining match ${seat.code}…`);
    sendRejoin();
  });
}

/** After a reload, starts the match of the reclaimed seat again. False if the player hadn't pressed REJOIN MATCH. */
export function mpResumeSavedMatch({ side }: Received<'REJOINED_ROOM'>): boolean {
  const seat = lobby.mpFreshRejoin;
  if (!seat) return false;
  lobby.mpFreshRejoin = null;
  // The seat was saved by this same version, which the host had accepted.
  lobby.mpHostWire = MP_WIRE_VERSION;
  hooks.showNotification?.('Rejoining your match…', GOOD_NEWS, TOLD_MS);
  onGameStart({ side, settings: seat.settings }, true);
  return true;
}

/** Shows the ground that the player had explored before the page was reloaded. */
export function mpRecallExplored(): void {
  const words = ifSound(readJson(machine.kept(EXPLORED_KEY) ?? ''), numbers, []);
  const isExplored = (tile: number) => ((words[tile >>> 5] ?? 0) >>> (tile & 31)) & 1;
  rewriteFog((sight, tile) => (isExplored(tile) ? Math.max(sight, FOG_SEEN) : sight));
}
