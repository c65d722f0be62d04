import { button } from './controls';
import { byId, el, setText } from './element';
import { closeOverlay, openOverlay, overlay } from './overlays';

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

export function closeGameConfirm(): void {
  gameConfirmCancel?.();
}
