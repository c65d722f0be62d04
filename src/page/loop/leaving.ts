import { mapReuseArm } from '../../match/map/reuse';
import { getHumanSlots } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { mpSendCmd } from '../../multiplayer/orders/sending';
import { closeLobbySocket, mpSend } from '../../multiplayer/session/connection';
import { mpTagPause } from '../../multiplayer/session/match-messages';
import { mpCancelHostLeftTimer, mpForgetSavedSeat, pauseHold } from '../../multiplayer/session/reconnection';
import { closeEndScreen, showEarlyExit } from '../menus/end-screen';
import { enterMatch, loadMatch, showLobby, showMainLobby } from '../menus/main-menu';
import { resumeGame } from '../menus/pause-menu';
import { music } from '../sound/music';
import { button } from '../ui/controls';
import { byId, el, setShown, setText } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';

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
export function quitWarning(question: string, soloTail: string): string {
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

/** A co-pilot plays its partner's side but sits in a seat of its own. */
function ownSeat(): typeof match.localSide {
  return match.mpNetSide ?? match.localSide;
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
    stopForEarlyExit();
    showEarlyExit();
  });
}

/** The match stands still from here on, and nothing that arrives can resume or end it behind the statistics. */
function stopForEarlyExit(): void {
  if (match.isMultiplayer) settleSharedPause();
  clock.leftMatchEarly = true;
  clock.gamePaused = true;
  if (music.musicPlaying) music.musicAudio?.pause();
}

/** A guest takes its own pause along instead of leaving the others frozen; a host's world stops for everybody. */
function settleSharedPause(): void {
  if (!match.isHost) {
    if (pauseHold.mpPauseOwner === ownSeat()) mpSendCmd({ action: 'PAUSE_TOGGLE', paused: false });
    return;
  }
  if (clock.gamePaused) return;
  pauseHold.mpPauseOwner = match.localSide;
  clock.gamePaused = true;
  mpSend(mpTagPause({ type: 'PAUSE_SYNC', paused: true }));
}

/** From the end of a match back to the main menu. */
export function doMainMenuReturn(): void {
  leaveEndScreen();
  clock.leftMatchEarly = false;
  clock.gameOver = false;
  clock.localEliminated = false;
  clock.gameRunning = false;
  if (match.isMultiplayer) leaveRoom();
  showLobby();
  showMainLobby();
}

/** PLAY AGAIN and RESTART: the same map and seats. A multiplayer match can't be played again by one of its players. */
export function restartGame(): void {
  leaveEndScreen();
  clock.gameRunning = false;
  if (match.isMultiplayer) {
    clock.gameOver = false;
    clock.gamePaused = false;
    leaveRoom();
    match.matchState = 'menu';
    console.log('[MATCH-START] restartGame (MP) — returning to menu. matchState:', match.matchState);
    showLobby();
    showMainLobby();
    return;
  }
  mapReuseArm();
  loadMatch(enterMatch);
}

function leaveEndScreen(): void {
  mpCancelHostLeftTimer();
  mpForgetSavedSeat();
  closeEndScreen();
}

/** Back to the roles of a match on this machine alone, and away from the others. */
export function leaveRoom(): void {
  match.isMultiplayer = false;
  match.isHost = true;
  match.localSide = 'player';
  closeLobbySocket();
  // What the top bar shows of others would stand there in the next match.
  for (const id of ['h-mp-status', 'h-p2oil']) setShown(byId(id), false);
}

// ---------------------------------------------------------------- out of the game

/** The main menu's EXIT: asks, then quits. */
export function confirmExit(): void {
  showGameConfirm('Exit Drovane?', () => {
    if (globalThis.desktopAPI) globalThis.desktopAPI.quit();
    else window.close();
  });
}
