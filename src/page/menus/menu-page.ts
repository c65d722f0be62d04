/*
 * Builds the menu layer shown before a match and appends it to the page once, with the main panel
 * showing and the other panels hidden. The buttons mostly hand control to other modules or to
 * `showMenuPanel`, which swaps the visible panel. State is kept in the elements themselves, under
 * fixed ids that `menu-look` and other modules look up, so an id changed here must change there
 * too. The layer must be in the document before `menuToggleMp`, `menuInit` or `offerRejoin` runs,
 * since all three find their elements by id.
 */
import { GAME_VERSION } from '../../match/world/version';
import { mpRejoinSavedMatch } from '../../multiplayer/session/saved-seat';
import { showSandboxSetup } from '../sandbox/set-up';
import { showGameConfirm } from '../ui/confirm';
import { button } from '../ui/controls';
import { append, byId, el, setShown, setText } from '../ui/element';
import { CHANGELOG } from './changelog';
import { NAME_LENGTH } from './commander';
import { creditLines, supportLinks } from './credits';
import { hostGame, hostOnline } from './lobby/hosting';
import { joinOnline, joinPanel } from './lobby/joining';
import { lobbyPanel } from './lobby/panel';
import { showSingleplayerSetup } from './main-menu';
import { menuInit, menuToggleMp, showMenuPanel, workPanel } from './menu-look';
import { openMenuOptions } from './options';
import { serversPanel, showServerBrowser } from './server-browser';
import { setupPanel } from './setup-panel';

/** Makes all screens that players see before a match: one layer with a panel for each. */
export function mountMainMenu(): void {
  const panels = [setupPanel(), lobbyPanel(), joinPanel(), serversPanel(), aboutPanel()];
  // The main panel isn't in this list, so it stays visible, in step with the layer's initial
  // `data-screen` of `main`. `showMenuPanel` compares against that value to tell whether the
  // screen changes.
  for (const panel of panels) panel.hidden = true;
  document.body.append(
    el(
      'div',
      { id: 'lobby-overlay', class: 'show', data: { screen: 'main' } },
      el('canvas', { id: 'lobby-bg-canvas', attrs: { 'aria-hidden': 'true' } }),
      el('div', { class: 'menu-shade' }),
      mainPanel(),
      ...panels,
    ),
  );
  // `#menu-mp` is built without `inert`, and its button without `aria-expanded`. This call sets
  // both, so that the closed row can't be reached with the keyboard.
  menuToggleMp(false);
  // Comes last because it reads what was just mounted: the news box is filled from the text of the
  // about panel's changelog lines, and the avatar from the name field.
  menuInit();
}

/**
 * Unlike the other panels, this one has no `.menu-back` button, so `leaveMenuPanel` finds nothing
 * to click while it shows. Its `lobby-status` line is where `sayNotYet` writes.
 */
function mainPanel(): HTMLElement {
  return el(
    'section',
    { id: 'lobby-main', class: 'menu-panel', attrs: { tabindex: '-1', 'aria-label': 'Main menu' } },
    el('div', { id: 'lobby-version' }, `v${GAME_VERSION}`),
    el(
      'header',
      { class: 'menu-brand' },
      el('p', { class: 'menu-kicker' }, 'REAL-TIME STRATEGY'),
      el('h1', {}, 'DROVANE'),
      el('div', { class: 'menu-rule' }),
      el('p', { id: 'lobby-slogan' }),
    ),
    el(
      'nav',
      { class: 'menu-entries', attrs: { 'aria-label': 'Play' } },
      entry('SKIRMISH', 'You against up to seven AI commanders', showSingleplayerSetup, { class: 'menu-entry main' }),
      entry('MULTIPLAYER', 'Host or join · online or on your LAN', () => menuToggleMp(), { id: 'menu-mp-btn' }),
      el(
        'div',
        { id: 'menu-mp' },
        el(
          'div',
          { class: 'menu-mp-row' },
          button('HOST ONLINE', hostOnline),
          button('JOIN ONLINE', joinOnline),
          el('span', { class: 'menu-mp-divider' }),
          button('HOST LAN', () => void hostGame()),
          button('JOIN LAN', () => void showServerBrowser()),
        ),
      ),
      entry('SANDBOX', 'An empty battlefield · spawn anything, command every side', showSandboxSetup, {
        title: 'An empty battlefield: spawn anything, drop strikes, command every side',
      }),
    ),
    el(
      'div',
      { class: 'menu-small' },
      button('OPTIONS', openMenuOptions, {
        id: 'lobby-options-btn',
        title: 'Volume, music, UI scale, hotkeys and graphics',
      }),
      button('ABOUT', () => showMenuPanel('lobby-about')),
      button('EXIT', confirmExit, { id: 'lobby-exit-btn' }),
    ),
    el('div', { id: 'lobby-status', class: 'menu-status', attrs: { role: 'status' } }),
    el('div', { id: 'server-indicator', hidden: true }, 'SERVER RUNNING — ', el('span', { id: 'server-ip-display' })),
    commanderBlock(),
    sideColumn(),
  );
}

function entry(
  name: string,
  subline: string,
  onClick: () => void,
  options: { id?: string; class?: string; title?: string },
): HTMLButtonElement {
  // `options` is spread after the default class, so a class given by the caller replaces
  // `menu-entry` instead of adding to it. That is why SKIRMISH passes `menu-entry main` in full.
  const made = el('button', { class: 'menu-entry', ...options, on: { click: onClick } });
  append(made, [el('span', { class: 'menu-entry-name' }, name), el('span', { class: 'menu-entry-sub' }, subline)]);
  return made;
}

/**
 * The avatar starts as C to match the field's initial value. `menuInit` then redraws it on each
 * input: "ada" gives A, and an empty or blank name falls back to C.
 */
function commanderBlock(): HTMLElement {
  return el(
    'div',
    { class: 'menu-commander' },
    el('span', { id: 'menu-av', attrs: { 'aria-hidden': 'true' } }, 'C'),
    el(
      'div',
      {},
      el(
        'div',
        { class: 'menu-commander-head' },
        el('span', {}, 'Commander'),
        el('label', { attrs: { for: 'lobby-name' }, on: { click: selectName } }, 'RENAME'),
      ),
      el('input', {
        id: 'lobby-name',
        attrs: { 'aria-label': 'Commander name', autocomplete: 'off', spellcheck: 'false' },
        props: { type: 'text', maxLength: NAME_LENGTH, value: 'Commander', placeholder: 'Commander' },
      }),
    ),
  );
}

/** Selects the old name, so that typing replaces it. */
function selectName(): void {
  // The label's `for` already moves the focus to the field, so only the selection is left to do
  // here.
  byId<HTMLInputElement>('lobby-name').select();
}

/**
 * Starts with the rejoin button hidden and the news empty. `offerRejoin` reveals the button, and
 * `menuInit` fills the news or hides its box when the changelog yields no version or no items.
 */
function sideColumn(): HTMLElement {
  return el(
    'aside',
    { class: 'menu-side' },
    button('REJOIN MATCH', mpRejoinSavedMatch, { id: 'lobby-rejoin-btn', tone: 'primary', hidden: true }),
    el(
      'div',
      { id: 'menu-news', class: 'plate' },
      el('h2', { class: 'nameplate' }, 'NEW IN ', el('span', { id: 'menu-news-ver' })),
      el('h3', { id: 'menu-news-title' }),
      el('ul', { id: 'menu-news-list' }),
      button('FULL CHANGELOG →', () => showMenuPanel('lobby-about'), { tone: 'quiet' }),
    ),
  );
}

/** Shows REJOIN MATCH for the match in this room; null hides it. */
export function offerRejoin(code: string | null): void {
  const offer = byId('lobby-rejoin-btn');
  // For null the label would read "REJOIN MATCH (null)", but the next line hides the button in
  // that case.
  setText(offer, `REJOIN MATCH (${code})`);
  setShown(offer, code !== null);
}

/**
 * The changelog here is also the source of the main menu's news, which reads the children of
 * `changelog-content` one by one. Each line must therefore remain a single child with its full
 * text.
 */
function aboutPanel(): HTMLElement {
  return workPanel(
    'lobby-about',
    'About',
    [
      button('MAIN MENU', () => showMenuPanel('lobby-main'), { class: 'menu-back' }),
      el('h1', { class: 'title' }, 'ABOUT'),
    ],
    el(
      'div',
      { class: 'about-columns' },
      el(
        'div',
        { class: 'about-credits plate' },
        el('h2', { class: 'title' }, 'DROVANE'),
        el('p', { id: 'about-version', class: 'soft' }, `v${GAME_VERSION}`),
        el('p', {}, 'War over the last oil: on land, at sea and in the air.'),
        ...creditLines(),
        supportLinks(),
      ),
      el(
        'div',
        { class: 'about-changes plate' },
        el('h2', { class: 'nameplate' }, 'CHANGELOG'),
        el(
          'div',
          { id: 'changelog-content', class: 'recess', attrs: { tabindex: '0' } },
          ...CHANGELOG.map(changelogLine),
        ),
      ),
    ),
  );
}

/** A line's look follows from how it begins, so that the changelog stays a plain text. */
function changelogLine(line: string): HTMLElement {
  const text = line.trim();
  let look = 'section';
  // The order of the tests matters. "────" also starts with a dash, so the rule test must come
  // before the name test, which then gets only lines with other text, such as "── Navy ──". A
  // blank line matches the rule pattern as well. Whatever matches nothing stays a section heading.
  if (/^v\d/.test(text)) look = 'version';
  else if (/^[─—\-\s]*$/.test(text)) look = 'rule';
  else if (text.startsWith('─')) look = 'name';
  else if (text.startsWith('•')) look = 'item';
  // Shows the untrimmed line; the trimmed copy serves only to choose the look.
  return el('div', { class: `change-${look}` }, line);
}

/** The main menu's EXIT: asks, then quits. */
function confirmExit(): void {
  showGameConfirm('Exit Drovane?', () => {
    // `desktopAPI` exists only in the desktop window, so a browser falls back to closing the
    // page's own window.
    if (globalThis.desktopAPI) globalThis.desktopAPI.quit();
    else window.close();
  });
}
