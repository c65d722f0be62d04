import { seedChance } from '../../match/world/random';
import { openingSlots } from '../../match/world/seats';
import { match, view } from '../../match/world/state';
import { GAME_VERSION } from '../../match/world/version';
import { mpOfferSavedRejoin } from '../../multiplayer/session/saved-seat';
import { startMultiplayerTimers } from '../../multiplayer/timers';
import { watchErrors } from '../diagnostics/crash-log';
import { watchdog, watchFrames } from '../diagnostics/timing';
import { measureArtWhileIdle } from '../drawing/impostors/warm-up';
import { syncMinimapSize } from '../drawing/minimap/minimap';
import { watchForLostPictures } from '../drawing/pictures/lost';
import { registerSprites } from '../drawing/sprites/register';
import { surface } from '../drawing/surface';
import { initActionAreaGuard } from '../hud/build-menu';
import { clampCamera } from '../input/camera';
import { loadKeybinds } from '../input/key-bindings';
import { repositionMinimap, reserveMinimapRoom } from '../input/minimap';
import { showLobby } from '../menus/main-menu';
import { applyHudLook } from '../menus/pause-options';
import { updateServerIndicator } from '../menus/server-browser';
import { applyUIScale, keptUIScale, loadSettings } from '../menus/settings';
import { loadAndShowSlogan } from '../menus/slogan';
import { byId, setText } from '../ui/element';
import { getPanelH, HUD_H, hiDpiScale, interfaceSize } from '../ui/scale';
import { connectPage, freshSeed } from './connect';
import { connectMultiplayer } from './connect-multiplayer';
import { watchHiddenWindow } from './hidden-window';
import { setupCanvasEvents } from './listeners';
import { mountPage } from './mount';

const BOOT_FADE_MS = 400;
/** Seeds of the first map stay below 2^31 - 1. */
const MAP_SEEDS = 2147483647;
const IDLE_COLOUR = '#0a0a0f';

/** Starts the page: its elements and the player's settings at once, the rest when the window has loaded. */
export function boot(): void {
  watchErrors();
  seedChance(freshSeed());
  watchdog.crashWatchdogTime = performance.now();
  watchFrames();
  match.gameSlots = openingSlots();
  connectPage();
  connectMultiplayer();
  watchHiddenWindow();
  loadKeybinds();
  mountPage();
  applyUIScale(keptUIScale());
  loadSettings();
  applyHudLook();
  if (document.readyState === 'complete') openGame();
  else window.addEventListener('load', openGame, { once: true });
}

function openGame(): void {
  showBootStep(10, 'Loading scripts...');
  for (const id of ['lobby-version', 'about-version']) setText(byId(id), `v${GAME_VERSION}`);
  followRelay();

  showBootStep(30, 'Loading sprites...');
  registerSprites();
  match.currentMapSeed = freshSeed() % MAP_SEEDS;
  findSurfaces();
  watchMinimapPanel();
  watchDensity();

  showBootStep(60, 'Initializing renderer...');
  showBootStep(90, 'Ready!');
  window.addEventListener('resize', resize);
  resize();
  view.camZoom = interfaceSize();
  initActionAreaGuard();
  setupCanvasEvents();
  showLobby();
  mpOfferSavedRejoin();
  startMultiplayerTimers();
  loadAndShowSlogan();
  startLobbyIdle();
  dropBootScreen();
  measureArtWhileIdle();
}

function showBootStep(percent: number, status: string): void {
  const bar = document.getElementById('boot-bar');
  const line = document.getElementById('boot-status');
  if (bar) bar.style.width = `${percent}%`;
  if (line) line.textContent = status;
}

function dropBootScreen(): void {
  const screen = document.getElementById('boot-screen');
  if (!screen) return;
  screen.style.transition = `opacity ${BOOT_FADE_MS}ms`;
  screen.style.opacity = '0';
  setTimeout(() => screen.remove(), BOOT_FADE_MS);
}

/** In the desktop window, shows whether this machine hosts for its local network. */
function followRelay(): void {
  const relay = globalThis.drovaneServer;
  if (!relay) return;
  relay.onStatus(updateServerIndicator);
  relay.status().then(updateServerIndicator, () => {});
}

function findSurfaces(): void {
  surface.canvas = byId<HTMLCanvasElement>('game-canvas');
  const pen = surface.canvas.getContext('2d', { alpha: false });
  if (!pen) throw new Error('This browser cannot draw the battlefield: it gives no 2D canvas.');
  surface.ctx = pen;
  surface.minimapCanvas = document.getElementById('minimap') as HTMLCanvasElement | null;
  surface.mmCtx = surface.minimapCanvas?.getContext('2d') ?? null;
  watchForLostPictures();
}

/** Fits the playfield to the window, keeps the same place of the map in its middle, and then fits the minimap. */
function resize(): void {
  const before = { ...view };
  view.viewW = window.innerWidth;
  view.viewH = window.innerHeight - HUD_H - getPanelH();
  view.camX += (before.viewW - view.viewW) / 2 / view.camZoom;
  view.camY += (before.viewH - view.viewH) / 2 / view.camZoom;
  view.renderDpr = hiDpiScale();
  const { canvas, ctx } = surface;
  const dpr = view.renderDpr;
  canvas.width = Math.round(view.viewW * dpr);
  canvas.height = Math.round(view.viewH * dpr);
  canvas.style.width = dpr === 1 ? '' : `${view.viewW}px`;
  canvas.style.height = dpr === 1 ? '' : `${view.viewH}px`;
  ctx.setTransform(dpr, 0, 0, dpr, 0, 0);
  clampCamera();
  // The order matters: each of these measures what the one before it has set.
  reserveMinimapRoom();
  syncMinimapSize();
  repositionMinimap();
}

/** The player can resize the minimap by its corner, which only a size observer notices. */
function watchMinimapPanel(): void {
  let scheduled = false;
  const observer = new ResizeObserver(() => {
    if (scheduled) return;
    scheduled = true;
    // Not at once: fitting the picture resizes the panel again, and browsers report an error if that happens inside the
    // observer.
    requestAnimationFrame(() => {
      scheduled = false;
      syncMinimapSize();
      repositionMinimap();
    });
  });
  observer.observe(byId('minimap-area'));
}

/** Moving the window to a screen with another pixel density raises no resize event, so the density is watched, too. */
function watchDensity(): void {
  const density = window.devicePixelRatio || 1;
  window.matchMedia(`(resolution: ${density}dppx)`).addEventListener(
    'change',
    () => {
      resize();
      watchDensity();
    },
    { once: true },
  );
}

/** Keeps the hidden playfield dark until the first match. Each resize clears it, so it is painted again. */
function startLobbyIdle(): void {
  const lobby = byId('lobby-overlay');
  let scheduled = false;
  const observer = new MutationObserver(() => {
    if (!lobby.classList.contains('show')) end();
  });
  observer.observe(lobby, { attributes: true, attributeFilter: ['class'] });
  window.addEventListener('resize', schedule);
  schedule();

  function schedule(): void {
    if (scheduled) return;
    scheduled = true;
    requestAnimationFrame(paint);
  }

  function paint(): void {
    scheduled = false;
    if (!lobby.classList.contains('show')) {
      end();
      return;
    }
    surface.ctx.fillStyle = IDLE_COLOUR;
    surface.ctx.fillRect(0, 0, view.viewW, view.viewH);
  }

  function end(): void {
    observer.disconnect();
    window.removeEventListener('resize', schedule);
  }
}
