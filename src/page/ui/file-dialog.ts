import { clock, match } from '../../match/world/state';
import { byId, el } from './element';
import { closeOverlay, openOverlay, overlay } from './overlays';

/** Makes the layer that covers the game while the system's file dialog is open. It starts hidden. */
export function mountFileDialogLayer(): void {
  document.body.append(
    overlay(
      'file-dialog-overlay',
      'A file dialog is open',
      {},
      el('h2', { class: 'nameplate' }, 'FILE DIALOG'),
      el('p', {}, 'Choose a file there or close it to go on. It may stand behind this window.'),
    ),
  );
}

/** Covers the game until the file dialog is closed. The match is paused meanwhile, except in multiplayer. */
export async function whileDialogIsOpen<T>(answer: Promise<T>): Promise<T> {
  const layer = byId('file-dialog-overlay');
  const isHeld = clock.gameRunning && !clock.gamePaused && !match.isMultiplayer;
  if (isHeld) clock.gamePaused = true;
  openOverlay(layer);
  try {
    return await answer;
  } finally {
    closeOverlay(layer);
    if (isHeld) clock.gamePaused = false;
  }
}
