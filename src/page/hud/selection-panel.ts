import { BDEF } from '../../match/world/buildings';
import { type Entity, getById } from '../../match/world/entity';
import { selection } from '../../match/world/state';
import { getHPColor } from '../drawing/overlays/health-colour';
import { selectionChanged } from '../input/selection';
import { byId, el, setText } from '../ui/element';
import { buildingLines } from './building-lines';
import { updateLiveLabels } from './live-labels';
import { refreshTooltip } from './tooltip';
import { unitLines } from './unit-lines';

/** The figures are refreshed five times a second, because nobody reads faster. */
const REFRESH_MS = 200;
/** How many lines fit in the normal font size, the hit points included. */
const MOST_LINES = 8;
/** How many lines fit into one column in the small font size. Only a Dreadnought has more. */
const MOST_SMALL_LINES = 10;
/** How many chips fit into the narrow panel. */
const MOST_CHIPS = 14;
const RESTING_BLUE = '#44aaff';

let parts: ReturnType<typeof makeParts>;

/** Makes the elements that describe the selection inside `sel-info`. */
export function mountSelectionPanel(): void {
  parts = makeParts();
  const { name, bar, stats, count } = parts;
  byId('sel-info').append(name, el('div', { id: 'sel-hp-bar-bg' }, bar), stats, count);
  byId('bottom-panel').classList.add('plate');
}

function makeParts() {
  return {
    name: el('div', { id: 'sel-name' }, 'DROVANE'),
    bar: el('div', { id: 'sel-hp-bar' }),
    stats: el('div', { id: 'sel-stats' }),
    count: el('div', { id: 'sel-count' }),
  };
}

// ---------------------------------------------------------------- the refresh

/** When the panel was last refreshed, in ms of the machine's clock. */
let refreshedAt = Number.NEGATIVE_INFINITY;
/** The selected ids at the last refresh, and the living entities among them. Both lists are reused. */
const shownIds: number[] = [];
const selected: Entity[] = [];

/** Refreshes the panel that describes what is selected: at once for a new selection, otherwise every `REFRESH_MS`. */
export function updateSelectionInfo(): void {
  const now = performance.now();
  if (now - refreshedAt < REFRESH_MS && !isSelectionNew()) return;
  refreshedAt = now;
  updateLiveLabels();
  refreshTooltip();

  shownIds.length = 0;
  selected.length = 0;
  for (const id of selection.selectedIds) {
    shownIds.push(id);
    const entity = getById(id);
    if (entity && !entity.dead) selected.push(entity);
  }
  const [only] = selected;
  if (!only) showNothing();
  else if (selected.length === 1) showOne(only);
  else showSeveral();
}

function isSelectionNew(): boolean {
  let at = 0;
  for (const id of selection.selectedIds) if (shownIds[at++] !== id) return true;
  return at !== shownIds.length;
}

function showNothing(): void {
  setText(parts.name, 'DROVANE');
  setText(parts.stats, 'Select units or buildings');
  fitPanel(false, false);
  setText(parts.count, '');
  showBar(1, RESTING_BLUE);
}

function showOne(entity: Entity): void {
  const share = entity.hp / entity.maxHp;
  const lines = entity.isBuilding ? buildingLines(entity) : unitLines(entity);
  setText(parts.name, nameOf(entity));
  setText(parts.stats, [`HP: ${Math.ceil(entity.hp)}/${entity.maxHp}`, ...lines].join('\n'));
  fitPanel(lines.length >= MOST_LINES, lines.length >= MOST_SMALL_LINES);
  setText(parts.count, '');
  showBar(share, getHPColor(share));
}

/** `isLong` makes the font smaller, for a long text. `isWide` makes the panel wider and gives the text two columns. */
function fitPanel(isLong: boolean, isWide: boolean): void {
  parts.stats.classList.toggle('long', isLong);
  parts.stats.classList.toggle('two-columns', isWide);
}

/** A silo is named after the missile that it fires. */
function nameOf(entity: Entity): string {
  const isSilo = entity.isBuilding && entity.def.launcher === 'silo';
  if (isSilo && entity.upgradeLevel >= 4) return 'SPLITTER LAUNCHER';
  if (isSilo && entity.upgradeLevel === 3) return 'NUKE LAUNCHER';
  return typeName(entity).toUpperCase();
}

function typeName(entity: Entity): string {
  return (entity.isBuilding ? BDEF[entity.type] : entity.def).name;
}

function showSeveral(): void {
  let shares = 0;
  let buildings = 0;
  for (const entity of selected) {
    shares += entity.hp / entity.maxHp;
    if (entity.isBuilding) buildings++;
  }
  const units = selected.length - buildings;
  const share = shares / selected.length;
  const counts = `${units > 0 ? `${units} units ` : ''}${buildings > 0 ? `${buildings} buildings ` : ''}`;
  setText(parts.name, 'MULTIPLE SELECTED');
  setText(parts.stats, `${counts}· ${selected.length} total`);
  renderSelectionChips(parts.count, selected);
  fitPanel(false, parts.count.childElementCount > MOST_CHIPS);
  showBar(share, getHPColor(share));
}

/**
 * The values last written to the health bar. New ones are compared with these, because the page returns a colour in
 * another form.
 */
const barShown = { width: '', colour: '' };

function showBar(share: number, colour: string): void {
  const width = `${share * 100}%`;
  if (width !== barShown.width) parts.bar.style.width = barShown.width = width;
  if (colour !== barShown.colour) parts.bar.style.background = barShown.colour = colour;
}

// ---------------------------------------------------------------- one chip a type

/** The types and their counts that the chips show. */
let chipSignature = '';

/** One chip for each type. A click on a chip keeps only that type selected. */
function renderSelectionChips(countEl: HTMLElement, sel: readonly Entity[]): void {
  const numbers = new Map<string, { name: string; count: number }>();
  for (const entity of sel) {
    const known = numbers.get(entity.type);
    if (known) known.count++;
    else numbers.set(entity.type, { name: typeName(entity), count: 1 });
  }
  const signature = [...numbers].map(([type, { count }]) => `${type}:${count}`).join(',');
  if (signature === chipSignature && countEl.hasChildNodes()) return;
  chipSignature = signature;
  countEl.replaceChildren(
    ...[...numbers].map(([type, { name, count }]) =>
      el(
        'button',
        {
          class: 'sel-chip',
          title: `Select only ${name}`,
          data: { type },
          props: { type: 'button' },
          on: { click: () => selectOnly(type) },
        },
        `${count}× ${name}`,
      ),
    ),
  );
}

function selectOnly(type: string): void {
  const { selectedIds } = selection;
  const kept = [...selectedIds].filter((id) => {
    const entity = getById(id);
    return entity?.type === type && !entity.dead;
  });
  if (kept.length === 0) return;
  selectedIds.clear();
  for (const id of kept) selectedIds.add(id);
  chipSignature = '';
  selectionChanged();
}
