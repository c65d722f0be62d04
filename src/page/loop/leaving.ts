import { mapReuseArm } from '../../match/map/reuse';
import { getHumanSlots, ownSeat } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { mpHoldPause } from '../../multiplayer/session/pause';
import { mpForgetSavedSeat } from '../../multiplayer/session/saved-seat';
import { closeEndScreen, showEarlyExit } from '../menus/end-screen';
import { showLobby, showMainLobby } from '../menus/main-menu';
import { resumeGame } from '../menus/pause-menu';
import { holdMusic } from '../sound/music';
import { button } from '../ui/controls';
import { byId, el, setText } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';
import { abandonStart, enterMatch, loadMatch } from './match-start';

// ---------------------------------------------------------------- the confirm dialog

/** Cancels the open dialog; null while there is none. */
let gameConfirmCancel: (() => void) | null = null;

/** Makes the confirm dialog, hidden. */
export function mountConfirm(): void {
  document.body.append(
    overlay(
      'game-confirm-overlay',
      'Please confirm',
      {},
      el('p', { id: 'game-confirm-msg' }),
      el(
        'div',
        { class: 'confirm-choices' },
        el('button', { id: 'game-confirm-yes', class: 'btn btn-danger', props: { type: 'button' } }, 'YES'),
        button('CANCEL', closeGameConfirm, { id: 'game-confirm-no', attrs: { autofocus: '' } }),
      ),
    ),
  );
}

/** Asks before something is lost; YES runs `onYes`. A second question replaces the first. */
export function showGameConfirm(msg: string, onYes: () => void): void {
  const layer = byId('game-confirm-overlay');
  const yes = byId<HTMLButtonElement>('game-confirm-yes');
  setText(byId('game-confirm-msg'), msg);
  gameConfirmCancel = () => {
    closeOverlay(layer);
    yes.onclick = null;
    gameConfirmCancel = null;
  };
  yes.onclick = () => {
    closeGameConfirm();
    onYes();
  };
  openOverlay(layer);
}

/** Cancels the open confirm dialog. */
export function closeGameConfirm(): void {
  gameConfirmCancel?.();
}

/** The question, and what leaving costs whom. */
function quitWarning(question: string, soloTail: string): string {
  const others = otherPlayersInMatch();
  if (others === 0) return `${question}\n${soloTail}`;
  if (!match.isHost) return `${question}\nYou will leave the match; the others play on.`;
  const players = `${others} other player${others === 1 ? '' : 's'}`;
  return `${question}\nYou are hosting — this ends the match for ${players}.`;
}

/** Co-pilots count, computer opponents never do. */
function otherPlayersInMatch(): number {
  if (!match.isMultiplayer || !clock.gameRunning) return 0;
  return getHumanSlots().filter((slot) => slot.side !== ownSeat()).length;
}

// ---------------------------------------------------------------- out of a running match

/** The pause menu's RESTART. */
export function pauseRestart(): void {
  showGameConfirm(quitWarning('Restart game?', 'All progress will be lost.'), () => {
    resumeGame();
    restartGame();
  });
}

/** The pause menu's MAIN MENU: past the statistics of the match as it stands. */
export function pauseMainMenu(): void {
  showGameConfirm(quitWarning('Return to main menu?', 'Game statistics will be shown.'), () => {
    if (match.isMultiplayer && !match.isHost) {
      // It knows too little for any statistics, and until it is gone nobody else plays its side.
      doMainMenuReturn();
      return;
    }
    stopForEarlyExit();
    showEarlyExit();
  });
}

/** The match stands still from here on, and nothing that arrives can resume or end it behind the statistics. */
function stopForEarlyExit(): void {
  clock.leftMatchEarly = true;
  clock.gamePaused = true;
  // A host's world stops for everybody, and no guest whose pause that was may end it any more.
  if (match.isMultiplayer) mpHoldPause(match.localSide);
  holdMusic();
}

/** The player leaves the match for the main menu, and doesn't come back into it. */
export function doMainMenuReturn(): void {
  mpForgetSavedSeat();
  returnToMenu();
}

/** Ends whatever match, start or lobby there is, and opens the main menu. */
export function returnToMenu(): void {
  abandonStart();
  closeEndScreen();
  clock.gameRunning = false;
  clock.gamePaused = false;
  clock.gameOver = false;
  clock.leftMatchEarly = false;
  clock.localEliminated = false;
  showLobby();
  showMainLobby();
}

/** PLAY AGAIN and RESTART: the same map and seats. A multiplayer match can't be played again by one of its players. */
export function restartGame(): void {
  if (match.isMultiplayer) {
    doMainMenuReturn();
    return;
  }
  mpForgetSavedSeat();
  closeEndScreen();
  clock.gameRunning = false;
  mapReuseArm();
  loadMatch().then(enterMatch);
}

// ---------------------------------------------------------------- out of the game

/** The main menu's EXIT: asks, then quits. */
export function confirmExit(): void {
  showGameConfirm('Exit Drovane?', () => {
    if (globalThis.desktopAPI) globalThis.desktopAPI.quit();
    else window.close();
  });
}
