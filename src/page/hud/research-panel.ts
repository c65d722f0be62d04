import type { Building, Entity } from '../../match/world/entity';
import { canAfford, getOil } from '../../match/world/oil';
import { perMatch } from '../../match/world/per-match';
import {
  pendingResearchLevel,
  type ResearchDef,
  type ResearchKey,
  researchArmorPct,
  researchFireRateBonus,
  TECH_RESEARCH,
} from '../../match/world/research';
import { match, sides } from '../../match/world/state';
import { ADDED } from '../../match/world/tones';
import { command } from '../input/command';
import { el, setText } from '../ui/element';
import { showNotification } from '../ui/toasts';
import { giveTip, tipCost, tipRow, tipTitle } from './hover-text';

type Category = ResearchDef['category'];

const RESEARCHES = Object.keys(TECH_RESEARCH) as ResearchKey[];
const RSCH_CAT_ORDER: readonly Category[] = ['armor', 'combat', 'range', 'economy'];

// biome-ignore format: pairs read better side by side
const RSCH_ICON: Readonly<Record<ResearchKey, string>> = {
  buildingArmor: '🏠', infantryArmor: '🛡', vehicleArmor: '🚜', shipArmor: '🚢', aircraftArmor: '✈', derrickBoost: '🛢',
  targetingOptics: '🎯', wallMaterial: '🧱', fireControl: '🔥', overclockedPower: '⚡', veteranCore: '⭐',
  fieldSalvage: '🔧', himarsRange: '🚀', sentinelRange: '🛰', aegisRange: '⚓', aircraftFlares: '🎆', radarRange: '📡',
  tacticalRange: '📍', tacticalDamage: '💥', samRange: '🏹', sentinelRate: '⏱', sentinelSpeed: '☄', aegisRate: '⏲',
  aegisSpeed: '💨',
};

/** How long the banner of a completed research stays. */
const BANNER_MS = 2600;
/** The cards appear one after the other, this many ms apart. */
const CARD_STEP_MS = 40;

type Levels = Record<ResearchKey, number>;

/** What the console remembers from one rebuild of the panel to the next. */
const seen = perMatch(() => ({
  rschTab: null as Category | null,
  /** The Tech Center for which `rschTab` was opened. */
  rschTabTc: null as number | null,
  /** The Tech Center whose console is open, and the levels that it showed. */
  rschSeenTc: null as number | null,
  rschSeenLv: null as Levels | null,
}));

// ---------------------------------------------------------------- the console

/** The research console, when exactly one finished Tech Center of the player is selected. */
export function appendResearchConsole(panel: HTMLElement, selected: readonly Entity[]): void {
  cards = [];
  const centers = selected.filter(isOwnCenter);
  const center = centers.length === 1 ? centers[0] : null;
  if (!center) {
    seen.rschSeenTc = null;
    return;
  }
  const opens = seen.rschSeenTc !== center.id;
  const levels = levelsOf(center);
  const completed = opens ? undefined : newlyCompleted(levels);
  seen.rschSeenTc = center.id;
  seen.rschSeenLv = levels;
  seen.rschTab = openTab(center, levels);
  seen.rschTabTc = center.id;

  const left = el(
    'div',
    { class: 'rsch-left' },
    sectionTitle('CURRENT RESEARCH'),
    el('div', { id: 'rsch-live' }),
    center.researchQueue.length > 0 && queueList(center),
    completed && banner(completed, levels[completed]),
  );
  const right = categories(center, levels, completed);
  panel.append(el('div', { class: `rsch-console${opens ? ' opening' : ''}` }, left, right));
  live = null;
  updateTechCenterProgress(selected);
}

function isOwnCenter(e: Entity): e is Building {
  return isResearcher(e) && !e.dead && !e.constructing;
}

function isResearcher(e: Entity): e is Building {
  return e.isBuilding && e.def.researches === true && e.side === match.localSide;
}

function levelsOf({ side }: Building): Levels {
  const levels = {} as Levels;
  for (const key of RESEARCHES) levels[key] = rschLevel(side, key);
  return levels;
}

function rschLevel(side: Building['side'], key: ResearchKey): number {
  return side === 'neutral' ? 0 : Number(sides.techResearch[side]?.[key] ?? 0);
}

function newlyCompleted(levels: Levels): ResearchKey | undefined {
  const before = seen.rschSeenLv;
  return before ? RESEARCHES.findLast((key) => levels[key] > before[key]) : undefined;
}

function sectionTitle(text: string, note?: string): HTMLElement {
  return el('h3', { class: 'rsch-title' }, text, note && el('small', {}, note));
}

/** Queued research is paid for already and can't be cancelled. */
function queueList({ researchQueue }: Building): HTMLElement {
  return el(
    'div',
    { class: 'rsch-queue' },
    sectionTitle(`QUEUE (${researchQueue.length})`, 'cannot be cancelled'),
    ...researchQueue.map((key, i) =>
      // A newer host may name a research that this game doesn't know.
      el('div', {}, `${i + 1}. ${RSCH_ICON[key] ?? '🔬'} ${TECH_RESEARCH[key]?.name ?? key}`),
    ),
  );
}

function banner(key: ResearchKey, level: number): HTMLElement {
  const { name, maxLevel } = TECH_RESEARCH[key];
  const title = `${RSCH_ICON[key]} ${name}${maxLevel > 1 ? ` Lv.${level}` : ''}`;
  const made = el('div', { class: 'rsch-banner' }, el('b', {}, 'RESEARCH COMPLETE'), el('span', {}, title));
  setTimeout(() => made.remove(), BANNER_MS);
  return made;
}

// ---------------------------------------------------------------- categories

function rschCats(): Category[] {
  return RSCH_CAT_ORDER.filter((category) => RESEARCHES.some((key) => TECH_RESEARCH[key].category === category));
}

function isAvailable(key: ResearchKey, levels: Levels): boolean {
  return levels[key] < TECH_RESEARCH[key].maxLevel;
}

/**
 * The tab to show: for the same Tech Center as before, the one that is open. For another Tech Center, the tab of its
 * current research, or else the first tab with research left.
 */
function openTab(center: Building, levels: Levels): Category {
  if (seen.rschTabTc === center.id && seen.rschTab) return seen.rschTab;
  if (center.researchKey) return TECH_RESEARCH[center.researchKey].category;
  const offers = (category: Category) =>
    RESEARCHES.some((key) => TECH_RESEARCH[key].category === category && isAvailable(key, levels));
  return rschCats().find(offers) ?? rschCats()[0];
}

function categories(center: Building, levels: Levels, completed: ResearchKey | undefined): HTMLElement {
  const tabs = el('div', { class: 'rsch-tabs', attrs: { role: 'tablist' } });
  const right = el('div', { class: 'rsch-right' }, tabs);
  for (const category of rschCats()) {
    const keys = RESEARCHES.filter((key) => TECH_RESEARCH[key].category === category);
    const available = keys.filter((key) => isAvailable(key, levels));
    const complete = keys.filter((key) => !isAvailable(key, levels));
    const body = el(
      'div',
      { class: 'rsch-body', data: { category } },
      available.length > 0 && sectionTitle('AVAILABLE'),
      el('div', { class: 'rsch-grid' }, ...available.map((key, i) => card(center, key, levels[key], i + 1))),
      complete.length > 0 && sectionTitle(`COMPLETED (${complete.length})`),
      el('div', { class: 'rsch-chips' }, ...complete.map((key) => chip(key, key === completed))),
    );
    const tab = el(
      'button',
      { class: 'rsch-tab', data: { category }, attrs: { role: 'tab' }, props: { type: 'button' } },
      category.toUpperCase(),
      available.length > 0 && el('span', { class: 'rsch-badge' }, available.length),
    );
    tab.addEventListener('click', () => {
      if (seen.rschTab === category) return;
      seen.rschTab = category;
      body.classList.add('entering');
      showTab(right);
    });
    tabs.append(tab);
    right.append(body);
  }
  showTab(right);
  return right;
}

function showTab(right: HTMLElement): void {
  for (const part of right.querySelectorAll<HTMLElement>('[data-category]')) {
    const isOpen = part.dataset.category === seen.rschTab;
    part.classList.toggle('on', isOpen);
    if (part.role === 'tab') part.ariaSelected = String(isOpen);
  }
}

function chip(key: ResearchKey, isNew: boolean): HTMLElement {
  const { name, maxLevel } = TECH_RESEARCH[key];
  const text = `${RSCH_ICON[key]} ${name}${maxLevel > 1 ? ` Lv.${maxLevel}` : ''} ✔`;
  return el('span', { class: `rsch-chip${isNew ? ' new' : ''}` }, text);
}

// ---------------------------------------------------------------- cards

/** What `refreshCard` needs to update a card when the player's oil changes. */
interface Card {
  element: HTMLElement;
  reason: HTMLElement;
  price: number;
  /** The card is locked, however much oil the player has. */
  gated: boolean;
  effect: string;
}

let cards: Card[] = [];

/**
 * A card shows the next level to buy. While its research runs or is queued, the card shows the level that is on order.
 */
function card(center: Building, key: ResearchKey, committed: number, place: number): HTMLElement {
  const { name, maxLevel, costs, time } = TECH_RESEARCH[key];
  const ordered = pendingLevel(center, key);
  const isBusy = center.researchKey === key || center.researchQueue.includes(key);
  const level = Math.min(isBusy || ordered >= maxLevel ? ordered : ordered + 1, maxLevel);
  const price = costs[level - 1];
  const label = maxLevel > 1 ? ` Lv.${level}/${maxLevel}` : '';
  const obstacle = hardReason(center, key, ordered);
  const effect = rschEffect(key, level);

  const reason = el('span', { class: 'rsch-reason' }, obstacle);
  const element = el(
    'button',
    { class: `rsch-card${isBusy ? ' busy' : ''}${obstacle ? ' gated' : ''}`, props: { type: 'button' } },
    el('span', { class: 'rsch-icon' }, RSCH_ICON[key]),
    el('span', { class: 'rsch-name' }, el('b', {}, name), el('span', {}, label)),
    el('span', { class: 'btn-cost' }, `⛽${price}`),
    reason,
    el('span', { class: 'rsch-time' }, maxLevel > 1 && rschPips(committed, ordered, maxLevel), `${time}s`),
  );
  element.style.animationDelay = `${place * CARD_STEP_MS}ms`;
  giveTip(element, () =>
    [
      tipTitle(name + label),
      tipCost(`Cost: ⛽${price} | Time: ${time}s`),
      tipRow('Effect', effect),
      obstacle && tipRow('Locked', obstacle),
    ].join(''),
  );
  if (!obstacle) element.addEventListener('click', buyOnce(center, key, ordered, label, element));
  const made = { element, reason, price, gated: obstacle !== '', effect };
  cards.push(made);
  refreshCard(made);
  return element;
}

function pendingLevel(center: Building, key: ResearchKey): number {
  return pendingResearchLevel(center, key, center.side === 'neutral' ? null : sides.techResearch[center.side]);
}

function hardReason(center: Building, key: ResearchKey, ordered: number): string {
  if (center.researchKey === key) return 'Researching now';
  const place = center.researchQueue.indexOf(key) + 1;
  if (place > 0) return `Queued #${place}`;
  if (ordered >= TECH_RESEARCH[key].maxLevel) return 'Final level in progress';
  return center.powered ? '' : 'Tech Center has no power';
}

function rschPips(committed: number, ordered: number, maxLevel: number): HTMLElement {
  const pips = el('span', { class: 'rsch-pips' });
  for (let i = 0; i < maxLevel; i++) {
    const state = i < committed ? 'owned' : i < ordered ? 'flight' : i === ordered ? 'next' : '';
    pips.append(el('i', { class: state }));
  }
  return pips;
}

/** Locks and unlocks the cards of the open console when the player's oil changes. */
export function refreshResearchCards(): void {
  for (const shown of cards) refreshCard(shown);
}

function refreshCard({ element, reason, price, gated, effect }: Card): void {
  const isAffordable = canAfford(price);
  element.classList.toggle('locked', gated || !isAffordable);
  if (gated) return;
  setText(reason, isAffordable ? effect : `Need ⛽${Math.ceil(price - getOil(match.localSide))} more`);
}

/** A click buys only the level that the card shows, and only once. So a double click never buys the next level, too. */
function buyOnce(center: Building, key: ResearchKey, drawn: number, label: string, element: HTMLElement): () => void {
  let isBought = false;
  return () => {
    if (isBought || center.dead || pendingLevel(center, key) !== drawn) return;
    const waits = center.researchKey !== null;
    if (command({ action: 'RESEARCH', buildingId: center.id, key }).refusal) return;
    isBought = true;
    element.classList.add('bought');
    showNotification(`${waits ? 'Queued' : 'Researching'}: ${TECH_RESEARCH[key].name}${label}`, ADDED);
  };
}

// ---------------------------------------------------------------- effects

const atLevel = (values: readonly string[], level: number) =>
  values[Math.min(Math.max(level, 1), values.length) - 1] ?? '';

type Effect = (level: number) => string;
/** Only armor needs no text of its own. */
type Effects = { readonly [key in Exclude<ResearchKey, `${string}Armor`>]: Effect } & {
  readonly [key in ResearchKey]?: Effect;
};

/** The effect of a research at a level, with all lower levels included. */
const EFFECTS: Effects = {
  derrickBoost: (level) => `+${25 * level}% derrick income`,
  overclockedPower: () => '+40% power plant output',
  veteranCore: () => 'New units start at Veteran 1',
  targetingOptics: (level) => `+${0.5 * level} range, +${level} vision`,
  fireControl: (level) => `+${Math.round(100 * researchFireRateBonus(level))}% attack rate`,
  fieldSalvage: (level) => `+${10 * level}% oil refund on unit death`,
  himarsRange: () => 'HIMARS reach +25%',
  sentinelRange: () => 'Sentinel cover +25%',
  aegisRange: () => 'Aegis missile cover +25%',
  samRange: () => 'SAM Tower range +60%',
  radarRange: () => 'Radar, AWACS and Dreadnought radar range +40%',
  tacticalRange: (level) => `+${atLevel(['10', '25', '50'], level)}% Tactical Launcher range`,
  tacticalDamage: (level) => `+${atLevel(['10', '25'], level)}% Tactical Launcher damage`,
  sentinelRate: (level) => `Sentinel launches every ${atLevel(['1.5', '1.0'], level)} s (was 2.0)`,
  aegisRate: (level) => `Aegis launches every ${atLevel(['1.5', '1.0'], level)} s (was 2.0)`,
  sentinelSpeed: (level) => `+${atLevel(['25', '50'], level)}% Sentinel interceptor speed`,
  aegisSpeed: (level) => `+${atLevel(['25', '50'], level)}% Aegis interceptor speed`,
  wallMaterial: (level) => atLevel(['Reinforced Concrete: wall HP x2', 'Steel: wall HP x3.5'], level),
  aircraftFlares: () => 'Planes carry flares (F-6 Multi 4, B-1 6, B-120 8, B-2 8): 50% to decoy a missile',
};

function rschEffect(key: ResearchKey, level: number): string {
  return EFFECTS[key]?.(level) ?? `-${researchArmorPct(level)}% damage taken`;
}

// ---------------------------------------------------------------- the research in progress

/** The parts of `rsch-live` that change, and the state for which they were made. */
interface Live {
  made: string;
  ring: HTMLElement;
  percent: HTMLElement;
  bar: HTMLElement;
  left: HTMLElement;
}

let live: Live | null = null;

/** Redraws the research in progress of the selected Tech Center. */
export function updateTechCenterProgress(selected: readonly Entity[]): void {
  const block = document.getElementById('rsch-live');
  if (!block) return;
  const center = selected.find(isOwnCenter);
  if (!center) {
    live = null;
    block.replaceChildren();
    return;
  }
  const key = center.researchKey;
  const level = key ? rschLevel(center.side, key) + 1 : 0;
  const made = `${key} ${level} ${center.powered}`;
  // Rebuilt only when the research or the power changes, so that the animations aren't interrupted.
  if (live?.made !== made) {
    live = { made, ring: el('div'), percent: el('span'), bar: el('i'), left: el('span') };
    if (key) block.replaceChildren(...runningResearch(live, key, level, center.powered));
    else block.replaceChildren(idleLine(center.powered));
  }
  if (key) moveLive(live, center.researchTimer, TECH_RESEARCH[key].time);
}

function idleLine(powered: boolean): HTMLElement {
  return powered
    ? el('div', { class: 'rsch-idle' }, 'Idle — pick a research below')
    : el('div', { class: 'rsch-idle bad' }, 'No power — research is halted');
}

function runningResearch(parts: Live, key: ResearchKey, level: number, powered: boolean): HTMLElement[] {
  const { name, maxLevel } = TECH_RESEARCH[key];
  const { ring, percent, bar, left } = parts;
  ring.className = `rsch-ring${powered ? '' : ' halted'}`;
  ring.append(percent);
  return [
    ring,
    el(
      'div',
      { class: `rsch-running${powered ? '' : ' halted'}` },
      el('b', {}, `${RSCH_ICON[key]} ${name}${maxLevel > 1 ? ` Lv.${level}/${maxLevel}` : ''}`),
      el('div', { class: 'rsch-bar' }, bar),
      el('div', { class: 'rsch-state' }, el('span', {}, powered ? 'RESEARCHING' : 'NO POWER — HALTED'), left),
    ),
  ];
}

/** Never shows 100%: at that moment the research is done. */
function moveLive({ ring, percent, bar, left }: Live, seconds: number, time: number): void {
  const share = Math.min(1, Math.max(0, seconds / time));
  setText(percent, `${Math.min(99, Math.floor(share * 100))}%`);
  setText(left, `${Math.max(0, Math.ceil(time - seconds))}s left`);
  ring.style.setProperty('--done', share.toFixed(3));
  bar.style.transform = `scaleX(${share.toFixed(3)})`;
}

// ---------------------------------------------------------------- when the panel has to be made anew

/** A text that changes whenever research starts, moves up in a queue or is completed. */
export function researchSig(selected: readonly Entity[]): string {
  let signature = '';
  for (const e of selected) {
    if (!isResearcher(e)) continue;
    const levels = RESEARCHES.map((key) => rschLevel(e.side, key)).join('');
    signature += `|${e.id}:${e.researchKey ?? '-'}:${e.researchQueue.join('>')}:${levels}`;
  }
  return signature;
}
