import { airStatus, carrierCounts, carrierWingScan, isFixedWing } from '../../match/air/bases';
import type { Aircraft } from '../../match/world/entity';
import { type Entity, getById, getLivingAircraft } from '../../match/world/entity';
import { hooks } from '../../match/world/hooks';
import { clock, selection } from '../../match/world/state';
import type { UnitTable } from '../../match/world/units';
import { hand } from '../input/armed';
import { command } from '../input/command';
import { selectOne } from '../input/selection';
import { el } from '../ui/element';

/*
 * A card for each aircraft of a base, with its status, fuel and ammunition. A click on the card picks the aircraft for
 * the next mission. Bars and status words change in place; the cards are rebuilt when `airRosterSig` changes.
 */

/** Short names of the aircraft, which fit a card. */
const CODES: UnitTable<{ fixedWing: true }, string> = {
  FIGHTER: 'F6',
  BOMBER: 'B1',
  STEALTH_BOMBER: 'B120',
  AWACS: 'AWX',
  B2: 'B2',
  RAPIER: 'RPR',
};

/** The style of each status word. With any other word, the aircraft is in the air. */
const STATUS_CLASS: Readonly<Record<string, string>> = {
  Ready: 'air-ready',
  Returning: 'air-returning',
  Refuelling: 'air-servicing',
  Parked: 'air-servicing',
  Launching: 'air-servicing',
  Landing: 'air-servicing',
};
const AIRBORNE = 'air-up';

/** Below this share of a tank the fuel bar warns. */
const LOW_FUEL = 0.25;

interface Card {
  root: HTMLElement;
  status: HTMLElement;
  fuel: HTMLElement;
  ammo: HTMLElement;
  // What was written last.
  word: string;
  fuelWidth: string;
  ammoWidth: string;
  isPicked: boolean;
  isLow: boolean;
}

/** The roster on screen. */
const airRosterRefs = {
  base: null as number | null,
  roster: null as HTMLElement | null,
  cards: new Map<number, Card>(),
};

// ---------------------------------------------------------------- making it

/** The cards of a base's aircraft. */
export function airRosterBuild(place: HTMLElement, base: Entity): void {
  const wing = wingById(base);
  const picks = picksOf(base);
  for (const id of picks) if (!wing.some((a) => a.id === id)) picks.delete(id);
  airRosterRefs.base = base.id;
  airRosterRefs.cards.clear();

  const { queued, capacity } = carrierCounts(base);
  const roster = el('div', { class: 'air-roster' }, ...wing.map((a) => aircraftCard(a, base)));
  for (let i = 0; i < queued; i++) roster.append(emptyCard('air-building', 'In production', 'BUILDING'));
  for (let i = wing.length + queued; i < capacity; i++) roster.append(emptyCard('air-empty', 'Empty slot'));
  airRosterRefs.roster = roster;
  place.append(roster);
}

function wingById(base: Entity): Aircraft[] {
  return carrierWingScan(base).sort((a, b) => a.id - b.id);
}

/** What the player picked on this base's roster. */
function picksOf(base: Entity): Set<number> {
  let picks = selection.airPick.get(base.id);
  if (!picks) {
    picks = new Set();
    selection.airPick.set(base.id, picks);
  }
  return picks;
}

function aircraftCard(a: Aircraft, base: Entity): HTMLElement {
  const word = airStatus(a);
  const status = el('span', { class: 'air-status' });
  const fuel = el('span', { class: 'air-fuel' });
  const ammo = el('span', { class: 'air-ammo' });
  const root = el(
    'button',
    {
      class: 'air-card',
      title: `${a.def.name} #${a.id} — ${word}\nClick: pick · Shift-click: add · Double-click: select on the map`,
      props: { type: 'button' },
    },
    el('span', { class: 'air-code' }, `${CODES[a.type]} ${a.id}`),
    status,
    el('span', { class: 'air-bars' }, fuel, ammo),
  );
  root.addEventListener('click', (event) => {
    pick(a.id, base, event.shiftKey);
    // The first click may rebuild the cards. The second then hits a new element, which gets no `dblclick`.
    if (event.detail === 2 && a.state !== 'docked') selectOne(a.id);
  });
  const card = { root, status, fuel, ammo, word: '', fuelWidth: '', ammoWidth: '', isPicked: false, isLow: false };
  airRosterRefs.cards.set(a.id, card);
  write(card, a, picksOf(base));
  return root;
}

function emptyCard(look: string, title: string, text = ''): HTMLElement {
  return el('span', { class: `air-card ${look}`, title }, text);
}

/** Picks this aircraft alone; with `add`, adds or removes it. */
function pick(id: number, base: Entity, add: boolean): void {
  const picks = new Set(add ? picksOf(base) : []);
  if (!picks.delete(id)) picks.add(id);
  command({ action: 'AIR_PICK', baseId: base.id, unitIds: [...picks] });
  hooks.playUI?.('select');
}

// ---------------------------------------------------------------- keeping it up to date

/** Refreshes the roster of the selected air base. Runs for every frame. */
export function airRosterRefresh(): void {
  const { base: baseId, roster, cards } = airRosterRefs;
  if (baseId === null || !roster?.isConnected || !selection.selectedIds.has(baseId)) return;
  const base = getById(baseId);
  if (!base || base.dead) return;
  const picks = picksOf(base);
  for (const [id, card] of cards) {
    const a = getLivingAircraft(id);
    // The panel's counts depend on the status words.
    if (a && write(card, a, picks)) clock.uiDirty = true;
  }
}

/** Writes only what has changed; true for a new status word. */
function write(card: Card, a: Aircraft, picks: ReadonlySet<number>): boolean {
  const { fuel: fullTank, maxAmmo } = a.def;
  const fuel = fullTank ? Math.max(0, a.flight?.fuel ?? 0) / fullTank : 1;
  const fuelWidth = percent(fuel);
  if (fuelWidth !== card.fuelWidth) {
    card.fuelWidth = fuelWidth;
    card.fuel.style.width = fuelWidth;
  }
  const ammoWidth = percent(maxAmmo ? (a.ammo ?? 0) / maxAmmo : 1);
  if (ammoWidth !== card.ammoWidth) {
    card.ammoWidth = ammoWidth;
    card.ammo.style.width = ammoWidth;
  }
  const isLow = fuel < LOW_FUEL;
  if (isLow !== card.isLow) {
    card.isLow = isLow;
    card.fuel.classList.toggle('low', isLow);
  }
  const isPicked = picks.has(a.id);
  if (isPicked !== card.isPicked) {
    card.isPicked = isPicked;
    card.root.classList.toggle('picked', isPicked);
  }
  const word = airStatus(a);
  if (word === card.word) return false;
  card.word = word;
  card.status.textContent = word;
  card.status.className = `air-status ${STATUS_CLASS[word] ?? AIRBORNE}`;
  return true;
}

function percent(share: number): string {
  return `${(100 * share).toFixed(1)}%`;
}

/** A text that changes whenever the roster has to be made anew. Fuel and ammunition don't change it. */
export function airRosterSig(base: Entity): string {
  const picks = selection.airPick.get(base.id);
  let key = wingById(base)
    .map((a) => `${a.id}${airStatus(a).slice(0, 3)}${picks?.has(a.id) ? '*' : ''}`)
    .join('.');
  key += `/${base.trainQueue.filter(isFixedWing).length}`;
  const { armed } = hand;
  if (armed?.kind === 'mission' && armed.baseId === base.id) {
    key += `|plan${armed.waypoints.length}${armed.patrol ? 'p' : ''}`;
  }
  return base.deck?.airOp ? `${key}|op` : key;
}
