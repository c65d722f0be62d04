import { carrierCanQueue } from '../../../air/carrier-deck';
import type { Building } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import type { AITick, SaveGoal } from '../../../world/records/opponents';
import { UDEF, type UnitType } from '../../../world/units';
import { _aiB120Count, _aiB120Field, _aiB120Want } from '../../strategy/carpet-bombers';
import { _aiCarrierFill, _aiIsCarrierUnit } from '../../strategy/carrier-purchase';
import { _aiRapierCount, _aiRapierWant } from '../../strategy/fighters';
import { _aiB2Count, _aiB2Want } from '../../strategy/heavy-bombers';
import { _canAffordUnit } from '../../tick';
import { _aiZeusDock } from '../docks';
import { _aiExpBuyFactory, _aiSaveDone } from '../saving';
import { _queueUnit } from '../unit-production';

/*
 * Units that cost too much to be left to the weighted picks, or that the side has banked for.
 */

// ---------------------------------------------------------------- what was saved for

interface SavedUnit {
  goal: SaveGoal;
  type: UnitType | null;
  producer: (t: AITick) => Building | null;
  describe: (t: AITick) => string;
}

const dock = (t: AITick) => _aiZeusDock(t.h.getAllBuildings('NAVAL_DOCK'));
const factory = (t: AITick) => _aiExpBuyFactory(t.h.getAllBuildings('EXPERIMENTAL_FACTORY'));
const field = (t: AITick) => _aiB120Field(t.h.getAllBuildings('AIRFIELD'));

/** Buys the unit for which the bank is frozen once it covers the price, which ends the freeze. */
export function buySavedUnits(t: AITick): void {
  const { st, side, now } = t;
  if (!st._savingForTech) return;
  const saved = savedUnits(t).find(({ goal }) => goal === st._freezeGoal);
  if (!saved?.type || !_canAffordUnit(t, UDEF[saved.type].cost)) return;
  const producer = saved.producer(t);
  if (!producer || !_queueUnit(t, producer, saved.type, UDEF[saved.type].cost)) return;
  _aiSaveDone(st, saved.goal);
  st._savingForTech = false;
  st._freezeGoal = null;
  if (saved.goal === 'HOME_FLEET') {
    st._hfLastBuy = now;
    st._homeFleetNext = null;
  } else if (saved.goal === 'EXPERIMENTAL_UNIT') {
    st._expNext = null;
  }
  hooks.aiLog?.(side, saved.describe(t));
}

function savedUnits({ st }: AITick): SavedUnit[] {
  const { _homeFleetNext: hull, _expNext: experimental } = st;
  const bought = (what: string) => (t: AITick) => `${what} bought from the save (oil ${Math.floor(getOil(t.side))})`;
  const threat = (t: AITick) => {
    return `RAPIER: bought from the save (threat ${st._rapierThreat.toFixed(1)}, oil ${Math.floor(getOil(t.side))})`;
  };
  return [
    { goal: 'ZEUS_SUB', type: 'ZEUS_SUB', producer: dock, describe: bought('ZEUS_SUB') },
    { goal: 'HOME_FLEET', type: hull, producer: dock, describe: bought(`HOME FLEET: ${hull}`) },
    {
      goal: 'EXPERIMENTAL_UNIT',
      type: experimental,
      producer: factory,
      describe: bought(`EXPERIMENTAL: ${experimental}`),
    },
    { goal: 'RAPIER', type: 'RAPIER', producer: field, describe: threat },
    { goal: 'STEALTH_BOMBER', type: 'STEALTH_BOMBER', producer: field, describe: bought('B120: STEALTH_BOMBER') },
    { goal: 'B2', type: 'B2', producer: field, describe: bought('B2:') },
  ];
}

// ---------------------------------------------------------------- great aircraft

/** Buys the great bombers and interceptors that the side's doctrine wants, at its working airfields. */
export function buyDoctrineAircraft(t: AITick, airfields: readonly Building[]): void {
  if (airfields.length === 0) return;
  const { st, side, now, pDef, units } = t;
  if (_aiB120Want(pDef, now, _aiB120Count(units, airfields)) > 0) orderAt(t, airfields, 'STEALTH_BOMBER');
  if (_aiB2Want(pDef, now, _aiB2Count(units, airfields)) > 0) orderAt(t, airfields, 'B2');
  const isRapierWanted = _aiRapierWant(pDef, st._rapierThreat, _aiRapierCount(units, airfields)) > 0;
  if (!isRapierWanted || !orderAt(t, airfields, 'RAPIER')) return;
  const have = _aiRapierCount(units, airfields);
  hooks.aiLog?.(side, `RAPIER: queued (threat ${st._rapierThreat.toFixed(1)}, have ${have})`);
}

function orderAt(t: AITick, airfields: readonly Building[], type: UnitType): boolean {
  const { cost } = UDEF[type];
  if (!_canAffordUnit(t, cost)) return false;
  const free = _aiB120Field(airfields);
  return !!free && _queueUnit(t, free, type, cost);
}

/** Orders a fighter for every carrier with room in its wing. */
export function fillAirWings(t: AITick): void {
  const carriers = t.units.filter((unit) => !unit.dead && _aiIsCarrierUnit(unit));
  if (carriers.length === 0) return;
  const { cost } = UDEF.FIGHTER;
  const afford = (price: number) => _canAffordUnit(t, price);
  _aiCarrierFill(carriers, carrierCanQueue, afford, cost, (carrier) => _queueUnit(t, carrier, 'FIGHTER', cost));
}
