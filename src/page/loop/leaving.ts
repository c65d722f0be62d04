import { pending } from '../../match/world/pending';

/** Cancels the open confirm dialog. */
export function closeGameConfirm(): void {
  pending('closeGameConfirm');
}

/** The pause menu's RESTART. */
export function pauseRestart(): void {
  pending('pauseRestart');
}

/** The pause menu's MAIN MENU. */
export function pauseMainMenu(): void {
  pending('pauseMainMenu');
}

/** Plays the same match again. */
export function restartGame(): void {
  pending('restartGame');
}

/** The main menu's EXIT: asks, then quits. */
export function confirmExit(): void {
  pending('confirmExit');
}

/** Makes the confirm dialog, hidden. */
export function mountConfirm(): void {
  pending('mountConfirm');
}
