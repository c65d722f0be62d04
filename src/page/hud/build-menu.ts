import { atBuildCap, ownBuildingCount } from '../../match/economy/placement';
import { getBuildingIncome } from '../../match/economy/power';
import { isPumping } from '../../match/world/building-states';
import { BDEF, type BuildingType } from '../../match/world/buildings';
import type { SideKey } from '../../match/world/match-setup';
import { canAfford, getOil } from '../../match/world/oil';
import { perMatch } from '../../match/world/per-match';
import { clock, field, match, options } from '../../match/world/state';
import { syncMinimapSize } from '../drawing/minimap/minimap';
import { buildingInHand } from '../input/armed';
import { startBuildMode } from '../input/arming';
import { keyLabel, keyLabels, type Placeable } from '../input/key-bindings';
import { repositionMinimap } from '../input/minimap';
import { isOrderKey } from '../input/order-keys';
import { byId, el } from '../ui/element';
import { keep, kept } from '../ui/store';
import { actionButton } from './action-button';
import { BUILDING_ROLE } from './building-roles';
import { giveTip, tipCost, tipRole, tipRow, tipTitle, tipWhy } from './hover-text';
import { refreshResearchCards } from './research-panel';
import { hideTooltip } from './tooltip';

const BUILD_MENU_TABS = ['economy', 'production', 'defense'] as const;
type BuildMenuTab = (typeof BUILD_MENU_TABS)[number];

/** The tab of every button, in the order of the buttons. */
const TAB_OF: Readonly<Record<Placeable, BuildMenuTab>> = {
  OIL_DERRICK: 'economy',
  OIL_PLATFORM: 'economy',
  POWER_PLANT: 'economy',
  NUCLEAR_PLANT: 'economy',
  RADAR: 'economy',
  BARRACKS: 'production',
  VEHICLE_FACTORY: 'production',
  AIRFIELD: 'production',
  NAVAL_DOCK: 'production',
  EXPERIMENTAL_FACTORY: 'production',
  TECH_CENTER: 'production',
  WALL: 'defense',
  GUN_TURRET: 'defense',
  ARTILLERY_TOWER: 'defense',
  TESLA_COIL: 'defense',
  AA_TURRET: 'defense',
  SAM_TOWER: 'defense',
  MISSILE_LAUNCHER: 'defense',
  MISSILE_SHIELD: 'defense',
  BUNKER: 'defense',
  SHADOW_LAUNCHER: 'defense',
  TACTICAL_LAUNCHER: 'defense',
};

const BUILD_TAB_KEY = 'drovane-build-tab';

/** The wheel changes the tab at most once in this time, because a trackpad sends a stream of small steps. */
const WHEEL_PAUSE_MS = 150;
/** The minimap is fitted to the menu after this delay, which gives the page time to lay out the menu. */
const REFIT_DELAY_MS = 50;

/** The buttons of the built menu, and the version of the key labels on them. */
let buildButtons: { type: BuildingType; button: HTMLButtonElement }[] = [];
let labelsVersion = -1;

// ---------------------------------------------------------------- the menu

/** Builds the menu, unless it already shows the present keys. */
export function ensureBuildMenu(): void {
  if (labelsVersion === keyLabels.version) return;
  labelsVersion = keyLabels.version;
  buildButtons = [];
  const strip = el('div', { id: 'build-tabs', attrs: { role: 'tablist' } }, ...BUILD_MENU_TABS.map(buildTab));
  turnTabsByWheel(strip);
  const panes = el('div', { id: 'build-panes' }, ...BUILD_MENU_TABS.map(buildPane));
  byId('action-area').replaceChildren(strip, panes);
  setBuildMenuTab(buildMenuTab());
  applyBuildMenuLayout();
}

function buildTab(id: BuildMenuTab): HTMLElement {
  const tab = el(
    'button',
    {
      class: `build-tab build-tab-${id}`,
      title: `${id[0].toUpperCase()}${id.slice(1)} buildings`,
      data: { tab: id },
      attrs: { role: 'tab' },
      props: { type: 'button' },
    },
    id.toUpperCase(),
  );
  tab.addEventListener('click', () => {
    setBuildMenuTab(id);
    tab.blur();
  });
  return tab;
}

function turnTabsByWheel(strip: HTMLElement): void {
  let lastStep = Number.NEGATIVE_INFINITY;
  strip.addEventListener('wheel', (event) => {
    const step = event.deltaY || event.deltaX;
    if (!step) return;
    event.preventDefault();
    const now = performance.now();
    if (now - lastStep < WHEEL_PAUSE_MS) return;
    lastStep = now;
    stepBuildMenuTab(step);
  });
}

function buildPane(id: BuildMenuTab): HTMLElement {
  const buildings = (Object.keys(TAB_OF) as Placeable[]).filter((type) => TAB_OF[type] === id);
  return el(
    'div',
    { class: `build-pane build-pane-${id}`, data: { tab: id } },
    el('div', { class: 'build-group-hdr' }, id.toUpperCase()),
    ...buildings.map((type) => buildButton(type, id)),
  );
}

function buildButton(type: Placeable, group: BuildMenuTab): HTMLElement {
  const { name, cost } = BDEF[type];
  const key = keyLabel(`build.${type}`);
  const button = actionButton(name, {
    class: `btn-grp-${group}`,
    key: key ? `[${key}]` : undefined,
    price: `$${cost}`,
    cost,
    // `startBuildMode` tells the player why it refuses.
    onClick: () => startBuildMode(type),
  });
  button.dataset.type = type;
  giveTip(button, () => buildTipHtml(type));
  buildButtons.push({ type, button });
  return button;
}

// ---------------------------------------------------------------- tabs and layout

/** The build menu's open tab. */
function buildMenuTab(): BuildMenuTab {
  return knownTab(kept(BUILD_TAB_KEY));
}

function knownTab(id: string | null): BuildMenuTab {
  return BUILD_MENU_TABS.find((tab) => tab === id) ?? 'economy';
}

/** Opens and remembers a tab of the build menu; an unknown id opens the first tab. */
function setBuildMenuTab(id: string): void {
  const open = knownTab(id);
  const menu = byId('action-area');
  menu.dataset.buildTab = open;
  for (const part of menu.querySelectorAll<HTMLElement>('[data-tab]')) {
    part.classList.toggle('on', part.dataset.tab === open);
    if (part.role === 'tab') part.ariaSelected = String(part.dataset.tab === open);
  }
  keep(BUILD_TAB_KEY, open);
}

/** Opens the next tab for a positive direction, else the previous one. The first tab follows the last. */
function stepBuildMenuTab(direction: number): void {
  const step = direction > 0 ? 1 : -1;
  setBuildMenuTab(BUILD_MENU_TABS.at((BUILD_MENU_TABS.indexOf(buildMenuTab()) + step) % BUILD_MENU_TABS.length)!);
}

/** Applies the layout that the build-menu option asks for: tabs or one list. */
export function applyBuildMenuLayout(): void {
  byId('action-area').classList.toggle('build-list', !options.buildMenuTabs);
  setTimeout(() => {
    syncMinimapSize();
    repositionMinimap();
  }, REFIT_DELAY_MS);
}

// ---------------------------------------------------------------- why a button is dark

/** A build button's hover text. */
function buildTipHtml(type: BuildingType): string {
  const { name, cost, buildTime, power } = BDEF[type];
  const role = BUILDING_ROLE[type];
  return [
    tipTitle(name),
    tipCost(`Cost: ⛽${cost} oil | Time: ${buildTime}s`),
    power !== 0 && tipRow('Power', power > 0 ? `+${power}` : power),
    role && tipRole(role),
    ...buildBlockers(type).map(tipWhy),
  ]
    .filter(Boolean)
    .join('');
}

/** Everything that keeps the player from placing the type now. */
export function buildBlockers(type: BuildingType): string[] {
  const { cost, maxPerPlayer } = BDEF[type];
  const side = match.localSide;
  const reasons: string[] = [];
  if (clock.localEliminated) reasons.push('You are out of the match');
  if (atBuildCap(type, side)) reasons.push(`Limit ${ownBuildingCount(type, side)}/${maxPerPlayer}`);
  if (!canAfford(cost)) reasons.push(oilShortText(cost));
  return reasons;
}

/** How much oil is missing for a price, and how long the income takes to bring it. */
export function oilShortText(cost: number): string {
  const need = Math.max(1, Math.ceil(cost - getOil(match.localSide)));
  const income = sideOilIncome(match.localSide);
  const wait = income > 0 ? ` (~${Math.ceil(need / income)} s at current income)` : '';
  return `Need ⛽${need} more${wait}`;
}

/** A side's income in oil per second. */
export function sideOilIncome(side: SideKey): number {
  let income = 0;
  for (const e of field.entities) {
    if (e.isBuilding && e.side === side && isPumping(e)) income += getBuildingIncome(e);
  }
  return income;
}

// ---------------------------------------------------------------- refresh in place

/**
 * Marks the build buttons that can't be used now, the armed one, and those whose key is taken by an order to the
 * selection.
 */
export function updateBuildMenuAffordability(): void {
  for (const { type, button } of buildButtons) {
    const isCapped = atBuildCap(type, match.localSide);
    const isOpen = canAfford(BDEF[type].cost) && !isCapped && !clock.localEliminated;
    const capped = isCapped ? '1' : '0';
    if (button.dataset.capped !== capped) button.dataset.capped = capped;
    button.classList.toggle('disabled', !isOpen);
    button.classList.toggle('btn-active', buildingInHand() === type);
    button.classList.toggle('key-taken', isOrderKey(`build.${type}`));
  }
}

/** Marks which buttons of the order panel the player can pay for right now. */
export function updateActionAffordability(): void {
  const oil = getOil(match.localSide);
  for (const button of byId('unit-actions').querySelectorAll<HTMLElement>('.action-btn[data-cost]')) {
    const { cost, gated } = button.dataset;
    button.classList.toggle('disabled', gated === '1' || oil < Number(cost));
  }
  refreshResearchCards();
}

// ---------------------------------------------------------------- presses

/**
 * For how long the panels stay unchanged after a press and after a release, so that both clicks of a double click hit
 * the same button.
 */
const PRESS_GUARD_MS = 150;
const RELEASE_GUARD_MS = 80;

const press = perMatch(() => ({ actionAreaMouseDown: false, actionAreaClickGuard: Number.NEGATIVE_INFINITY }));

/** Makes sure that no press on the build menu or order panel is lost because the buttons are rebuilt at that moment. */
export function initActionAreaGuard(): void {
  for (const id of ['action-area', 'unit-actions']) {
    const panel = byId(id);
    panel.addEventListener('mousedown', () => holdPanels(true, PRESS_GUARD_MS));
    panel.addEventListener('mouseup', () => holdPanels(false, RELEASE_GUARD_MS));
    // A button that is removed under the pointer gets no `mouseleave`.
    panel.addEventListener('mouseleave', hideTooltip);
  }
  // The mouse may be released outside the panel.
  window.addEventListener('mouseup', () => {
    press.actionAreaMouseDown = false;
  });
}

function holdPanels(isDown: boolean, ms: number): void {
  press.actionAreaMouseDown = isDown;
  press.actionAreaClickGuard = performance.now() + ms;
}

/** The player is clicking on the build menu or the order panel: neither may change its buttons now. */
export function isActionAreaHeld(): boolean {
  return press.actionAreaMouseDown || performance.now() < press.actionAreaClickGuard;
}
