import { ownSeat } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { GOOD_NEWS, NEWS, REFUSED } from '../../match/world/tones';
import { mpIsCutOff } from '../../multiplayer/guest/watchdogs';
import { following, shared } from '../../multiplayer/net';
import { mpSetPause } from '../../multiplayer/orders/pause';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { pauseMainMenu, pauseRestart } from '../loop/leaving';
import { holdMusic, resumeMusic } from '../sound/music';
import { closeGameConfirm } from '../ui/confirm';
import { button } from '../ui/controls';
import { byId, el } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';
import { showNotification } from '../ui/toasts';
import { closeKeybindPanel } from './hotkeys';
import { togglePauseOptions } from './options';
import {
  aboutFace,
  resetPauseMenuPanels,
  setPauseByLabel,
  toggleLocalPauseMenu,
  togglePauseAbout,
} from './pause-faces';
import { optionsPanel } from './pause-options';

/** Makes the pause menu with its options panel, hidden. */
export function mountPauseMenu(): void {
  const layer = overlay(
    'pause-overlay',
    'Pause menu',
    {},
    el(
      'div',
      { id: 'pause-box', class: 'menu-panel' },
      el(
        'header',
        {},
        el('h2', { id: 'pause-title', class: 'title' }, 'PAUSED'),
        el('p', { id: 'pause-by', attrs: { role: 'status' } }),
      ),
      button('RESUME', resumeGame, { id: 'pause-resume-btn', tone: 'primary', attrs: { autofocus: '' } }),
      button('OPTIONS', togglePauseOptions, { id: 'pause-options-btn' }),
      optionsPanel(),
      button('RESTART', pauseRestart, { id: 'pause-restart-btn' }),
      button('ABOUT', togglePauseAbout, { id: 'pause-about-btn' }),
      aboutFace(),
      button('MAIN MENU', pauseMainMenu, { id: 'pause-mainmenu-btn', tone: 'danger' }),
    ),
  );
  // `localPauseMenuUp` expects `show` to be the only class.
  layer.className = '';
  document.body.append(layer);
}

// ---------------------------------------------------------------- pausing

/**
 * Pauses or resumes the match. A guest asks the host, who decides for everybody. A match that is still loading can't be
 * paused: it would begin paused, but without the pause menu.
 */
export function togglePause(): void {
  if (!clock.gameRunning || clock.gameOver || clock.leftMatchEarly) return;
  const paused = !clock.gamePaused;
  if (!match.isMultiplayer) applyPause(paused);
  else if (match.isHost) mpSetPause(paused ? match.localSide : null);
  else if (clock.localEliminated || (paused && mpIsCutOff())) toggleLocalPauseMenu();
  else askHost(paused);
}

/** Nothing changes here before the host's answer, so that all screens still agree if the request is lost. */
function askHost(paused: boolean): void {
  const owner = shared.mpPauseOwner;
  if (!paused && owner && owner !== ownSeat()) {
    showNotification('Only the player who paused, or the host, can resume', REFUSED, 3000);
    return;
  }
  mpSendCmd({ action: 'PAUSE_TOGGLE', paused });
}

/** Sets the pause state and shows it; `byLabel` says who paused. */
export function applyPause(paused: boolean, byLabel?: string): void {
  clock.gamePaused = paused;
  if (!paused) {
    // The hotkeys panel and the confirm dialog would take the keys and clicks of the running match.
    closeKeybindPanel();
    closeGameConfirm();
    // While paused, the host sent nothing and the guest's picture stood still. Neither may look like a lost connection.
    if (following.mpSnapTime > 0) following.mpSnapTime = following.mpRenderAt = performance.now();
  }
  setPauseByLabel(paused ? byLabel : '');
  if (paused) openOverlay(byId('pause-overlay'));
  else closeOverlay(byId('pause-overlay'));
  resetPauseMenuPanels();
  if (paused) holdMusic();
  else resumeMusic();
  if (!match.isMultiplayer) return;
  if (paused) showNotification(byLabel || 'Game paused', NEWS);
  else showNotification('Game resumed', GOOD_NEWS);
}

/** For RESUME, and for Escape while paused. */
export function resumeGame(): void {
  if (clock.gameOver || clock.leftMatchEarly) return;
  closeKeybindPanel();
  if (!match.isMultiplayer) applyPause(false);
  else if (clock.gamePaused) togglePause();
  else closeLocalMenu();
}

/** Closes a pause menu that was opened over a running match: there is nothing to resume. */
function closeLocalMenu(): void {
  closeOverlay(byId('pause-overlay'));
  resetPauseMenuPanels();
  setPauseByLabel();
}
