import { pending } from '../../match/world/pending';

/** Pauses the match, or asks the host to. */
export function togglePause(): void {
  pending('togglePause');
}

/** Ends the pause. */
export function resumeGame(): void {
  pending('resumeGame');
}

/** Puts the pause menu back to its first face. */
export function _resetPauseMenuPanels(): void {
  pending('_resetPauseMenuPanels');
}

/** Makes the pause menu with its options panel, hidden. */
export function mountPauseMenu(): void {
  pending('mountPauseMenu');
}
