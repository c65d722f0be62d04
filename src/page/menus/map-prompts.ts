import { loadMapFromFile, saveMapToFile } from '../../match/map/map-file';
import { MAP_TILES, TILE } from '../../match/world/match-setup';
import { scaleSlotBases } from '../../match/world/seats';
import { ground, match } from '../../match/world/state';
import { button } from '../ui/controls';
import { byId, el, setShown, setText } from '../ui/element';
import { closeOverlay, openOverlay, overlay } from '../ui/overlays';
import { generatePreviewMap } from './map-preview';
import { paintMapSize, paintOilRich } from './rule-buttons';

const UNTITLED = 'Untitled Map';
/** Longer names only make trouble as file names. */
const NAME_LENGTH = 60;

/** Only the desktop window can open and write files. */
const FILE_BUTTONS = ['dbg-save-map-btn', 'btn-load-map', 'btn-load-map-host'];

/** Closes the open save prompt; null while there is none. */
let saveMapCancel: (() => void) | null = null;

/** Makes the prompt that names a saved map, hidden, and hides what needs files where there are none. */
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

/** Closes the open save prompt, if there is one. */
export function closeSaveMapPrompt(): void {
  saveMapCancel?.();
}

function saveNamedMap(): void {
  const name = byId<HTMLInputElement>('save-map-name').value;
  closeSaveMapPrompt();
  void saveMapToFile(name || UNTITLED);
}

/** Enter and Escape end here, or they would resume the match behind the prompt as well. */
function answerKey(event: KeyboardEvent): void {
  if (!(event.target instanceof HTMLInputElement)) return;
  if (event.key === 'Enter') saveNamedMap();
  else if (event.key === 'Escape') closeSaveMapPrompt();
  else return;
  event.preventDefault();
  event.stopPropagation();
}

/** Loads a map file that the player picks, and locks what would contradict it. */
export async function handleLoadMap(): Promise<void> {
  if (!(await loadMapFromFile())) return;
  const label = document.getElementById('loaded-map-label');
  if (label && match.loadedMapData) {
    setText(label, `Loaded: ${match.loadedMapData.name}`);
    setShown(label, true);
  }
  ground.MAP_W = ground.MAP_H = MAP_TILES[match.mapSize];
  ground.WORLD_W = ground.WORLD_H = ground.MAP_W * TILE;
  scaleSlotBases();
  paintMapSize();
  // The file has its own oil, and the rule was switched off for it.
  paintOilRich();
  for (const id of ['map-mode-select', 'btn-oil-rich', 'btn-map-size']) {
    lock(id);
    lock(`${id}-host`);
  }
  generatePreviewMap();
}

function lock(id: string): void {
  const control = document.getElementById(id);
  if (!control) return;
  control.style.opacity = '0.4';
  if (control instanceof HTMLSelectElement) control.disabled = true;
  else control.style.pointerEvents = 'none';
}
