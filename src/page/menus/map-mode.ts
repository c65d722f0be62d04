import { MAP_MODES } from '../../match/world/match-setup';
import { match } from '../../match/world/state';
import { sendLobbySettings } from '../../multiplayer/session/lobby-settings';
import { el } from '../ui/element';
import { menuSyncMapModes } from './menu-look';

/** Fills the pickers of the kind of map, on the set-up screen and in the lobby, and keeps what they had chosen. */
export function populateMapModeSelects(): void {
  for (const picker of mapModePickers()) {
    const chosen = picker.value;
    picker.replaceChildren(
      ...Object.entries(MAP_MODES).map(([value, { label, desc }]) =>
        el('option', { title: desc, props: { value } }, label),
      ),
    );
    if (Object.hasOwn(MAP_MODES, chosen)) picker.value = chosen;
  }
}

/** The match has another kind of map now: the pickers say so, and so do a lobby's guests. */
export function showMapMode(): void {
  for (const picker of mapModePickers()) picker.value = match.mapMode;
  menuSyncMapModes();
  sendLobbySettings();
}

function mapModePickers(): HTMLSelectElement[] {
  return ['map-mode-select', 'map-mode-select-host']
    .map((id) => document.getElementById(id))
    .filter((picker) => picker instanceof HTMLSelectElement);
}
