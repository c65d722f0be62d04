import { match } from '../../match/world/state';
import { byId, type Child, el, setShown, setText } from '../ui/element';
import { menuLatestNews, menuMatchSummary, menuSplitLabel, menuSwitchState } from './menu-texts';

/** The ids of the menu's panels, and the names that the style sheet uses for them. One panel shows at a time. */
const MENU_PANELS = {
  'lobby-main': 'main',
  'lobby-singleplayer': 'setup',
  'lobby-waiting': 'lobby',
  'lobby-joining': 'join',
  'lobby-servers': 'servers',
  'lobby-about': 'about',
} as const;

type MenuPanel = keyof typeof MENU_PANELS;

/** Makes a panel other than the main one. Its head begins with the button that leads back. */
export function workPanel(id: MenuPanel, name: string, head: readonly Child[], ...body: Child[]): HTMLElement {
  return el(
    'section',
    { id, class: 'menu-panel menu-work', attrs: { tabindex: '-1', 'aria-label': name } },
    el('header', { class: 'menu-head' }, ...head),
    ...body,
  );
}

/** Shows one of the menu's panels in place of the others. */
export function showMenuPanel(id: MenuPanel): void {
  for (const other of Object.keys(MENU_PANELS)) {
    const panel = document.getElementById(other);
    if (panel) setShown(panel, other === id);
  }
  const overlay = byId('lobby-overlay');
  if (overlay.dataset.screen !== MENU_PANELS[id]) {
    overlay.dataset.screen = MENU_PANELS[id];
    overlay.scrollTop = 0;
    if (id !== 'lobby-main') menuToggleMp(false);
    // The pressed button, which had the focus, is gone, so the new panel gets the focus.
    byId(id).focus({ preventScroll: true });
  }
  menuSyncAvatar();
}

/** Goes back as the panel's own button does, but not from a lobby: Escape alone must not leave the other players. */
export function leaveMenuPanel(): void {
  if (byId('lobby-overlay').dataset.screen === MENU_PANELS['lobby-waiting']) return;
  document.querySelector<HTMLButtonElement>('.menu-panel:not([hidden]) .menu-back')?.click();
}

/** Opens or closes the multiplayer buttons. Without `open`, toggles them. */
export function menuToggleMp(open?: boolean): void {
  const isOpen = byId('menu-mp').classList.toggle('open', open);
  byId('menu-mp').inert = !isOpen;
  byId('menu-mp-btn').setAttribute('aria-expanded', String(isOpen));
}

/**
 * Draws the menu's setting rows, map-type buttons, avatar and news. All but the news are kept up to date from then on.
 */
export function menuInit(): void {
  for (const row of byId('lobby-overlay').querySelectorAll<HTMLButtonElement>('.btn-ocean')) {
    menuPaintRow(row);
    watch(row, { childList: true, characterData: true, subtree: true }, () => menuPaintRow(row));
  }
  for (const strip of document.querySelectorAll<HTMLElement>('.menu-seg')) {
    strip.addEventListener('click', menuSegClick);
    const picker = pickerOf(strip);
    if (!picker) continue;
    picker.addEventListener('change', menuSyncMapModes);
    watch(picker, { childList: true, attributes: true, attributeFilter: ['disabled'] }, menuSyncMapModes);
  }
  menuSyncMapModes();
  byId('lobby-name').addEventListener('input', menuSyncAvatar);
  menuSyncAvatar();
  menuFillNews();
}

function watch(element: Element, what: MutationObserverInit, onChange: () => void): void {
  new MutationObserver(onChange).observe(element, what);
}

/**
 * Draws a "LABEL: VALUE" button as a setting's row. The button's own text stays, but the style sheet hides it, and two
 * child elements show the label and the value. Setting a new text removes these elements; the next call adds them
 * again.
 */
function menuPaintRow(row: HTMLButtonElement): void {
  const { k, v } = menuSplitLabel(row.textContent ?? '');
  if (!v) return;
  const state = menuSwitchState(row.id, v);
  setData(row, 'k', k);
  setData(row, 'v', v);
  setData(row, 'sw', state);
  menuRowSpan(row, 'row-k', k);
  menuRowSpan(row, 'row-v', v);
}

function menuRowSpan(row: HTMLElement, className: string, text: string): void {
  let span = row.querySelector<HTMLElement>(`:scope > .${className}`);
  if (!span) {
    span = el('span', { class: className });
    row.append(span);
  }
  setData(span, 't', text);
}

function setData(element: HTMLElement, name: string, value: string): void {
  if (value === '') delete element.dataset[name];
  else if (element.dataset[name] !== value) element.dataset[name] = value;
}

/** Shows each map-type list as a row of buttons, the chosen one lit. */
export function menuSyncMapModes(): void {
  for (const strip of document.querySelectorAll<HTMLElement>('.menu-seg')) {
    const picker = pickerOf(strip);
    if (!picker) continue;
    if (strip.childElementCount !== picker.options.length)
      strip.replaceChildren(...[...picker.options].map(mapModeKey));
    for (const key of strip.querySelectorAll('button')) {
      const on = key.dataset.k === picker.value;
      key.classList.toggle('on', on);
      key.setAttribute('aria-pressed', String(on));
      key.disabled = picker.disabled;
    }
  }
}

function mapModeKey(option: HTMLOptionElement): HTMLButtonElement {
  return el('button', { class: 'segment', title: option.title, data: { k: option.value } }, option.text);
}

function menuSegClick(event: MouseEvent): void {
  const key = (event.target as Element).closest('button');
  const picker = pickerOf(event.currentTarget as HTMLElement);
  if (!key || key.disabled || !picker || picker.disabled || picker.value === key.dataset.k) return;
  picker.value = key.dataset.k ?? '';
  picker.dispatchEvent(new Event('change', { bubbles: true }));
  menuSyncMapModes();
}

function pickerOf(strip: HTMLElement): HTMLSelectElement | null {
  return document.getElementById(strip.dataset.select ?? '') as HTMLSelectElement | null;
}

/** Tells on the set-up screen who fights whom. */
export function menuSyncSummary(): void {
  const { head, versus } = menuMatchSummary(match.gameSlots);
  setText(byId('menu-sp-sum'), head);
  setText(byId('menu-sp-vs'), versus);
}

/** The avatar is the first letter of the commander's name. */
export function menuSyncAvatar(): void {
  const name = byId<HTMLInputElement>('lobby-name').value.trim();
  setText(byId('menu-av'), ([...name][0] ?? 'C').toUpperCase());
}

function menuFillNews(): void {
  const lines = [...byId('changelog-content').children].map((line) => line.textContent ?? '');
  const { ver, title, items } = menuLatestNews(lines, 3);
  setShown(byId('menu-news'), ver !== '' && items.length > 0);
  setText(byId('menu-news-ver'), ver);
  setText(byId('menu-news-title'), title);
  setShown(byId('menu-news-title'), title !== '');
  byId('menu-news-list').replaceChildren(...items.map((item) => el('li', {}, item)));
}
