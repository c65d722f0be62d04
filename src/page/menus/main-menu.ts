import { freshSeed } from '../../match/map/generator/generate';
import { dropLoadedMap } from '../../match/map/map-file';
import { getActiveSlots, getLocalSlot, getSlot } from '../../match/world/seats';
import { resolveSpawnAssignments } from '../../match/world/start-positions';
import { fog, match } from '../../match/world/state';
import { BAD_NEWS } from '../../match/world/tones';
import { mpAssignCoPilot } from '../../multiplayer/session/co-pilot';
import { leaveRoom } from '../../multiplayer/session/connection';
import { mpOfferSavedRejoin } from '../../multiplayer/session/saved-seat';
import { refreshKeyTitles } from '../input/key-bindings';
import { enterMatch, loadMatch } from '../loop/match-start';
import { leaveSandbox } from '../sandbox/set-up';
import { musicStartMatch, musicStop } from '../sound/music';
import { cancelWelcomeMessage } from '../sound/voices';
import { byId, setShown } from '../ui/element';
import { showPlayfield } from '../ui/skeleton';
import { showNotification } from '../ui/toasts';
import { menuPaintBackdrop } from './backdrop';
import { closeKeybindPanel } from './hotkeys';
import { dropLoadingScreen } from './loading';
import { clearLobbyChat } from './lobby/chat';
import { mpSetLobbyStatus } from './lobby/status';
import { showMenuPanel } from './menu-look';
import { closeMenuOptions } from './options';
import { resetRules } from './rule-buttons';
import { loadAndShowSlogan } from './slogan';
import { dismissPlayers, showSeats } from './slot-table';

/** Shows the menu over a stopped game. */
export function showLobby(): void {
  closeKeybindPanel();
  refreshKeyTitles();
  hideExitWithoutWindow();
  cancelWelcomeMessage();
  byId('lobby-overlay').classList.add('show');
  menuPaintBackdrop();
  showPlayfield(false);
  // If a match failed to start, its loading screen is still open.
  dropLoadingScreen();
}

/** Hides the menu for a match. */
export function hideLobby(): void {
  byId('lobby-overlay').classList.remove('show');
  // Options left open over the menu would still be there after the match, without reacting to anything.
  if (document.getElementById('pause-overlay')?.classList.contains('menu-opts')) closeMenuOptions();
}

/** Shows the main panel, and resets what an earlier match or lobby has changed. */
export function showMainLobby(): void {
  leaveSandbox();
  hideExitWithoutWindow();
  // Stops the relay that this machine ran for its lobby or match. It doesn't matter here if that fails.
  globalThis.drovaneServer?.stop().catch(() => {});
  leaveRoom();
  if (match.loadedMapData?.fromHost) dropLoadedMap();
  becomeSinglePlayer();
  clearLobbyChat();
  resetRules();
  // The next match gets a map that nobody knows yet.
  if (match.matchState === 'ingame') match.currentMapSeed = freshSeed();
  match.matchState = 'menu';
  showMenuPanel('lobby-main');
  mpSetLobbyStatus('');
  loadAndShowSlogan();
  musicStop();
  mpOfferSavedRejoin();
}

/** EXIT is only for the desktop window: players close a browser's page themselves. */
function hideExitWithoutWindow(): void {
  setShown(byId('lobby-exit-btn'), globalThis.desktopAPI !== undefined);
}

function becomeSinglePlayer(): void {
  match.isMultiplayer = false;
  match.isHost = true;
  match.localSide = 'player';
  match.mpNetSide = null;
  match.mpSharedControl = false;
  mpAssignCoPilot();
  dismissPlayers();
}

/** Opens the set-up screen for a skirmish or, in sandbox mode, for the sandbox. */
export function showSingleplayerSetup(): void {
  leaveRoom();
  showMenuPanel('lobby-singleplayer');
  byId('lobby-singleplayer').classList.toggle('sandbox', match.sandboxMode);
  resetRules();
  // The first click on the map then moves the player's own start.
  if (!match.randomSpawns) match.selectedSlotIdx = 0;
  resolveSpawnAssignments();
  showSeats();
}

/**
 * Checks the seats and starts a local match. The promise resolves when the match runs, or when the seats are refused.
 * The same `chanceSeed` gives the same random numbers.
 */
export async function startSingleplayer(chanceSeed?: number): Promise<void> {
  const refusal = refuseSeats();
  if (refusal) {
    showNotification(refusal, BAD_NEWS);
    return;
  }

  match.isMultiplayer = false;
  match.isHost = true;
  match.localSide = 'player';
  match.mpNetSide = null;
  match.matchState = 'ingame';
  watchWhenNobodyPlays();
  hideLobby();
  await loadMatch(chanceSeed);
  musicStartMatch();
  enterMatch();
}

/** Why no match can start with these seats; null when one can. */
function refuseSeats(): string | null {
  const active = getActiveSlots();
  const factions = new Set(active.map((slot) => (slot.team > 0 ? slot.team : slot.side)));
  if (factions.size < 2) return 'Need at least 2 active slots on different teams';
  const own = getSlot('player')?.type;
  if (own === 'closed' || own === 'open') return 'Your own slot cannot be closed: pick Human or an AI';
  return null;
}

/** In a match between computers, the player sees the whole map and may also command the side of their own seat. */
function watchWhenNobodyPlays(): void {
  fog.noFog = !match.gameSlots.some((slot) => slot.type === 'human');
  const own = getLocalSlot();
  if (own) own.sharedControl = fog.noFog;
}
