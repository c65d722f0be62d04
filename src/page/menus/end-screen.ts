import { clock, match, type VictoryCondition } from '../../match/world/state';
import { mpForgetSavedSeat } from '../../multiplayer/session/saved-seat';
import { mpChatClose } from '../hud/chat-box';
import { closeOilTransferPopup } from '../hud/oil-transfer';
import { sbCancel } from '../hud/standings';
import { hideTooltip } from '../hud/tooltip';
import { dropLeftDrags } from '../input/selection';
import { doMainMenuReturn, restartGame } from '../loop/leaving';
import { closeGameConfirm } from '../ui/confirm';
import { button } from '../ui/controls';
import { byId, el, setText } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';
import { closeKeybindPanel } from './hotkeys';
import { resetPauseMenuPanels, setPauseByLabel } from './pause-faces';
import { buildStatsHTML, initStatsDrag, initStatTabs } from './statistics';

/** The messages for a victory and for a defeat, by victory condition. */
const VERDICTS: Readonly<Record<VictoryCondition, readonly [won: string, lost: string]>> = {
  command: [
    'Enemy command center destroyed. The battlefield is yours.',
    'Your command center has been destroyed. The enemy prevails.',
  ],
  buildings: [
    'Every enemy structure is rubble. The battlefield is yours.',
    'Your last structure has fallen. The enemy prevails.',
  ],
  base: [
    'Every enemy base structure is rubble. The battlefield is yours.',
    'Your last base structure has fallen. The enemy prevails.',
  ],
};

/** Makes the end screen, hidden. */
export function mountEndScreen(): void {
  document.body.append(
    overlay(
      'overlay',
      'End of the match',
      {},
      el(
        'header',
        { class: 'end-head' },
        // Takes the focus, so that a key still held from the battle presses no button.
        el('h1', { id: 'overlay-title', class: 'title', attrs: { tabindex: '-1', autofocus: '' } }),
        el('p', { id: 'overlay-msg' }),
      ),
      el('div', { id: 'overlay-stats' }),
      el(
        'footer',
        { class: 'end-foot' },
        button('PLAY AGAIN', playAgain, { id: 'restart-btn', tone: 'primary' }),
        button('MAIN MENU', doMainMenuReturn, { id: 'mainmenu-btn' }),
      ),
    ),
  );
}

/** A match that was left early can't be played again: its end screen has two buttons for the main menu. */
function playAgain(): void {
  if (clock.leftMatchEarly) doMainMenuReturn();
  else restartGame();
}

/** Shows VICTORY or DEFEAT with the statistics, over the match. */
export function showEndScreen(win: boolean): void {
  if (!match.isHost) mpForgetSavedSeat();
  const verdict = VERDICTS[match.victoryCondition] ?? VERDICTS.command;
  openEndScreen(win ? 'VICTORY' : 'DEFEAT', verdict[win ? 0 : 1]);
  byId('overlay').classList.add(win ? 'win' : 'lose');
}

/** Shows the statistics of a match that the player leaves before it is decided. */
export function showEarlyExit(): void {
  openEndScreen('GAME STATISTICS', 'Match ended early.');
}

function openEndScreen(title: string, message: string): void {
  clearScreen();
  setText(byId('overlay-title'), title);
  setText(byId('overlay-msg'), message);
  const layer = byId('overlay');
  layer.classList.remove('win', 'lose');
  setText(byId('restart-btn'), clock.leftMatchEarly ? 'MAIN MENU' : 'PLAY AGAIN');
  const stats = byId('overlay-stats');
  stats.innerHTML = buildStatsHTML();
  openOverlay(layer);
  initStatTabs(stats);
  initStatsDrag(stats);
}

/** Closes whatever could cover the next screen or act after the match. */
function clearScreen(): void {
  closeKeybindPanel();
  closeOverlay(byId('pause-overlay'));
  resetPauseMenuPanels();
  setPauseByLabel();
  closeGameConfirm();
  closeOilTransferPopup();
  mpChatClose();
  sbCancel();
  hideTooltip();
  // Otherwise, letting go of a held mouse button would build walls in a match that is over.
  dropLeftDrags();
}

/** Hides the end screen and whatever else covers the match. */
export function closeEndScreen(): void {
  clearScreen();
  const layer = byId('overlay');
  closeOverlay(layer);
  layer.classList.remove('win', 'lose');
}
