/*
 * Turns the match counters into a statistics panel with an overview table, a panel for each active
 * seat and a page of line graphs. The panel leaves here as a markup string, which carries no event
 * listeners, so the caller has to put it into the page first and then run the set-up of the tabs
 * and of dragging on those elements. The tables hold the figures of the moment they were built,
 * while a graph reads the sampled history again whenever it is drawn. The graph being shown is
 * remembered in one module variable, which a new build resets.
 */
import { type SeatKey, SLOT_COLORS } from '../../match/world/match-setup';
import { getActiveSlots, type Slot, sideDisplayName } from '../../match/world/seats';
import { clock, match, sides } from '../../match/world/state';
import type { HistorySample, SideStats } from '../../match/world/statistics';
import { clockText } from '../ui/clock-text';
import { button } from '../ui/controls';
import { el, setText } from '../ui/element';

/**
 * `history` is left out because it is a list of samples for the graphs, not a single figure that a
 * table cell could show.
 */
type Counter = Exclude<keyof SideStats, 'history'>;
/** A counter, or a function that returns the text. */
type Figure = Counter | ((stats: SideStats) => string);
type Row = readonly [label: string, figure: Figure];

/**
 * The overview takes both its headings and its cells from this list, so a new entry adds a whole
 * column and the two can't get out of step.
 */
const COLUMNS: readonly Row[] = [
  ['Result', outcome],
  ['Units Killed', 'unitsKilled'],
  ['Units Lost', 'unitsLost'],
  ['K/D', killRatio],
  ['Bldgs Destroyed', 'buildingsDestroyed'],
  ['Bldgs Lost', 'buildingsLost'],
  ['Army Value Destroyed', 'valueKilled'],
  ['Damage Dealt', 'damageDealt'],
  ['Oil Earned', 'totalOilEarned'],
  ['Peak Income /s', 'peakIncome'],
  ['Peak Army', 'peakUnits'],
  ['Peak Army Value', 'peakArmyValue'],
];

/**
 * The sections of a seat's own panel, in display order. A plain counter is named by its key; a
 * figure that has to be worked out is a function, which may ignore the seat's statistics, as the
 * game duration does.
 */
const SECTIONS: readonly (readonly [title: string, rows: readonly Row[]])[] = [
  [
    'COMBAT',
    [
      ['Units Killed', 'unitsKilled'],
      ['Units Lost', 'unitsLost'],
      ['Buildings Destroyed', 'buildingsDestroyed'],
      ['Buildings Lost', 'buildingsLost'],
      ['Kill / Loss Ratio', killRatio],
      ['Aircraft Shot Down', 'killedAircraft'],
      ['Ships Sunk', 'killedShips'],
      ['Army Value Destroyed', 'valueKilled'],
      ['Value Lost', 'valueLost'],
      ['Damage Dealt', 'damageDealt'],
      ['Damage Taken', 'damageTaken'],
    ],
  ],
  [
    'ECONOMY',
    [
      ['Total Oil Earned', 'totalOilEarned'],
      ['Oil Spent', ({ oilSpent }) => figureText(Number.isFinite(oilSpent) ? oilSpent : 0)],
      ['Peak Income (oil/s)', 'peakIncome'],
      ['Buildings Placed', 'buildingsBuilt'],
      ['Upgrades Completed', 'upgradesDone'],
      ['Research Completed', 'researchDone'],
    ],
  ],
  [
    'FORCES TRAINED',
    [
      ['Units Trained', 'unitsBuilt'],
      ['Infantry', 'trainedInfantry'],
      ['Vehicles', 'trainedVehicles'],
      ['Aircraft', 'trainedAircraft'],
      ['Ships', 'trainedShips'],
      ['Experimental', 'trainedExperimental'],
    ],
  ],
  [
    'MISSILES',
    [
      ['Missiles Launched', 'missilesFired'],
      ['Nukes Launched', 'nukesFired'],
      ['Tactical Missiles', 'tacticalFired'],
    ],
  ],
  [
    'PEAKS',
    [
      ['Most Units At Once', 'peakUnits'],
      ['Most Buildings At Once', 'peakBuildings'],
      ['Largest Army Value', 'peakArmyValue'],
    ],
  ],
  [
    'RESULT',
    [
      ['Outcome', outcome],
      ['Game Duration', () => clockText(clock.gameTime)],
    ],
  ],
];

/**
 * The order here is the order of the PREV and NEXT buttons. Stepping and the "1/8" label use the
 * list's length, so an added graph needs no other change.
 */
const STAT_GRAPHS: readonly (readonly [title: string, field: keyof HistorySample])[] = [
  ['Army Size', 'units'],
  ['Base Size', 'buildings'],
  ['Oil In Hand', 'oil'],
  ['Total Oil Earned', 'earned'],
  ['Kills', 'kills'],
  ['Losses', 'losses'],
  ['Army Value', 'value'],
  ['Income (oil/s)', 'income'],
];

/**
 * Index into `STAT_GRAPHS`. It outlives a change of tab, so returning to the graphs shows the one
 * last viewed.
 */
let statGraphIdx = 0;

// ---------------------------------------------------------------- the panel

/**
 * The whole statistics panel with the present figures, as markup. It is built from elements first, so that the names of
 * players, which come from other machines, are escaped.
 */
export function buildStatsHTML(): string {
  statGraphIdx = 0;
  const slots = getActiveSlots();
  return el(
    'div',
    {},
    el(
      'div',
      { class: 'stats-drag-header' },
      el('span', { class: 'nameplate' }, `MATCH STATISTICS · ${clockText(clock.gameTime)}`),
      el('small', { class: 'faint' }, 'drag to move · drag the corner to resize'),
    ),
    tabStrip(slots),
    panelFor('_overview', overviewTable(slots)),
    ...slots.map((slot) => panelFor(slot.side, ...sidePanel(slot.side))),
    panelFor('_graphs', ...graphPanel()),
  ).innerHTML;
}

/**
 * A tab and its panel are tied together only by their key: `data-tab` here must equal `data-panel`
 * in `panelFor`.
 */
function tabStrip(slots: readonly Slot[]): HTMLElement {
  return el(
    'div',
    { class: 'stat-tabs', attrs: { role: 'tablist' } },
    tab('_overview', 'OVERVIEW'),
    ...slots.map((slot) => {
      const dot = el('i', { class: 'stat-dot' });
      // Set as an inline style, the colour becomes part of the markup and so survives the trip
      // through `innerHTML`.
      dot.style.background = colourOf(slot);
      return tab(slot.side, dot, labelOf(slot));
    }),
    tab('_graphs', 'GRAPHS'),
  );
}

function tab(key: string, ...label: (string | Node)[]): HTMLElement {
  // The overview starts out chosen. `panelFor` makes the same choice for the panels, and the two
  // must agree, since nothing calls `showTab` until the first click.
  const isFirst = key === '_overview';
  return el(
    'button',
    {
      class: isFirst ? 'stat-tab active' : 'stat-tab',
      data: { tab: key },
      attrs: { type: 'button', role: 'tab', 'aria-selected': String(isFirst) },
    },
    ...label,
  );
}

function panelFor(key: string, ...content: Node[]): HTMLElement {
  const looks = key === '_overview' ? 'stat-panel active' : 'stat-panel';
  return el('div', { class: looks, data: { panel: key }, attrs: { role: 'tabpanel' } }, ...content);
}

function overviewTable(slots: readonly Slot[]): HTMLElement {
  const head = ['Player', ...COLUMNS.map(([label]) => label)];
  return el(
    'table',
    {},
    el('thead', {}, el('tr', {}, ...head.map((label) => el('th', {}, label)))),
    el('tbody', {}, ...slots.map(overviewRow)),
  );
}

function overviewRow(slot: Slot): HTMLElement {
  const stats = sides.gameStats[slot.side];
  const name = el('th', { attrs: { scope: 'row' } }, labelOf(slot));
  name.style.color = colourOf(slot);
  return el('tr', {}, name, ...COLUMNS.map(([, figure]) => el('td', {}, figureOf(stats, figure))));
}

function sidePanel(side: SeatKey): HTMLElement[] {
  const stats = sides.gameStats[side];
  const sections = SECTIONS.map(([title, rows]) =>
    section(
      title,
      rows.map(([label, figure]) => [label, figureOf(stats, figure)]),
    ),
  );
  // Clicks and hotkeys are counted once, not for each side, so they appear only in the panel of
  // the local side.
  const { mouseClicks, hotkeysUsed } = sides.gameStats.shared;
  const input = [
    ['Mouse Clicks', figureText(mouseClicks)],
    ['Hotkeys Used', figureText(hotkeysUsed)],
  ] as const;
  return side === match.localSide ? [...sections, section('INPUT', input)] : sections;
}

function section(title: string, rows: readonly (readonly [label: string, value: string])[]): HTMLElement {
  return el(
    'section',
    {},
    el('h3', {}, title),
    ...rows.map(([label, value]) => el('p', {}, el('span', {}, label), el('b', {}, value))),
  );
}

/**
 * The buttons get empty handlers because listeners would be lost in the markup anyway;
 * `initStatTabs` finds them by id and attaches the real ones. The canvas has 2080 by 600 pixels
 * for a drawing of 1040 by 300 units. The label stays empty until the first drawing fills it.
 */
function graphPanel(): HTMLElement[] {
  const canvas = el('canvas', {
    id: 'stat-graph',
    attrs: { width: `${GRAPH.width * GRAPH.sharpness}`, height: `${GRAPH.height * GRAPH.sharpness}` },
  });
  return [
    canvas,
    el(
      'div',
      { class: 'stat-graph-steps' },
      button('◂ PREV', () => {}, { id: 'stat-graph-prev' }),
      el('span', { id: 'stat-graph-label', attrs: { role: 'status' } }),
      button('NEXT ▸', () => {}, { id: 'stat-graph-next' }),
    ),
  ];
}

function labelOf(slot: Slot): string {
  return sideDisplayName(slot.side).toUpperCase() + (slot.type === 'human' ? '' : ' (AI)');
}

function colourOf(slot: Slot): string {
  // White stands in when the colour index has no entry in the list.
  return SLOT_COLORS[slot.colorIdx]?.hud ?? '#ffffff';
}

// ---------------------------------------------------------------- figures

function figureOf(stats: SideStats, figure: Figure): string {
  return typeof figure === 'function' ? figure(stats) : figureText(stats[figure]);
}

/** Statistics from another machine may hold anything. A value that isn't a number is shown unchanged. */
function figureText(value: unknown): string {
  // Fractions are cut off, not rounded: 1234.9 is shown as "1,234". The test also fails for NaN
  // and infinity, which then appear as those words.
  return Number.isFinite(value) ? Math.floor(value as number).toLocaleString('en-US') : String(value);
}

/**
 * 7 kills and 2 losses give "3.50". Without losses a division would make no sense, so 5 kills give
 * "∞" and no kills "0.00".
 */
function killRatio({ unitsKilled, unitsLost }: SideStats): string {
  if (unitsLost > 0) return (unitsKilled / unitsLost).toFixed(2);
  return unitsKilled > 0 ? '∞' : '0.00';
}

/**
 * An elimination time of 0 means that the side is still in the match.
 */
function outcome({ eliminatedAt }: SideStats): string {
  return eliminatedAt > 0 ? `Out at ${clockText(eliminatedAt)}` : 'Standing';
}

// ---------------------------------------------------------------- tabs

/** The graph is drawn this long after its tab is opened, so that its panel is laid out by then. */
const GRAPH_DELAY_MS = 50;

/** Makes the tabs of a built panel work. */
export function initStatTabs(container: HTMLElement): void {
  const tabs = [...container.querySelectorAll<HTMLElement>('.stat-tab')];
  const panels = [...container.querySelectorAll<HTMLElement>('.stat-panel')];
  // Call this once for each inserted panel. A second call on the same elements would add a second
  // set of listeners, and each press of NEXT would then skip a graph.
  for (const tab of tabs) tab.addEventListener('click', () => showTab(tab, tabs, panels));
  const step = (id: string, dir: number) =>
    container.querySelector(`#${id}`)?.addEventListener('click', () => statGraphStep(dir));
  step('stat-graph-prev', -1);
  step('stat-graph-next', 1);
}

function showTab(chosen: HTMLElement, tabs: readonly HTMLElement[], panels: readonly HTMLElement[]): void {
  const key = chosen.dataset.tab;
  for (const tab of tabs) {
    tab.classList.toggle('active', tab === chosen);
    tab.setAttribute('aria-selected', String(tab === chosen));
    // Clears the tint that an earlier choice left behind, since inline colours would otherwise
    // outlast the `active` class.
    tab.style.color = tab.style.borderBottomColor = '';
  }
  for (const panel of panels) panel.classList.toggle('active', panel.dataset.panel === key);
  // The overview and graph keys match no seat, so those tabs get no inline colour and keep the
  // look of their class.
  const slot = getActiveSlots().find(({ side }) => side === key);
  if (slot) chosen.style.color = chosen.style.borderBottomColor = colourOf(slot);
  // If the panel is gone when the timer fires, `drawGraph` finds no canvas and does nothing.
  if (key === '_graphs') setTimeout(drawStatGraphs, GRAPH_DELAY_MS);
}

// ---------------------------------------------------------------- graphs

function statGraphStep(dir: number): void {
  // Adding the length keeps the index from going negative: one step back from 0 is (0 - 1 + 8) % 8
  // = 7, the last graph.
  statGraphIdx = (statGraphIdx + dir + STAT_GRAPHS.length) % STAT_GRAPHS.length;
  drawStatGraphs();
}

function drawStatGraphs(): void {
  const [title, field] = STAT_GRAPHS[statGraphIdx];
  drawGraph('stat-graph', title, getActiveSlots(), field);
  const label = document.getElementById('stat-graph-label');
  if (label) setText(label, `${title}  (${statGraphIdx + 1}/${STAT_GRAPHS.length})`);
}

/** The graph's size in drawing units, and the canvas pixels for each unit: 2, so that an enlarged graph stays sharp. */
const GRAPH = { width: 1040, height: 300, sharpness: 2 };
/**
 * Room around the plot: the title and legend go above it, the times below and the values to its
 * left.
 */
const INSET = { top: 32, bottom: 26, left: 50, right: 16 };
const GRID = 'rgba(255, 255, 255, 0.09)';
const GRID_TEXT = '#8aa1a7';
/**
 * The time axis covers at least this much, so the first samples of a match aren't stretched over
 * the full width.
 */
const SHORTEST_SECONDS = 60;

/**
 * The highest value and the last time on the graph's axes. `x` and `y` turn a time and a value into a place on the
 * canvas.
 */
interface Scale {
  value: number;
  seconds: number;
  x(seconds: number): number;
  y(value: number): number;
}

/** Draws one line for each side through its samples. */
function drawGraph(canvasId: string, title: string, slots: readonly Slot[], field: keyof HistorySample): void {
  const canvas = document.getElementById(canvasId);
  const ctx = canvas instanceof HTMLCanvasElement ? canvas.getContext('2d') : null;
  if (!ctx) return;
  const { width, height, sharpness } = GRAPH;
  // This replaces the transform instead of adding to it, so repeated drawings on one canvas don't
  // grow. From here on, all places are in drawing units.
  ctx.setTransform(sharpness, 0, 0, sharpness, 0, 0);
  ctx.clearRect(0, 0, width, height);
  ctx.lineWidth = 1;
  // A canvas context doesn't take over the page's font by itself, so the family is read from the
  // element's computed style.
  const family = getComputedStyle(ctx.canvas).fontFamily;
  ctx.font = `13px ${family}`;
  // All sides share one scale, which makes their lines comparable.
  const scale = scaleOf(slots, field, width, height);
  drawValueGrid(ctx, scale, width);
  drawTimes(ctx, scale, height);
  ctx.fillStyle = '#edf3f1';
  ctx.textAlign = 'left';
  ctx.font = `600 16px ${family}`;
  ctx.fillText(title, INSET.left, 22);
  for (const slot of slots) drawLine(ctx, scale, slot, field);
  // The legend measures names in the current font, so the title's larger one has to be undone
  // first.
  ctx.font = `13px ${family}`;
  drawLegend(ctx, slots, width);
}

function scaleOf(slots: readonly Slot[], field: keyof HistorySample, width: number, height: number): Scale {
  // Starting at 1 and 60 rather than 0 keeps `x` and `y` from dividing by zero when there are no
  // samples yet.
  let value = 1;
  let seconds = SHORTEST_SECONDS;
  for (const slot of slots) {
    for (const sample of sides.gameStats[slot.side].history) {
      // A missing or NaN field counts as 0, because a single NaN would make the maximum NaN and
      // spoil the whole scale.
      value = Math.max(value, sample[field] || 0);
      seconds = Math.max(seconds, sample.t || 0);
    }
  }
  // Leaves about a tenth of headroom above the highest line: 45 becomes 49.5 and then 50.
  value = Math.ceil(value * 1.1);
  const plotW = width - INSET.left - INSET.right;
  const bottom = height - INSET.bottom;
  return {
    value,
    seconds,
    x: (at) => INSET.left + (at / seconds) * plotW,
    // Canvas places grow downwards, so the height is subtracted: 0 lies at 274, the lower edge of
    // the plot, and the highest value at 32.
    y: (of) => bottom - (of / value) * (bottom - INSET.top),
  };
}

function drawValueGrid(ctx: CanvasRenderingContext2D, scale: Scale, width: number): void {
  ctx.strokeStyle = GRID;
  ctx.fillStyle = GRID_TEXT;
  ctx.textAlign = 'right';
  // Five lines, at 0 and each quarter. With a top of 50 the labels read 0, 13, 25, 38 and 50; only
  // the text is rounded, not the line's place.
  for (let quarter = 0; quarter <= 4; quarter++) {
    const value = (scale.value * quarter) / 4;
    const y = scale.y(value);
    ctx.beginPath();
    ctx.moveTo(INSET.left, y);
    ctx.lineTo(width - INSET.right, y);
    ctx.stroke();
    ctx.fillText(Math.round(value).toLocaleString('en-US'), INSET.left - 6, y + 4);
  }
}

/**
 * Sets no fill colour of its own: the labels use the one that `drawValueGrid` left, so it has to
 * run first.
 */
function drawTimes(ctx: CanvasRenderingContext2D, scale: Scale, height: number): void {
  // About one interval a minute, but from 3 to 8 of them. 300 seconds give 5 intervals of a
  // minute; 600 seconds are held to 8 of 75 seconds, whose labels are rounded down to whole
  // minutes.
  const intervals = Math.max(3, Math.min(8, Math.floor(scale.seconds / 60)));
  ctx.textAlign = 'center';
  for (let i = 0; i <= intervals; i++) {
    const seconds = Math.round((scale.seconds * i) / intervals);
    ctx.fillText(`${Math.floor(seconds / 60)}m`, scale.x(seconds), height - 6);
  }
}

function drawLine(ctx: CanvasRenderingContext2D, scale: Scale, slot: Slot, field: keyof HistorySample): void {
  const { history } = sides.gameStats[slot.side];
  // A single sample makes no line.
  if (history.length < 2) return;
  // Saving and restoring keeps the transparency and thick stroke out of the legend and the next
  // drawing.
  ctx.save();
  ctx.globalAlpha = 0.85;
  ctx.strokeStyle = colourOf(slot);
  ctx.lineWidth = 2.5;
  ctx.lineJoin = 'round';
  ctx.beginPath();
  // On an empty path the first `lineTo` only sets the starting point, so no `moveTo` is needed.
  for (const sample of history) ctx.lineTo(scale.x(sample.t || 0), scale.y(sample[field] || 0));
  ctx.stroke();
  ctx.restore();
}

/** This many names fit beside the title. */
const LEGEND_COLUMNS = 4;

/** Names the sides at the right edge: up to four in one row, more in two rows. */
function drawLegend(ctx: CanvasRenderingContext2D, slots: readonly Slot[], width: number): void {
  const names = slots.map(({ side }) => sideDisplayName(side).slice(0, 21));
  const columns = Math.min(slots.length, LEGEND_COLUMNS);
  // The widest name sets the width of every column. The extra 26 units hold the colour square,
  // which starts 16 to the left of its name, and a gap of 10 before it.
  const step = Math.max(...names.map((name) => ctx.measureText(name).width)) + 26;
  // Where the first name starts. Adding 26 back takes off the last column's spare room, so that
  // the widest name there ends exactly at the right inset.
  const left = width - INSET.right + 26 - columns * step;
  // Two rows have their baselines at 13 and 28, a single row at 21.
  const top = slots.length > columns ? 13 : 21;
  ctx.textAlign = 'left';
  slots.forEach((slot, i) => {
    const x = left + (i % columns) * step;
    const y = top + Math.floor(i / columns) * 15;
    ctx.fillStyle = colourOf(slot);
    ctx.fillRect(x - 16, y - 9, 10, 10);
    ctx.fillText(names[i], x, y);
  });
}

// ---------------------------------------------------------------- dragging

/**
 * Lets the player drag a built panel by its header. Its old place in the layout stays reserved, so that nothing else
 * moves.
 */
export function initStatsDrag(panel: HTMLElement): void {
  // Drops the shift of an earlier drag, so that the panel really is at the zero offset assumed
  // below.
  panel.removeAttribute('style');
  const header = panel.querySelector<HTMLElement>('.stats-drag-header');
  if (!header) return;
  /**
   * How far the panel is from its place in the layout, and that distance minus the pointer's position when a drag
   * began.
   */
  const offset = { x: 0, y: 0 };
  const lead = { x: 0, y: 0 };
  header.addEventListener('pointerdown', (event) => {
    if (event.button !== 0) return;
    // With the capture, moves keep reaching the header even when the pointer gets ahead of it and
    // leaves it.
    header.setPointerCapture(event.pointerId);
    // Pressing at 400 with no offset gives a lead of -400, so a move to 430 shifts the panel by
    // 30. A next press at 500 gives 30 - 500 = -470, and the panel goes on from 30 without a jump.
    lead.x = offset.x - event.clientX;
    lead.y = offset.y - event.clientY;
  });
  // When the mouse button is released, the browser ends the capture by itself.
  header.addEventListener('pointermove', (event) => {
    // Ignores a pointer that merely passes over the header without a drag.
    if (!header.hasPointerCapture(event.pointerId)) return;
    offset.x = event.clientX + lead.x;
    offset.y = event.clientY + lead.y;
    panel.style.translate = `${offset.x}px ${offset.y}px`;
  });
}
