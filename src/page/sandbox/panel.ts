import { sbFrozen } from '../../match/sandbox/mode';
import { perMatch } from '../../match/world/per-match';
import { clock, match } from '../../match/world/state';
import { type Armed, hand } from '../input/armed';
import { button } from '../ui/controls';
import { letDrag, placeAt } from '../ui/dragging';
import { el, setShown } from '../ui/element';
import { setGameSpeed } from '../ui/game-speed';
import { forget, keepValue, keptRecord } from '../ui/store';
import { choice } from './controls';
import { sidesTab } from './sides-tab';
import { spawnTab, strikeTab, worldTab } from './tabs';
import { type Tab, toolbox } from './toolbox';
import { toggleFreeze } from './tools';

const TABS: { readonly [tab in Tab]: readonly [label: string, content: () => HTMLElement[]] } = {
  spawn: ['Spawn', spawnTab],
  strike: ['Strike', strikeTab],
  sides: ['Sides', sidesTab],
  world: ['World', worldTab],
};

const SPEEDS: readonly (readonly [label: string, speed: number])[] = [
  ['¼×', 0.25],
  ['½×', 0.5],
  ['1×', 1],
  ['2×', 2],
  ['4×', 4],
];

let panel: HTMLElement;
/** The time bar and the tab bar, which stand above the open tab. */
let bars: HTMLElement;
/**
 * The content of the open tab. It scrolls separately from `bars`, and keeps its scroll position when it is drawn anew.
 */
let content: HTMLElement;

/** Makes the tool panel, which shows in a sandbox only. */
export function mountSandboxPanel(): void {
  const collapse = button('–', () => panel.classList.toggle('collapsed'), { title: 'Collapse' });
  const head = el(
    'header',
    { class: 'sandbox-head', title: 'Drag to move. Double-click to put it back.' },
    el('span', { class: 'nameplate' }, 'SANDBOX'),
    collapse,
  );
  bars = el('div', { class: 'sandbox-stack' });
  content = el('div', { class: 'sandbox-stack sandbox-tab' });
  const body = el('div', { class: 'sandbox-body', on: { click: redrawAfterButton, change: redraw } }, bars, content);
  panel = el('aside', { id: 'sandbox-panel', class: 'match-ui plate', hidden: true }, head, body);
  document.body.append(panel);
  letDrag(panel, head);
  letKeepPlace(head);
  restorePlace();
}

/**
 * What the panel showed when it was last drawn. Only values that can change without a click in the panel are kept here.
 */
const shown = perMatch(() => ({ armed: undefined as Armed | null | undefined, timeScale: Number.NaN }));

/**
 * Called in every frame: shows the panel in a sandbox, and draws it anew when keys or other panels have changed
 * something.
 */
export function showSandboxPanel(): void {
  setShown(panel, match.sandboxMode);
  document.body.classList.toggle('sandbox-docked', match.sandboxMode && !panel.classList.contains('moved'));
  if (match.sandboxMode && (shown.armed !== hand.armed || shown.timeScale !== clock.timeScale)) redraw();
}

/** After a click, redraws the panel only if a button was hit: a redraw would close a list that the click has opened. */
function redrawAfterButton({ target }: Event): void {
  if ((target as Element).closest('button')) redraw();
}

function redraw(): void {
  shown.armed = hand.armed;
  shown.timeScale = clock.timeScale;
  const [, tabContent] = TABS[toolbox.tab];
  bars.replaceChildren(timeBar(), tabBar());
  content.replaceChildren(...tabContent());
}

function timeBar(): HTMLElement {
  const isFrozen = sbFrozen();
  return el(
    'div',
    { class: 'segments' },
    choice(isFrozen ? '▶ PLAY' : '⏸ FREEZE', isFrozen, toggleFreeze, { title: 'Alt+F' }),
    ...SPEEDS.map(([label, speed]) => choice(label, clock.timeScale === speed, () => setGameSpeed(speed))),
  );
}

function tabBar(): HTMLElement {
  const show = (tab: Tab) => () => {
    toolbox.tab = tab;
    content.scrollTop = 0;
  };
  return el(
    'div',
    { class: 'sandbox-tabs' },
    ...(Object.keys(TABS) as Tab[]).map((tab) => choice(TABS[tab][0], toolbox.tab === tab, show(tab))),
  );
}

// ---------------------------------------------------------------- its place

const PLACE_KEY = 'drovane-sb-panel-pos';

function letKeepPlace(head: HTMLElement): void {
  head.addEventListener('lostpointercapture', keepPlace);
  head.addEventListener('dblclick', () => {
    panel.classList.remove('moved');
    keepPlace();
  });
}

function keepPlace(): void {
  const { left, top } = panel.getBoundingClientRect();
  if (panel.classList.contains('moved')) keepValue(PLACE_KEY, { x: left, y: top });
  else forget(PLACE_KEY);
}

function restorePlace(): void {
  const { x, y } = keptRecord(PLACE_KEY);
  if (Number.isFinite(x) && Number.isFinite(y)) placeAt(panel, x as number, y as number);
}
