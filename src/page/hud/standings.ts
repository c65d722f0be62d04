import { getBuildingIncome } from '../../match/economy/power';
import { SLOT_COLORS } from '../../match/world/match-setup';
import { getActiveSlots } from '../../match/world/seats';
import { buildStandings, type StandingsRow, sbRowsFromWire } from '../../match/world/standings';
import { clock, field, match, sides } from '../../match/world/state';
import { following } from '../../multiplayer/net';
import { keyLabel } from '../input/key-bindings';
import { clockText } from '../ui/clock-text';
import { el, setShown } from '../ui/element';

/** If the standings key also cycles the selection, it must be held this long to open the board. */
const SCOREBOARD_HOLD_MS = 250;
const SCOREBOARD_REFRESH_MS = 250;

let board: HTMLElement | null = null;

/** Makes the standings board, hidden. */
export function mountStandings(): void {
  board = el('div', { id: 'scoreboard', class: 'match-ui plate', hidden: true });
  document.body.append(board);
}

// ---------------------------------------------------------------- the key

/** When the standings key was pressed (null while it is up), and whether this press opened the board. */
const key = { downAt: null as number | null, shown: false };

let holdTimer: number | undefined;

/** The standings key was pressed. A `shared` key also cycles the selection: it opens the board only when it is held. */
export function sbPress(shared: boolean): void {
  if (key.downAt !== null) return;
  key.downAt = performance.now();
  if (shared) holdTimer = window.setTimeout(openByKey, SCOREBOARD_HOLD_MS);
  else openByKey();
}

function openByKey(): void {
  key.shown = true;
  showScoreboard();
}

/** The standings key was released. True after a short tap of a `shared` key, which cycles the selection. */
export function sbRelease(shared: boolean): boolean {
  const { downAt, shown } = key;
  sbCancel();
  // `downAt` is null after a press that went to a text field.
  return shared && !shown && downAt !== null && performance.now() - downAt < SCOREBOARD_HOLD_MS;
}

/** Forgets the key's state and hides the board. */
export function sbCancel(): void {
  clearTimeout(holdTimer);
  if (key.shown) hideScoreboard();
  key.downAt = null;
  key.shown = false;
}

// ---------------------------------------------------------------- the board

let refreshTimer: number | undefined;

/** Shows the board, but not over the end screen, which has the full table. */
function showScoreboard(): void {
  if (!board || document.getElementById('overlay')?.classList.contains('show')) return;
  renderBoard();
  setShown(board, true);
  clearInterval(refreshTimer);
  refreshTimer = window.setInterval(renderBoard, SCOREBOARD_REFRESH_MS);
}

function hideScoreboard(): void {
  clearInterval(refreshTimer);
  if (board) setShown(board, false);
}

function renderBoard(): void {
  board?.replaceChildren(
    el('div', { class: 'sb-head' }, el('h2', { class: 'nameplate' }, 'STANDINGS'), clockText(clock.gameTime)),
    el(
      'table',
      {},
      el('thead', {}, el('tr', {}, ...['PLAYER', 'TEAM', 'UNITS', 'BLDGS', 'OIL/S'].map((name) => el('th', {}, name)))),
      el('tbody', {}, ...currentStandings().map(tableRow)),
    ),
    el('div', { class: 'sb-foot' }, `hold ${keyLabel('scoreboard')}`),
  );
}

/** The standings of all sides. A guest gets them from its host, and has no rows before they arrive. */
export function currentStandings(): StandingsRow[] {
  const slots = getActiveSlots();
  if (match.isMultiplayer && !match.isHost) {
    return sbRowsFromWire(following.mpScoreboard, slots, match.localSide);
  }
  return buildStandings(slots, field.entities, sides.gameStats, getBuildingIncome, match.localSide);
}

function tableRow(row: StandingsRow): HTMLElement {
  const isOut = row.eliminatedAt > 0;
  const figures = isOut
    ? [el('td', { class: 'sb-gone', props: { colSpan: 3 } }, `out at ${clockText(row.eliminatedAt)}`)]
    : [row.units, row.buildings, Math.round(row.income)].map((value) => el('td', {}, value));
  return el(
    'tr',
    { class: isOut ? 'sb-out' : row.local ? 'sb-me' : '' },
    el('td', {}, colourMark(row, isOut), el('span', {}, row.name || row.side), row.ai && ' (AI)'),
    el('td', {}, row.team > 0 ? row.team : '-'),
    ...figures,
  );
}

function colourMark(row: StandingsRow, isOut: boolean): HTMLElement {
  const mark = el('i', { class: 'sb-mark' });
  mark.style.background = isOut ? '#5a6b7a' : (SLOT_COLORS[row.colorIdx]?.hud ?? '#888');
  return mark;
}
