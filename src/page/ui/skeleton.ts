import { byId, el } from './element';

/** The containers of a match's interface, which can't be used while the menu covers them. */
const MATCH_CONTAINERS = ['hud', 'bottom-panel', 'action-area', 'minimap-area', 'notif-area'];

/** Makes the page's main containers. The panels fill them with their own mount functions. */
export function mountSkeleton(): void {
  document.body.append(
    el('canvas', { id: 'game-canvas', attrs: { 'aria-label': 'Battlefield' } }),
    el('div', { id: 'hud', class: 'match-ui' }),
    el(
      'div',
      { id: 'bottom-panel', class: 'match-ui' },
      el('div', { id: 'sel-info' }),
      el('div', { id: 'unit-actions' }),
    ),
    el('div', { id: 'action-area', class: 'match-ui' }),
    el('div', { id: 'minimap-area', class: 'match-ui' }),
    el('div', { id: 'notif-area', class: 'match-ui', attrs: { role: 'status' } }),
  );
}

/**
 * Shows the playfield with its panels, or hides them behind the menu. Apart from the top bar, the panels keep their
 * sizes while hidden.
 */
export function showPlayfield(shown: boolean): void {
  document.body.classList.toggle('in-match', shown);
  byId('game-canvas').style.display = shown ? 'block' : 'none';
  byId('hud').style.display = shown ? 'flex' : 'none';
  for (const id of MATCH_CONTAINERS) byId(id).inert = !shown;
}
