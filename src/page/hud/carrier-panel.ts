import { type AirBaseDef, carrierCounts, carrierDef } from '../../match/air/bases';
import { carrierPickForBuild } from '../../match/air/wing-places';
import type { Unit } from '../../match/world/entity';
import { canAfford } from '../../match/world/oil';
import { UDEF, type UnitType } from '../../match/world/units';
import { hand } from '../input/armed';
import { togglePlaceOrder } from '../input/arming';
import { command } from '../input/command';
import { el } from '../ui/element';
import { actionButton } from './action-button';
import { airRosterBuild } from './air-roster';
import { afCmdRow, airBaseButtons } from './airfield-panel';
import { queueStrip, type StripStyle, trainOnCarriers } from './production-panel';

type Carriers = readonly Unit[];

/** The controls of the selected carriers: they build aircraft and give orders to the whole air wings. */
export function carrierControls(carriers: Carriers): HTMLElement[] {
  const reference = carriers[0];
  const base = carrierDef(reference);
  if (!base) return [];
  const isOne = carriers.length === 1;
  return [
    ...base.canTrain.map((type) => buildButton(type, base, carriers)),
    ...(isOne ? [airWing(reference)] : []),
    ...wingOrders(carriers),
    ...(isOne ? queueOfOne(reference) : queueOfMany(carriers)),
  ];
}

// ---------------------------------------------------------------- building aircraft

function buildButton(type: UnitType, base: AirBaseDef, carriers: Carriers): HTMLElement {
  const { name, cost } = UDEF[type];
  const isFull = !carrierPickForBuild(carriers);
  return actionButton(name, {
    price: `⛽${cost}`,
    dark: isFull || !canAfford(cost),
    cost,
    gated: isFull,
    title: buildTitle(type, base, carriers, isFull),
    onClick: () => trainOnCarriers(type, carriers),
  });
}

function buildTitle(type: UnitType, { capacity }: AirBaseDef, carriers: Carriers, isFull: boolean): string {
  const { name, trainTime } = UDEF[type];
  const count = carriers.length;
  if (count === 1)
    return isFull ? `Air wing full: ${capacity} aircraft` : `Build a ${name} on this carrier (${trainTime}s)`;
  if (isFull) return `Air wing full on all ${count} carriers`;
  const free = sumOf(carriers, (carrier) => Math.max(0, capacity - carrierCounts(carrier).total));
  return `Build a ${name} on the selected carrier with the most room (${free} free across ${count} carriers, ${trainTime}s)`;
}

function sumOf(carriers: Carriers, figure: (carrier: Unit) => number): number {
  return carriers.reduce((sum, carrier) => sum + figure(carrier), 0);
}

function airWing(carrier: Unit): HTMLElement {
  const wing = el('div', { class: 'carrier-wing' });
  airRosterBuild(wing, carrier);
  airBaseButtons(afCmdRow(wing), carrier);
  return wing;
}

// ---------------------------------------------------------------- orders to the wing

function wingOrders(carriers: Carriers): HTMLElement[] {
  const count = carriers.length;
  const isOne = count === 1;
  const parked = sumOf(carriers, (carrier) => carrierCounts(carrier).docked);
  const airborne = sumOf(carriers, (carrier) => carrierCounts(carrier).airborne);
  const wing = wingOf(carriers);
  return [
    actionButton(`LAUNCH ALL (${parked})`, {
      dark: parked === 0,
      title: `Send every aircraft on board ${isOne ? '' : `all ${count} selected carriers `}up. With no orders they hold station off the bow.`,
      onClick: () => orderEach(carriers, 'CARRIER_LAUNCH'),
    }),
    actionButton(`STRIKE AT… (${wing})`, {
      lit: hand.armed?.kind === 'wingStrike',
      dark: wing === 0,
      title: `Send every aircraft of ${isOne ? 'this carrier' : `all ${count} selected carriers`} to a point, attacking what they meet on the way.\nClick, then right-click the map. The carrier stays where it is.`,
      onClick: () => {
        if (wingOf(carriers) > 0) togglePlaceOrder('wingStrike');
      },
    }),
    actionButton(`RECALL ALL (${airborne})`, {
      dark: airborne === 0,
      title: `Bring every airborne aircraft of ${isOne ? 'this carrier' : `the ${count} selected carriers`} home to land, rearm and repair.`,
      onClick: () => orderEach(carriers, 'CARRIER_RECALL'),
    }),
  ];
}

function wingOf(carriers: Carriers): number {
  return sumOf(carriers, (carrier) => {
    const { docked, airborne } = carrierCounts(carrier);
    return docked + airborne;
  });
}

function orderEach(carriers: Carriers, action: 'CARRIER_LAUNCH' | 'CARRIER_RECALL'): void {
  for (const { id: carrierId } of carriers) command({ action, carrierId });
}

// ---------------------------------------------------------------- what is being built

const DECK_STRIP: StripStyle = { verb: 'Building', nameOf: shortName, countsRest: false };

/** Short, since a carrier's queue shares its row with the wing's orders. */
function shortName(type: UnitType): string {
  const name = UDEF[type].name.toUpperCase();
  return name.length > 5 ? name.slice(0, 4) : name;
}

function queueOfOne(carrier: Unit): HTMLElement[] {
  return carrier.trainQueue.length > 0 ? [queueStrip(carrier, 'QUEUE:', DECK_STRIP)] : [];
}

function queueOfMany(carriers: Carriers): HTMLElement[] {
  const queued = sumOf(carriers, (carrier) => carrierCounts(carrier).queued);
  return queued > 0
    ? [el('div', { class: 'queue-label' }, `QUEUED: ${queued} across ${carriers.length} carriers`)]
    : [];
}
