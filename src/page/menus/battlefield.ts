import { setMapMode } from '../../match/map/map-mode';
import { MAP_MODES } from '../../match/world/match-setup';
import { match } from '../../match/world/state';
import { button } from '../ui/controls';
import { byId, el } from '../ui/element';
import { onPreviewCanvasClick, regenerateMap } from './map-preview';
import { handleLoadMap } from './map-prompts';
import { menuSyncMapModes } from './menu-look';

/** What stands on the set-up screen stands again in the lobby, where its id has this end. */
export type Copy = '' | '-host';
export const COPIES: readonly Copy[] = ['', '-host'];

/** The map with its start positions, and what decides it. */
export function battlefield(copy: Copy): HTMLElement {
  return el(
    'div',
    { class: 'setup-battlefield plate' },
    el(
      'h2',
      { class: 'nameplate' },
      'Battlefield',
      el('span', { id: `map-size-label${copy}`, class: 'map-size faint' }),
    ),
    el('canvas', {
      id: `map-preview${copy}`,
      class: 'map-preview recess',
      attrs: { 'aria-label': 'Map with start positions' },
      on: { click: onPreviewCanvasClick },
    }),
    el('div', {
      class: 'menu-seg segments',
      data: { select: `map-mode-select${copy}` },
      attrs: { role: 'group', 'aria-label': 'Kind of map' },
    }),
    mapModePicker(copy),
    el(
      'div',
      { class: 'setup-map-buttons host-only' },
      button(copy === '' ? 'REGENERATE MAP' : 'REGENERATE', regenerateMap),
      button('LOAD MAP', () => void handleLoadMap(), { id: `btn-load-map${copy}` }),
    ),
  );
}

function mapModePicker(copy: Copy): HTMLSelectElement {
  const picker = el(
    'select',
    { id: `map-mode-select${copy}`, class: 'select', attrs: { 'aria-label': 'Kind of map' } },
    ...Object.entries(MAP_MODES).map(([value, { label, desc }]) =>
      el('option', { title: desc, props: { value } }, label),
    ),
  );
  picker.addEventListener('change', () => {
    setMapMode(picker.value);
    regenerateMap();
  });
  return picker;
}

/** Shows the kind of map in force. A loaded map has none of these. */
export function paintMapMode(): void {
  for (const copy of COPIES) {
    const picker = byId<HTMLSelectElement>(`map-mode-select${copy}`);
    picker.value = match.mapMode;
    picker.disabled = match.loadedMapData !== null;
  }
  menuSyncMapModes();
}
