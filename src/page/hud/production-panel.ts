import { carrierPickForBuild } from '../../match/air/wing-places';
import { getAttackRange } from '../../match/combat/attack-rules';
import { hasQueueRoom, lacksPower, QUEUE_MAX } from '../../match/economy/training';
import { interceptReach } from '../../match/strikes/interceptor-specs';
import { BDEF } from '../../match/world/buildings';
import { type Building, type Entity, getById, type Unit } from '../../match/world/entity';
import { TILE } from '../../match/world/match-setup';
import { canAfford } from '../../match/world/oil';
import { clock, match } from '../../match/world/state';
import { MISSING } from '../../match/world/tones';
import { type AttackType, UDEF, type UnitDef, type UnitType } from '../../match/world/units';
import { command } from '../input/command';
import { el } from '../ui/element';
import { showNotification } from '../ui/toasts';
import { actionButton } from './action-button';
import { afMultiOpButtons, afPanel } from './airfield-panel';
import { oilShortText } from './build-menu';
import { repairButtonOf, sellButton } from './building-buttons';
import { giveTip, tipCost, tipHint, tipRole, tipRow, tipTitle, tipWhy } from './hover-text';
import { showTooltipDelayed } from './tooltip';

/** How many units a click with Shift held queues in each building. */
const MANY = 5;
/** How many units of a queue are shown by name. */
const SHOWN_SLOTS = 5;
/**
 * The train buttons stand close together, and the pointer often crosses them. So their hover texts appear later than
 * others.
 */
const TIP_DELAY_MS = 5000;
const AT_ONCE_MS = 1;

// ---------------------------------------------------------------- the panel

/** The elements that `appendProduction` fills; those of `afPanel` have the same names. */
interface ProductionColumns {
  header: HTMLElement;
  trainGrid: HTMLElement;
  queueBox: HTMLElement;
}

/** The controls of the player's selected factories, all of one type: what they can train, and their queues. */
export function appendProduction(panel: HTMLElement, factories: readonly Building[]): void {
  const reference = factories[0];
  const places = afPanel(panel, reference, factories) ?? prodPanel(panel, reference, factories);
  places.header.append(rallyButton(reference, factories));
  places.header.append(sellButton(reference));
  if (factories.length === 1) places.header.append(repairButtonOf(reference));

  places.trainGrid.append(...BDEF[reference.type].canTrain!.map((type) => trainButton(type, factories)));

  const isWing = reference.def.airbase && factories.length > 1;
  if (isWing && factories.every((field) => !field.constructing)) afMultiOpButtons(places.queueBox, factories);
  factories.forEach((factory, i) => {
    if (factory.trainQueue.length === 0) return;
    places.queueBox.append(queueStrip(factory, factories.length > 1 ? `Q${i + 1}:` : 'QUEUE:'));
  });
}

function prodPanel(panel: HTMLElement, reference: Building, factories: readonly Building[]): ProductionColumns {
  const count = factories.length;
  const name = count > 1 ? `${count}× ${plural(BDEF[reference.type].name).toUpperCase()}` : 'BUILD';
  const queued = factories.reduce((sum, factory) => sum + factory.trainQueue.length, 0);
  const header = el('div', { class: 'prod-header' }, el('h3', { class: 'nameplate' }, name));
  const trainGrid = el('div', { class: 'prod-grid' });
  const queueBox = el('div', { class: 'prod-queues' });
  panel.append(
    el(
      'div',
      { class: 'prod-panel' },
      el('div', { class: 'prod-left' }, header, trainGrid),
      el(
        'div',
        { class: 'prod-right' },
        el('div', { class: 'prod-header' }, el('h3', { class: 'nameplate' }, `QUEUE ${queued}`)),
        queueBox,
      ),
    ),
  );
  return { header, trainGrid, queueBox };
}

/** "Barracks" stays as it is, "Factory" becomes "Factories". */
function plural(name: string): string {
  if (name.endsWith('s')) return name;
  return name.endsWith('y') ? `${name.slice(0, -1)}ies` : `${name}s`;
}

function rallyButton({ rallyPoint, rallyPath }: Building, factories: readonly Building[]): HTMLButtonElement {
  // The player sets the point by a right-click on the map, not by this button.
  if (!rallyPoint) return actionButton('SET RALLY', { key: 'RMB / +Shift', dark: true });
  const legs = rallyPath?.length ?? 1;
  return actionButton('CLEAR RALLY', {
    key: legs > 1 ? `⚑×${legs}` : '⚑',
    onClick: () => {
      for (const { id: buildingId } of factories) command({ action: 'SET_RALLY', buildingId, x: null, y: null });
    },
  });
}

// ---------------------------------------------------------------- room for one more

/** `extra` counts the units that a guest has ordered and that the queue doesn't show yet. */
function roomFor(factory: Building, type: UnitType, extra = 0): boolean {
  return !lacksPower(factory) && hasQueueRoom(factory, type, extra);
}

function isFull({ trainQueue }: Building): boolean {
  return trainQueue.length >= QUEUE_MAX;
}

// ---------------------------------------------------------------- train buttons

function trainButton(type: UnitType, factories: readonly Building[]): HTMLButtonElement {
  const { name, cost } = UDEF[type];
  const hasRoom = factories.some((factory) => roomFor(factory, type));
  const button = actionButton(name, {
    price: `⛽${cost}`,
    dark: !hasRoom || !canAfford(cost),
    cost,
    gated: !hasRoom,
  });
  const tip = () => trainTip(type, factories);
  button.addEventListener('click', (event) => {
    // A click on a dark button shows at once why it is dark.
    if (!train(type, factories, event.shiftKey)) showTooltipDelayed(tip, event, AT_ONCE_MS);
  });
  button.addEventListener('contextmenu', (event) => {
    event.preventDefault();
    event.stopPropagation();
    cancelLast(type, factories);
  });
  giveTip(button, tip, TIP_DELAY_MS);
  return button;
}

/**
 * Queues one unit in every factory with room; with `many`, up to `MANY` in each, the shortest queues first. False when
 * there is no room, or not enough oil for one unit.
 */
function train(type: UnitType, factories: readonly Building[], many: boolean): boolean {
  const { name, cost } = UDEF[type];
  // Queue lengths, including the units that this click has ordered. A guest's queues don't show those yet.
  const lengths = new Map(factories.map((factory) => [factory, factory.trainQueue.length]));
  const lengthOf = (factory: Building) => lengths.get(factory) ?? 0;
  const withRoom = () =>
    factories.filter((factory) => roomFor(factory, type, lengthOf(factory) - factory.trainQueue.length));
  const rounds = many ? MANY : 1;
  const wanted = rounds * withRoom().length;
  if (wanted === 0 || !canAfford(cost)) return false;

  let queued = 0;
  let shortOf = 'queue full';
  for (let round = 0; round < rounds; round++) {
    for (const factory of withRoom().sort((a, b) => lengthOf(a) - lengthOf(b))) {
      if (!canAfford(cost)) {
        shortOf = 'not enough oil';
        break;
      }
      command({ action: 'TRAIN', buildingId: factory.id, utype: type });
      lengths.set(factory, lengthOf(factory) + 1);
      queued++;
    }
  }
  if (many && queued < wanted) {
    showNotification(`Queued ${queued} of ${wanted} ${name} — ${shortOf}`, MISSING);
  }
  return true;
}

/** Cancels the unit of that type that stands furthest back in a queue. */
function cancelLast(type: UnitType, factories: readonly Building[]): void {
  let last: Building | null = null;
  let at = -1;
  for (const factory of factories) {
    const place = factory.trainQueue.lastIndexOf(type);
    if (place > at) {
      last = factory;
      at = place;
    }
  }
  if (last) cancelTrainAt(last, at, type);
}

function cancelTrainAt({ id: buildingId }: Entity, at: number, type: UnitType): void {
  command({ action: 'CANCEL_TRAIN', buildingId, idx: at, utype: type });
}

/** Makes the carrier with the most room build an aircraft. */
export function trainOnCarriers(type: UnitType, carriers: readonly Unit[]): void {
  const carrier = carrierPickForBuild(carriers);
  if (carrier) command({ action: 'TRAIN', buildingId: carrier.id, utype: type });
}

// ---------------------------------------------------------------- what a train button tells

const TARGETS: Readonly<Record<AttackType, string>> = {
  both: 'Land+Air',
  air: 'Air only',
  sea: 'Naval',
  land: 'Ground',
  none: 'None',
};

function trainTip(type: UnitType, factories: readonly Building[]): string {
  const def = UDEF[type];
  return [
    tipTitle(def.name),
    tipCost(`Cost: ⛽${def.cost} | Train: ${def.trainTime}s`),
    ...statsOf(type, def).map(([label, value]) => tipRow(label, value)),
    def.a2a ? tipRole('Air superiority: engages aircraft and helicopters only') : '',
    tipRole(def.moveType.toUpperCase()),
    ...utWhy(type, factories).map(tipWhy),
    tipHint('Shift: ×5 · Right-click: cancel'),
  ].join('');
}

/** The ranges are those of a unit trained now, research included. */
function statsOf(type: UnitType, def: Readonly<UnitDef>): [label: string, value: string | number][] {
  const { attack, interceptors, aoeRadius, carryCapInf, carryCapVeh } = def;
  const probe = { isBuilding: false, type, def, side: match.localSide, range: def.range * TILE } as Unit;
  const stats: [string, string | number][] = [['HP', def.hp]];
  if (attack > 0) stats.push(['Attack', (def.bombStick ?? 1) > 1 ? `${def.bombStick} x ${attack}` : attack]);
  if (def.range > 0) stats.push(['Range', tiles(getAttackRange(probe))]);
  stats.push(['Speed', def.speed]);
  if (attack > 0) stats.push(['Targets', TARGETS[def.attackType]]);
  if (aoeRadius) stats.push(['AOE', `${aoeRadius}px`]);
  if (interceptors) {
    const reach = interceptReach(probe, interceptors, 'range') || interceptors.range * TILE;
    stats.push(['Interceptors', `${interceptors.max} | ${tiles(reach)}`]);
  }
  if (def.healer) {
    const timesASecond = def.healInterval ? 1 / def.healInterval : def.attackRate;
    stats.push(['Heal rate', `${((def.healRate ?? 0) * timesASecond).toFixed(1)} HP/s`]);
  }
  if (carryCapInf) stats.push(['Capacity', `${carryCapInf} inf${carryCapVeh ? ` / ${carryCapVeh} veh` : ''}`]);
  return stats;
}

function tiles(px: number): string {
  return `${Math.round((px / TILE) * 10) / 10} tiles`;
}

/** Why a train button is dark. */
function utWhy(type: UnitType, factories: readonly Building[]): string[] {
  const reasons: string[] = [];
  if (factories.every((factory) => lacksPower(factory) || isFull(factory))) {
    if (factories.some(lacksPower)) reasons.push('No power');
    if (factories.some(isFull)) reasons.push(`Queue full (${QUEUE_MAX}/${QUEUE_MAX})`);
  }
  const { cost } = UDEF[type];
  if (!canAfford(cost)) reasons.push(oilShortText(cost));
  return reasons;
}

// ---------------------------------------------------------------- queue strips

export interface StripStyle {
  /** The word for the unit in production, such as "Training". */
  verb: string;
  nameOf: (type: UnitType) => string;
  /** Whether the strip tells how many more units are queued. */
  countsRest: boolean;
}

const FACTORY_STRIP: StripStyle = {
  verb: 'Training',
  nameOf: (type) => UDEF[type].name.toUpperCase(),
  countsRest: true,
};

/** The parts of each queue strip that change between two rebuilds, by the id of the producer. */
export const tqStrips = { refs: new Map<number, StripParts>() };

interface StripParts {
  time: HTMLElement;
  bar: HTMLElement;
  // What was written last: whole seconds left or `NO_POWER`, and whole percent.
  seconds: number;
  percent: number;
}

const NO_POWER = -1;

/** The first units of a producer's queue. A click on a unit cancels it. */
export function queueStrip(producer: Entity, label: string, style = FACTORY_STRIP): HTMLElement {
  const { trainQueue } = producer;
  const cancel = slotCanceller(producer);
  const slots = trainQueue.slice(0, SHOWN_SLOTS).map((type, place) => {
    const isActive = place === 0;
    const deed = isActive ? style.verb : 'Queued';
    const halted = isActive && lacksPower(producer) ? '\nNo power — production is halted' : '';
    const slot = el(
      'button',
      {
        class: `queue-slot${isActive ? ' active' : ''}`,
        title: `${deed}: ${UDEF[type].name}\nClick to cancel (${isActive ? '75%' : 'full'} refund)${halted}`,
        props: { type: 'button' },
      },
      el('span', { class: 'queue-name' }, style.nameOf(type)),
    );
    slot.addEventListener('click', () => cancel(place, type));
    return slot;
  });
  const time = el('span', { class: 'queue-time' });
  const bar = el('span', { class: 'queue-bar' });
  slots[0]?.append(time, bar);
  tqStrips.refs.set(producer.id, { time, bar, seconds: Number.NaN, percent: Number.NaN });
  showProgress(producer);

  const rest = style.countsRest ? trainQueue.length - SHOWN_SLOTS : 0;
  return el(
    'div',
    { class: 'queue-strip', data: { qb: producer.id } },
    el('span', { class: 'queue-label' }, label),
    ...slots,
    rest > 0 && el('span', { class: 'queue-rest', title: `${rest} more queued` }, `+${rest}`),
  );
}

/**
 * The strip may be older than the queue: since it was drawn, units may have been finished or cancelled. So this works
 * out where the clicked unit stands now. A click on a unit that is gone does nothing.
 */
function slotCanceller(producer: Entity): (drawnPlace: number, type: UnitType) => void {
  const drawnLength = producer.trainQueue.length;
  const cancelled: number[] = [];
  return (drawnPlace, type) => {
    clock.uiDirty = true;
    if (cancelled.includes(drawnPlace)) return;
    const before = cancelled.filter((place) => place < drawnPlace).length;
    const finished = Math.max(0, drawnLength - cancelled.length - producer.trainQueue.length);
    const at = drawnPlace - before - finished;
    if (at < 0 || producer.trainQueue[at] !== type) return;
    cancelled.push(drawnPlace);
    cancelTrainAt(producer, at, type);
  };
}

/** Moves the progress bars of the training queues. */
export function updateTrainQueueProgress(): void {
  for (const id of tqStrips.refs.keys()) {
    const producer = getById(id);
    if (producer) showProgress(producer);
  }
}

/** Runs for every strip and frame, so it writes only what has changed. */
function showProgress(producer: Entity): void {
  const parts = tqStrips.refs.get(producer.id);
  const type = producer.trainQueue[0];
  if (!parts || !type) return;
  const { trainTime } = UDEF[type];
  const seconds = lacksPower(producer) ? NO_POWER : Math.ceil(trainTime - producer.trainTimer);
  if (seconds !== parts.seconds) {
    parts.seconds = seconds;
    parts.time.textContent = seconds === NO_POWER ? 'NO PWR' : `${seconds}s`;
  }
  const percent = Math.min(100, Math.floor((producer.trainTimer / trainTime) * 100));
  if (percent !== parts.percent) {
    parts.percent = percent;
    parts.bar.style.transform = `scaleX(${percent / 100})`;
  }
}
