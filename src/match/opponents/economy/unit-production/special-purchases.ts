import { carrierCanQueue } from '../../../air/carrier-deck';
import type { Building } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import type { AITick, SaveGoal } from '../../../world/records/opponents';
import { UDEF, type UnitType } from '../../../world/units';
import { aiB120Count, aiB120Field, aiB120Want } from '../../strategy/carpet-bombers';
import { aiCarrierFill, aiIsCarrierUnit } from '../../strategy/carrier-purchase';
import { aiRapierCount, aiRapierWant } from '../../strategy/fighters';
import { aiB2Count, aiB2Want } from '../../strategy/heavy-bombers';
import { canAffordUnit } from '../../tick';
import { aiZeusDock } from '../docks';
import { aiExpBuyFactory, aiSaveDone } from '../saving';
import { queueUnit } from '../unit-production';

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

const dock = (t: AITick) => aiZeusDock(t.h.getAllBuildings('NAVAL_DOCK'));
const factory = (t: AITick) => aiExpBuyFactory(t.h.getAllBuildings('EXPERIMENTAL_FACTORY'));
const field = (t: AITick) => aiB120Field(t.h.getAllBuildings('AIRFIELD'));

/** Buys the unit for which the bank is frozen once it covers the price, which ends the freeze. */
export function buySavedUnits(t: AITick): void {
  const { st, side, now } = t;
  if (!st.savingForTech) return;
  const saved = savedUnits(t).find(({ goal }) => goal === st.freezeGoal);
  if (!saved?.type || !canAffordUnit(t, UDEF[saved.type].cost)) return;
  const producer = saved.producer(t);
  if (!producer || !queueUnit(t, producer, saved.type, UDEF[saved.type].cost)) return;
  aiSaveDone(st, saved.goal);
  st.savingForTech = false;
  st.freezeGoal = null;
  if (saved.goal === 'HOME_FLEET') {
    st.hfLastBuy = now;
    st.homeFleetNext = null;
  } else if (saved.goal === 'EXPERIMENTAL_UNIT') {
    st.expNext = null;
  }
  hooks.aiLog?.(side, saved.describe(t));
}

function savedUnits({ st }: AITick): SavedUnit[] {
  const { homeFleetNext: hull, expNext: experimental } = st;
  const bought = (what: string) => (t: AITick) => `${what} bought from the save (oil ${Math.floor(getOil(t.side))})`;
  const threat = (t: AITick) => {
    return `RAPIER: bought from the save (threat ${st.rapierThreat.toFixed(1)}, oil ${Math.floor(getOil(t.side))})`;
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
  if (aiB120Want(pDef, now, aiB120Count(units, airfields)) > 0) orderAt(t, airfields, 'STEALTH_BOMBER');
  if (aiB2Want(pDef, now, aiB2Count(units, airfields)) > 0) orderAt(t, airfields, 'B2');
  const isRapierWanted = aiRapierWant(pDef, st.rapierThreat, aiRapierCount(units, airfields)) > 0;
  if (!isRapierWanted || !orderAt(t, airfields, 'RAPIER')) return;
  const have = aiRapierCount(units, airfields);
  hooks.aiLog?.(side, `RAPIER: queued (threat ${st.rapierThreat.toFixed(1)}, have ${have})`);
}

function orderAt(t: AITick, airfields: readonly Building[], type: UnitType): boolean {
  const { cost } = UDEF[type];
  if (!canAffordUnit(t, cost)) return false;
  const free = aiB120Field(airfields);
  return !!free && queueUnit(t, free, type, cost);
}

/** Orders a fighter for every carrier with room in its wing. */
export function fillAirWings(t: AITick): void {
  const carriers = t.units.filter((unit) => !unit.dead && aiIsCarrierUnit(unit));
  if (carriers.length === 0) return;
  const { cost } = UDEF.FIGHTER;
  const afford = (price: number) => canAffordUnit(t, price);
  aiCarrierFill(carriers, carrierCanQueue, afford, cost, (carrier) => queueUnit(t, carrier, 'FIGHTER', cost));
}
