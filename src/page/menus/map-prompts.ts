import { saveMapToFile } from '../../match/map/map-file';
import { button } from '../ui/controls';
import { byId, el, setShown } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';

const UNTITLED = 'Untitled Map';
/** Longer names only make trouble as file names. */
const NAME_LENGTH = 60;

/** These buttons open or write files, which only the desktop window can do. */
const FILE_BUTTONS = ['dbg-save-map-btn', 'btn-load-map', 'btn-load-map-host'];

/** Closes the open save prompt; null while there is none. */
let saveMapCancel: (() => void) | null = null;

/** Makes the prompt for a saved map's name, hidden, and hides the file buttons outside the desktop window. */
export function mountMapPrompts(): void {
  const name = el('input', {
    id: 'save-map-name',
    class: 'field',
    attrs: { autocomplete: 'off', spellcheck: 'false' },
    props: { type: 'text', maxLength: NAME_LENGTH },
  });
  document.body.append(
    overlay(
      'save-map-overlay',
      'Save map',
      { on: { keydown: answerKey } },
      el('h2', { class: 'nameplate' }, 'SAVE MAP'),
      el('label', { class: 'faint', attrs: { for: 'save-map-name' } }, 'MAP NAME'),
      name,
      el(
        'div',
        { class: 'confirm-choices' },
        button('SAVE', saveNamedMap, { id: 'save-map-ok', tone: 'primary' }),
        button('CANCEL', closeSaveMapPrompt, { id: 'save-map-cancel' }),
      ),
    ),
  );
  for (const id of FILE_BUTTONS) {
    const control = document.getElementById(id);
    if (control) setShown(control, globalThis.desktopAPI !== undefined);
  }
}

/** Asks for a name, then saves the map of this match. */
export function promptSaveMap(): void {
  const layer = byId('save-map-overlay');
  const name = byId<HTMLInputElement>('save-map-name');
  name.value = UNTITLED;
  openOverlay(layer);
  name.focus();
  name.select();
  saveMapCancel = () => {
    closeOverlay(layer);
    saveMapCancel = null;
  };
}

export function closeSaveMapPrompt(): void {
  saveMapCancel?.();
}

function saveNamedMap(): void {
  const name = byId<HTMLInputElement>('save-map-name').value;
  closeSaveMapPrompt();
  void saveMapToFile(name || UNTITLED);
}

/** Handles Enter and Escape, and keeps them from also acting on the match behind the prompt. */
function answerKey(event: KeyboardEvent): void {
  if (!(event.target instanceof HTMLInputElement)) return;
  if (event.key === 'Enter') saveNamedMap();
  else if (event.key === 'Escape') closeSaveMapPrompt();
  else return;
  event.preventDefault();
  event.stopPropagation();
}
