import { clock, match } from '../../match/world/state';
import { GAME_VERSION } from '../../match/world/version';
import { button } from '../ui/controls';
import { byId, el, setShown, setText } from '../ui/element';
import { closeOverlay, isOverlayOpen, openOverlay } from '../ui/overlays';
import { creditLines, supportLinks } from './credits';

/* The pause menu has three faces: its buttons, the options, and About with the credits. */

export function aboutFace(): HTMLElement {
  return el(
    'div',
    { id: 'pause-about', hidden: true },
    el('h3', { class: 'title' }, 'DROVANE'),
    el('p', { id: 'pause-about-version', class: 'soft' }),
    ...creditLines(),
    supportLinks(),
    button('CLOSE', togglePauseAbout, { id: 'pause-about-close' }),
  );
}

/** Puts the pause menu back to its first face. */
export function resetPauseMenuPanels(): void {
  byId('pause-options').classList.remove('show');
  showAbout(false);
}

/** Opens or closes the About face. */
export function togglePauseAbout(): void {
  const opens = Boolean(byId('pause-about').hidden);
  if (opens) {
    setText(byId('pause-about-version'), `v${GAME_VERSION}`);
    byId('pause-options').classList.remove('show');
  }
  showAbout(opens);
  byId(opens ? 'pause-about-close' : 'pause-about-btn').focus();
}

function showAbout(shown: boolean): void {
  setShown(byId('pause-about'), shown);
  for (const id of ['pause-about-btn', 'pause-options-btn', 'pause-mainmenu-btn']) setShown(byId(id), !shown);
  // In multiplayer, RESTART could only lead to the menu, as MAIN MENU does.
  setShown(byId('pause-restart-btn'), !shown && !match.isMultiplayer);
}

// ---------------------------------------------------------------- who paused

/** Writes who paused the match; without a text, the line is empty. */
export function setPauseByLabel(text = ''): void {
  setText(byId('pause-by'), text);
}

/** Opens or closes the pause menu on this screen only, for a player who is out of the match or has no connection. */
export function toggleLocalPauseMenu(): void {
  const layer = byId('pause-overlay');
  const opens = !isOverlayOpen(layer);
  if (opens) openOverlay(layer);
  else closeOverlay(layer);
  resetPauseMenuPanels();
  const why = clock.localEliminated ? 'The match continues — you are out' : 'No connection to the host';
  setPauseByLabel(opens ? why : '');
}
