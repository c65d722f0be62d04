import { freshSeed } from '../../match/map/generator/generate';
import { dropLoadedMap, loadMapFromFile } from '../../match/map/map-file';
import { setMapMode } from '../../match/map/map-mode';
import { MAP_MODES } from '../../match/world/match-setup';
import { clearSpawnAssignments, resolveSpawnAssignments } from '../../match/world/start-positions';
import { match } from '../../match/world/state';
import { sendSpawnUpdate } from '../../multiplayer/session/lobby-settings';
import { button } from '../ui/controls';
import { el } from '../ui/element';
import { pickStartUnder, refreshSpawnMarkers } from './map-preview';
import { type Copy, paintRules } from './rule-buttons';
import { renderSlotConfig, showSeats } from './slot-table';

/** The map with its start positions, and the controls that choose it. */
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
      on: { click: pickStart },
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

function pickStart(event: MouseEvent): void {
  pickStartUnder(event);
  refreshSpawnMarkers();
  renderSlotConfig();
  sendSpawnUpdate();
}

// ---------------------------------------------------------------- another map

/** Makes another map, and drops a loaded one. */
function regenerateMap(): void {
  dropLoadedMap();
  paintRules();
  showFreshMap();
}

/** Loads a map file that the player picks. Its size, mode and oil replace the chosen ones. */
async function handleLoadMap(): Promise<void> {
  if (!(await loadMapFromFile())) return;
  paintRules();
  showFreshMap();
}

/** Shows a new random map, or the one just loaded, and gives every seat a new start on it. */
export function showFreshMap(): void {
  const selected = match.selectedSlotIdx;
  clearSpawnAssignments();
  if (match.matchState !== 'lobby') match.selectedSlotIdx = selected;
  resolveSpawnAssignments();
  match.currentMapSeed = freshSeed();
  showSeats();
}
