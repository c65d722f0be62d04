import { setMapMode } from '../../match/world/rules';
import { startSandbox } from '../sandbox/mode';
import { button } from '../ui/controls';
import { el } from '../ui/element';
import { showMainLobby, startSingleplayer } from './main-menu';
import { regenerateMap } from './map-preview';
import { handleLoadMap } from './map-prompts';
import {
  cycleStartingOil,
  cycleVictoryCondition,
  toggleDoubleIncome,
  toggleMapSize,
  toggleOilRich,
  togglePeaceTime,
  toggleRandomSpawns,
} from './rule-buttons';

interface Rule {
  id: string;
  text: string;
  title?: string;
  next: () => void;
  /** The sandbox has no use for it. */
  skirmishOnly?: boolean;
}

const RULES: readonly Rule[] = [
  { id: 'btn-start-oil', text: 'START MONEY: 2,500', next: cycleStartingOil, skirmishOnly: true },
  { id: 'btn-victory', text: 'VICTORY: COMMAND CENTER', next: cycleVictoryCondition, skirmishOnly: true },
  { id: 'btn-map-size', text: 'MAP SIZE: NORMAL', next: toggleMapSize },
  { id: 'btn-random-spawns', text: 'RANDOM SPAWNS: OFF', next: toggleRandomSpawns, skirmishOnly: true },
  { id: 'btn-oil-rich', text: 'OIL RICH: OFF', next: toggleOilRich },
  { id: 'btn-peace-time', text: 'PEACE TIME: OFF', next: togglePeaceTime, skirmishOnly: true },
  {
    id: 'btn-double-income',
    text: '2X INCOME: OFF',
    title: 'Every oil derrick and oil platform pays twice as much, for every player and AI.',
    next: toggleDoubleIncome,
  },
];

/**
 * The skirmish set-up. The sandbox borrows it: while the panel has the class `sandbox`, what is marked `sp-only`
 * is hidden and what is marked `sb-only` shows.
 */
export function setupPanel(): HTMLElement {
  return el(
    'section',
    {
      id: 'lobby-singleplayer',
      class: 'menu-panel menu-work',
      attrs: { tabindex: '-1', 'aria-label': 'Match set-up' },
    },
    el(
      'header',
      { class: 'menu-head' },
      button('MAIN MENU', showMainLobby, { class: 'menu-back' }),
      el('h1', { class: 'title sp-only' }, 'SKIRMISH'),
      el('h1', { class: 'title sb-only' }, 'SANDBOX'),
      el('span', { id: 'menu-sp-sum', class: 'soft sp-only' }),
    ),
    el('div', { class: 'setup-columns' }, commandersColumn(), battlefieldColumn(), rulesColumn()),
    el(
      'footer',
      { class: 'menu-foot' },
      el('span', { id: 'menu-sp-vs', class: 'sp-only' }),
      button('START GAME', startSingleplayer, { tone: 'primary', class: 'menu-start sp-only' }),
      button('START SANDBOX', () => void startSandbox(), { tone: 'primary', class: 'menu-start sb-only' }),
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
  );
}

function battlefieldColumn(): HTMLElement {
  return el(
    'div',
    { class: 'setup-battlefield plate' },
    el('h2', { class: 'nameplate' }, 'Battlefield', el('span', { id: 'map-size-label', class: 'faint' })),
    el('canvas', {
      id: 'map-preview',
      class: 'recess',
      attrs: { 'aria-label': 'Map with start positions' },
      props: { width: 200, height: 200 },
    }),
    el('div', {
      class: 'menu-seg segments',
      data: { select: 'map-mode-select' },
      attrs: { role: 'group', 'aria-label': 'Kind of map' },
    }),
    mapModePicker(),
    el(
      'div',
      { class: 'setup-map-buttons' },
      button('REGENERATE MAP', regenerateMap),
      button('LOAD MAP', () => void handleLoadMap(), { id: 'btn-load-map' }),
    ),
    el('div', { id: 'loaded-map-label', class: 'faint', hidden: true }),
  );
}

function mapModePicker(): HTMLSelectElement {
  const picker = el('select', { id: 'map-mode-select', class: 'select', attrs: { 'aria-label': 'Kind of map' } });
  picker.addEventListener('change', () => {
    setMapMode(picker.value);
    regenerateMap();
  });
  return picker;
}

function rulesColumn(): HTMLElement {
  return el('div', { class: 'setup-rules plate' }, el('h2', { class: 'nameplate' }, 'Rules'), ...RULES.map(ruleRow));
}

function ruleRow({ id, text, title, next, skirmishOnly }: Rule): HTMLButtonElement {
  return el(
    'button',
    { id, title, class: skirmishOnly ? 'btn-ocean sp-only' : 'btn-ocean', on: { click: next } },
    text,
  );
}
