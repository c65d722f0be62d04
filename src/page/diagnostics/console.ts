import { debug } from '../../match/world/state';
import { button } from '../ui/controls';
import { letDrag } from '../ui/dragging';
import { byId, el, setShown } from '../ui/element';
import { cheatTab, refreshCheats } from './cheat-tab';
import { resetDebugAI, updateDebugAI } from './opponent-view';

/* The debug console: cheats, the figures of the match, and the thoughts of its computer opponents. */

const TABS = ['cheats', 'ai'] as const;
type Tab = (typeof TABS)[number];
const LABELS: Readonly<Record<Tab, string>> = { cheats: 'CHEATS', ai: 'AI VIEW' };

let shownTab: Tab = 'cheats';

/** Adds the console to the page, hidden at first. */
export function mountConsole(): void {
  const head = el(
    'header',
    { id: 'debug-header' },
    el('span', { class: 'nameplate' }, '▶ DEBUG CONSOLE'),
    el('small', {}, 'CHEAT MODE ACTIVE'),
    button('✕ CLOSE', toggleDebug, { id: 'debug-close' }),
  );
  const panel = el(
    'aside',
    { id: 'debug-overlay', class: 'match-ui plate' },
    head,
    el('div', { class: 'segments' }, ...TABS.map(tabKey)),
    el('div', { id: 'debug-body-cheats' }, ...cheatTab()),
    el('div', { id: 'debug-body-ai' }, el('div', { id: 'debug-ai-content' })),
  );
  // Buttons don't get the focus when they are clicked: the next Space must be an order to the army, not a second click.
  panel.addEventListener('mousedown', (event) => {
    if ((event.target as Element).closest('button')) event.preventDefault();
  });
  letDrag(panel, head);
  document.body.append(panel);
  showTab();
}

function tabKey(tab: Tab): HTMLElement {
  const show = () => dbgSwitchTab(tab);
  return el(
    'button',
    { id: `dbg-tab-${tab}`, class: 'segment', props: { type: 'button' }, on: { click: show } },
    LABELS[tab],
  );
}

function dbgSwitchTab(tab: Tab): void {
  shownTab = tab;
  showTab();
  showNow();
}

function showTab(): void {
  for (const tab of TABS) {
    setShown(byId(`debug-body-${tab}`), tab === shownTab);
    byId(`dbg-tab-${tab}`).classList.toggle('on', tab === shownTab);
  }
}

/** Opens or closes the console. */
export function toggleDebug(): void {
  debug.debugOpen = !debug.debugOpen;
  byId('debug-overlay').classList.toggle('show', debug.debugOpen);
  if (debug.debugOpen) showNow();
}

function showNow(): void {
  resetDebugAI();
  updateDebugStats();
}

/** Refreshes what the open console shows. It runs on every drawn frame. */
export function updateDebugStats(): void {
  if (shownTab === 'cheats') refreshCheats();
  else updateDebugAI();
}
