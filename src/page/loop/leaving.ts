import { mapReuseArm } from '../../match/map/reuse';
import { getHumanSlots, ownSeat } from '../../match/world/seats';
import { clock, match } from '../../match/world/state';
import { mpHoldPause } from '../../multiplayer/orders/pause';
import { mpForgetSavedSeat } from '../../multiplayer/session/saved-seat';
import { closeEndScreen, showEarlyExit } from '../menus/end-screen';
import { showLobby, showMainLobby } from '../menus/main-menu';
import { resumeGame } from '../menus/pause-menu';
import { holdMusic } from '../sound/music';
import { showGameConfirm } from '../ui/confirm';
import { abandonStart, enterMatch, loadMatch } from './match-start';

// ---------------------------------------------------------------- the question

/** The question, followed by what the player or the others would lose. */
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

/** The pause menu's MAIN MENU: first shows the statistics of the match so far. */
export function pauseMainMenu(): void {
  showGameConfirm(quitWarning('Return to main menu?', 'Game statistics will be shown.'), () => {
    if (match.isMultiplayer && !match.isHost) {
      // A guest knows too little for any statistics, and until it has left, nobody can take over its side.
      doMainMenuReturn();
      return;
    }
    stopForEarlyExit();
    showEarlyExit();
  });
}

/** Stops the match for good: no message from other players can resume or end it behind the statistics. */
function stopForEarlyExit(): void {
  clock.leftMatchEarly = true;
  clock.gamePaused = true;
  // A host's match stops for everybody. The pause now belongs to the host, so a guest who had paused before can't end
  // it.
  if (match.isMultiplayer) mpHoldPause(match.localSide);
  holdMusic();
}

/** Leaves the match for the main menu. A guest isn't offered REJOIN MATCH afterwards. */
export function doMainMenuReturn(): void {
  // Only a guest leaves a saved seat. After a skirmish, the seat in an earlier match online can still be taken back.
  if (!match.isHost) mpForgetSavedSeat();
  returnToMenu();
}

/** Ends any lobby and any running or loading match, and opens the main menu. */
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

/**
 * For PLAY AGAIN and RESTART: starts a new match with the same map and seats. In multiplayer, opens the main menu
 * instead, since one player alone can't restart the match.
 */
export function restartGame(): void {
  if (match.isMultiplayer) {
    doMainMenuReturn();
    return;
  }
  closeEndScreen();
  clock.gameRunning = false;
  mapReuseArm();
  loadMatch().then(enterMatch);
}
