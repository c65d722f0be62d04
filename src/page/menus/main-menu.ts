import { syncPlayerAIDebugPanel } from '../../match/opponents/takeover';
import { setMapMode } from '../../match/world/rules';
import { clearSpawnAssignments, getActiveSlots, getLocalSlot, getSlot } from '../../match/world/seats';
import { clock, fog, match, sides } from '../../match/world/state';
import { closeLobbySocket, forgetLobby, mpAbortConnect } from '../../multiplayer/session/connection';
import { clearLobbyChat } from '../../multiplayer/session/lobby-settings';
import { mpCancelHostLeftTimer, mpOfferSavedRejoin } from '../../multiplayer/session/reconnection';
import { syncDualAIFlag } from '../../multiplayer/session/rooms';
import { aiOnlyFogOff } from '../../multiplayer/session/staged-start';
import { watchdog } from '../diagnostics/timing';
import { showNotification } from '../hud/toasts';
import { refreshKeyTitles } from '../input/key-bindings';
import { requestPass } from '../loop/frame-loop';
import { initGame } from '../loop/match-start';
import { sbExit } from '../sandbox/mode';
import { musicStartMatch, musicStop } from '../sound/music';
import { cancelWelcomeMessage } from '../sound/voices';
import { byId, setShown, setText } from '../ui/element';
import { showPlayfield } from '../ui/skeleton';
import { menuPaintBackdrop } from './backdrop';
import { closeKeybindPanel } from './hotkeys';
import { dropLoadingScreen, hideLoadingScreen, showLoadingScreen } from './loading';
import { generatePreviewMap, onPreviewCanvasClick } from './map-preview';
import { showMenuPanel } from './menu-look';
import { closeMenuOptions } from './options';
import { setVictoryCondition } from './rule-buttons';
import { cancelLanScan } from './server-browser';
import { loadAndShowSlogan } from './slogan';
import { renderSlotConfig } from './slot-table';

/** The loading screen has to be drawn before the map generator takes the thread. */
const FIRST_PAINT_MS = 50;
const WARNING_RED = '#ff6644';

/** Shows the menu over a stopped game. */
export function showLobby(): void {
  closeKeybindPanel();
  refreshKeyTitles();
  hideExitWithoutWindow();
  cancelWelcomeMessage();
  byId('lobby-overlay').classList.add('show');
  menuPaintBackdrop();
  showPlayfield(false);
  // Only a match that finished loading takes this down; a start that failed left it standing.
  dropLoadingScreen();
}

/** Takes the menu away for a match. */
export function hideLobby(): void {
  byId('lobby-overlay').classList.remove('show');
  // Options that stayed open over the menu would come back without input after the match.
  if (document.getElementById('pause-overlay')?.classList.contains('menu-opts')) closeMenuOptions();
}

/** Shows the main panel and puts what an earlier match or lobby left behind back to its defaults. */
export function showMainLobby(): void {
  hideExitWithoutWindow();
  // No relay outlives its lobby or match; whether it can be stopped is of no interest here.
  globalThis.drovaneServer?.stop().catch(() => {});
  if (!clock.gameRunning) {
    mpAbortConnect();
    closeLobbySocket();
  }
  forgetLobby();
  becomeSinglePlayer();
  clearLobbyChat();
  cancelLanScan();
  resetRules();
  match.matchState = 'menu';
  sbExit();
  showMenuPanel('lobby-main');
  setText(byId('lobby-status'), '');
  loadAndShowSlogan();
  if (match.loadedMapData?.fromHost) match.loadedMapData = null;
  musicStop();
  mpOfferSavedRejoin();
}

/** Closing a browser's page is the browser's business. */
function hideExitWithoutWindow(): void {
  setShown(byId('lobby-exit-btn'), globalThis.desktopAPI !== undefined);
}

function becomeSinglePlayer(): void {
  match.isMultiplayer = false;
  match.isHost = true;
  match.localSide = 'player';
  match.mpNetSide = null;
  match.mpSharedControl = false;
  for (const slot of sides.gameSlots) slot.coOf = null;
}

/** What belongs to one match only. Money, map size, random spawns and the seats stay as the player set them. */
function resetRules(): void {
  clearSpawnAssignments();
  setMapMode('classic');
  match.oilRich = false;
  match.peaceTime = 0;
  match.doubleIncome = false;
  setVictoryCondition('command');
  showRuleOff('btn-oil-rich', 'OIL RICH: OFF');
  showRuleOff('btn-peace-time', 'PEACE TIME: OFF');
  showRuleOff('btn-double-income', '2X INCOME: OFF');
}

/** A rule's button stands on the set-up screen and again in the lobby. */
function showRuleOff(id: string, text: string): void {
  for (const copy of [id, `${id}-host`]) {
    const row = document.getElementById(copy);
    if (!row) continue;
    setText(row, text);
    row.classList.remove('btn-active');
  }
}

/** Opens the skirmish set-up. */
export function showSingleplayerSetup(): void {
  showMenuPanel('lobby-singleplayer');
  resetRules();
  // The first click on the map then moves the player's own start.
  match.selectedSlotIdx = match.randomSpawns ? -1 : 0;
  renderSlotConfig();
  generatePreviewMap(match.currentMapSeed);
  const preview = byId<HTMLCanvasElement>('map-preview');
  preview.addEventListener('click', onPreviewCanvasClick);
  preview.style.cursor = match.randomSpawns ? 'default' : 'pointer';
}

/** Checks the slot table and starts a local match. */
export function startSingleplayer(): void {
  mpCancelHostLeftTimer();
  const refusal = refuseSeats();
  if (refusal) {
    showNotification(refusal, WARNING_RED);
    return;
  }

  syncDualAIFlag();
  match.isMultiplayer = false;
  match.isHost = true;
  match.localSide = 'player';
  match.mpNetSide = null;
  match.matchState = 'ingame';
  watchWhenNobodyPlays();
  hideLobby();
  loadMatch(() => {
    musicStartMatch();
    enterMatch();
  });
}

/** Makes a match behind the loading screen. */
export function loadMatch(onDone: () => void): void {
  showLoadingScreen();
  setTimeout(() => {
    watchdog.crashWatchdogTime = Date.now();
    initGame(onDone);
  }, FIRST_PAINT_MS);
}

/** Why this slot table makes no match, or none. */
function refuseSeats(): string | null {
  const active = getActiveSlots();
  const factions = new Set(active.map((slot) => (slot.team > 0 ? slot.team : slot.side)));
  if (factions.size < 2) return 'Need at least 2 active slots on different teams';
  const own = getSlot('player')?.type;
  if (own === 'closed' || own === 'open') return 'Your own slot cannot be closed: pick Human or an AI';
  return null;
}

/** A match between computers is seen whole, and the player may steer the one in the own seat. */
function watchWhenNobodyPlays(): void {
  fog.noFog = !sides.gameSlots.some((slot) => slot.type === 'human');
  const own = getLocalSlot();
  if (own) own.sharedControl = fog.noFog;
}

/** Lifts the curtain and lets the match run. */
export function enterMatch(): void {
  watchdog.crashWatchdogTime = Date.now();
  aiOnlyFogOff();
  hideLoadingScreen();
  clock.gameRunning = true;
  clock.lastTime = 0;
  syncPlayerAIDebugPanel();
  requestPass();
}
