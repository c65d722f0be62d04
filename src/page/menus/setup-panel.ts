import { loadScene } from '../sandbox/scenes';
import { button } from '../ui/controls';
import { el } from '../ui/element';
import { battlefield } from './battlefield';
import { showMainLobby, startSingleplayer } from './main-menu';
import { workPanel } from './menu-look';
import { ruleButtons } from './rule-buttons';

/**
 * The skirmish set-up. The sandbox uses it, too: while the panel has the class `sandbox`, elements with the class
 * `sp-only` are hidden and those with `sb-only` are shown.
 */
export function setupPanel(): HTMLElement {
  return workPanel(
    'lobby-singleplayer',
    'Match set-up',
    [
      button('MAIN MENU', showMainLobby, { class: 'menu-back' }),
      el('h1', { class: 'title sp-only' }, 'SKIRMISH'),
      el('h1', { class: 'title sb-only' }, 'SANDBOX'),
      el('span', { id: 'menu-sp-sum', class: 'soft sp-only' }),
    ],
    el(
      'div',
      { class: 'setup-columns' },
      commandersColumn(),
      battlefield(''),
      el('div', { class: 'setup-rules plate' }, el('h2', { class: 'nameplate' }, 'Rules'), ...ruleButtons('')),
    ),
    el(
      'footer',
      { class: 'menu-foot' },
      el('span', { id: 'menu-sp-vs', class: 'sp-only' }),
      button('START GAME', () => startSingleplayer(), { tone: 'primary', class: 'menu-start sp-only' }),
      button('START SANDBOX', () => startSingleplayer(), { tone: 'primary', class: 'menu-start sb-only' }),
    ),
  );
}

function commandersColumn(): HTMLElement {
  return el(
    'div',
    { class: 'setup-commanders plate' },
    el('h2', { class: 'nameplate sp-only' }, 'Commanders'),
    el('div', { id: 'slot-config', class: 'sp-only' }),
    el(
      'p',
      { class: 'soft sb-only' },
      'An empty battlefield. Spawn any unit or building for any colour, drop strikes, command every side and switch the AIs on and off. Nobody wins or loses.',
    ),
    button('LOAD SCENE', () => void loadScene(), {
      id: 'btn-sb-load-scene',
      class: 'sb-only',
      title: 'Start from a saved .drovanescene: its map, units, buildings and settings',
    }),
  );
}
