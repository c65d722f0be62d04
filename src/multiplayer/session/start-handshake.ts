import { hooks } from '../../match/world/hooks';
import type { SeatKey } from '../../match/world/match-setup';
import {
  controlSideOf,
  getActiveSlots,
  getHumanSlots,
  getLocalSlot,
  getSlot,
  isActive,
  isSeatKey,
  type Slot,
} from '../../match/world/seats';
import { resolveSpawnAssignments } from '../../match/world/start-positions';
import { match } from '../../match/world/state';
import { teamKeyOf } from '../../match/world/teams';
import { BAD_NEWS } from '../../match/world/tones';
import { isRecord } from '../../match/world/unchecked';
import { readText } from '../checks';
import { page } from '../hooks';
import { mpSend } from '../line';
import type { Received } from '../messages';
import { lobby, net, newStart, starting } from '../net';
import type { StartUndo } from '../records/session';
import { later } from './connection';
import { lobbySettings, mpDecodeLoadedMap, sendLobbySettings, takeSettings } from './lobby-settings';
import { mpLobbyHost } from './rooms';
import { mpSaveSeat } from './saved-seat';
import { mpStagedStart } from './staged-start';
import { mpWireBlocksStart } from './version-gate';

/** A relay that hasn't started the match after this time never will. */
const ANSWER_MS = 8000;
/** The lobby stays a moment longer, so that everybody sees who takes part. */
const LOBBY_MS = 1200;

const REASON_LENGTH = 100;
const REASON_MS = 5000;

// ---------------------------------------------------------------- the host asks for it

/**
 * For START GAME: sends the whole setup to the relay, which gives the guests their seats and sends everybody
 * `GAME_START`.
 */
export function sendStartGame(): void {
  if (!checkStart()) return;
  match.matchState = 'starting';
  Object.assign(starting, newStart(), { mpStartUndo: closeOpenSeats() });
  resolveSpawnAssignments();
  mpSend({ type: 'START_GAME', settings: lobbySettings() });
  net.mpStartTimer?.cancel();
  net.mpStartTimer = later(ANSWER_MS, () => mpStartAborted('The server did not start the match — try again.'));
  page.refreshLobby?.();
}

function checkStart(): boolean {
  if (!mpLobbyHost() || !net.mpWs?.isOpen() || mpWireBlocksStart()) return false;
  const shortfall = startShortfall();
  if (!shortfall) return true;
  page.showReadyLine?.(`${shortfall}.`);
  hooks.showNotification?.(shortfall, BAD_NEWS);
  return false;
}

/** What this lobby lacks for a match; empty when nothing does. */
function startShortfall(): string {
  const own = getLocalSlot();
  if (!own || !isActive(own)) return 'Your own slot is closed';
  const factions = new Set(getActiveSlots().map(teamKeyOf));
  return factions.size < 2 ? 'Need at least 2 teams: add an AI or change a team' : '';
}

function closeOpenSeats(): StartUndo {
  const open = match.gameSlots.filter((slot) => slot.type === 'open');
  const undo = { closed: open.map((slot) => ({ slot, team: slot.team })), spawns: { ...match.spawnAssignments } };
  for (const slot of open) Object.assign(slot, { type: 'closed', team: 0, name: '' });
  return undo;
}

/** Puts the host back into its lobby as it was, if a start is under way. */
export function mpStartAborted(reason: string): void {
  if (match.matchState !== 'starting') return;
  const { closed, spawns } = starting.mpStartUndo!;
  match.matchState = 'lobby';
  for (const { slot, team } of closed) if (slot.type === 'closed') Object.assign(slot, { type: 'open', team });
  match.spawnAssignments = spawns;
  page.refreshLobby?.();
  sendLobbySettings();
  hooks.showNotification?.(reason, BAD_NEWS, REASON_MS);
}

export function onStartRefused({ reason }: Received<'START_REFUSED'>): void {
  mpStartAborted(readText(reason).slice(0, REASON_LENGTH) || 'The match could not start.');
}

// ---------------------------------------------------------------- everybody gets it

/**
 * The match begins: this machine takes over the settings, takes its seat and loads the match. With `isReplay`, the
 * message is repeated for a guest whose page was reloaded during the match.
 */
export function onGameStart(message: Received<'GAME_START'>, isReplay = false): void {
  const { side, settings } = message;
  if (!isSeatKey(side)) return;
  match.matchState = 'ingame';
  match.isMultiplayer = true;
  match.isHost = message.isHost === true;
  takeSetup(isRecord(settings) ? settings : {});
  takeSeat(side);
  const missing = unseatedSlots(message).map(({ side, name }) => [side, name || 'Ally'] as const);
  Object.assign(starting, newStart(), { mpLoadDrops: new Map(missing) });
  if (!match.isHost && !isReplay) mpSaveSeat(message);
  // A guest who comes back is still at the main menu, where a click could open another screen meanwhile.
  if (isReplay) void mpStagedStart(true);
  else later(LOBBY_MS, () => mpStagedStart(false));
}

function takeSetup(settings: Record<string, unknown>): void {
  takeSettings(settings);
  // The host keeps its own map, whose offshore deposits aren't sent.
  if (match.isHost) return;
  const map = mpDecodeLoadedMap(settings.loadedMap);
  match.loadedMapData = map && { ...map, fromHost: true };
}

function takeSeat(seat: SeatKey): void {
  match.mpNetSide = seat;
  match.localSide = controlSideOf(seat);
  const own = getSlot(seat);
  if (own?.type === 'human') own.name = page.getLobbyName?.() ?? own.name;
  const other = getHumanSlots().find((slot) => slot !== own);
  lobby.mpOpponentName = other?.name || lobby.mpOpponentName;
}

/** Players who had a seat in the lobby, but were gone when the relay started the match. */
function unseatedSlots({ seated, playerNames }: Received<'GAME_START'>): Slot[] {
  const humans = getHumanSlots();
  const others = humans.filter((slot) => slot.side !== match.mpNetSide);
  if (Array.isArray(seated)) return others.filter((slot) => !seated.includes(slot.side));
  // An older relay sends only the names of those present. The host itself has noted who left after START GAME.
  if (!match.isHost || !Array.isArray(playerNames)) return [];
  const gone = others.filter((slot) => starting.mpStartGone.has(slot.side));
  return gone.slice(0, Math.max(0, humans.length - playerNames.length));
}
