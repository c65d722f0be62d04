import { carrierCanQueue } from '../../../air/wing-places';
import type { Building } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import { UDEF, type UnitType } from '../../../world/units';
import { canAffordUnit, getAllBuildings } from '../../own';
import { aiB120Count, aiB120Field, aiB120Want } from '../../strategy/carpet-bombers';
import { aiCarrierFill, aiIsCarrierUnit } from '../../strategy/carrier-purchase';
import { aiRapierCount, aiRapierWant } from '../../strategy/fighters';
import { aiB2Count, aiB2Want } from '../../strategy/heavy-bombers';
import type { Turn } from '../../turn';
import { aiZeusDock } from '../docks';
import type { SaveGoal } from '../memory';
import { aiExpBuyFactory, aiSaveDone } from '../saving';
import { queueUnit } from '../unit-orders';

/* Units that are too expensive for the random choice, or that the side has saved for. */

// ---------------------------------------------------------------- what was saved for

interface SavedUnit {
  goal: SaveGoal;
  type: UnitType | null;
  producer: (t: Turn) => Building | null;
  describe: (t: Turn) => string;
}

const dock = (t: Turn) => aiZeusDock(getAllBuildings(t, 'NAVAL_DOCK'));
const factory = (t: Turn) => aiExpBuyFactory(getAllBuildings(t, 'EXPERIMENTAL_FACTORY'));
const field = (t: Turn) => aiB120Field(getAllBuildings(t, 'AIRFIELD'));

/** When there is enough oil, buys the unit for which the side saves. Then the budgets are no longer frozen. */
export function buySavedUnits(t: Turn): void {
  const { side, now, saving, economy } = t;
  if (!saving.savingForTech) return;
  const saved = savedUnits(t).find(({ goal }) => goal === saving.freezeGoal);
  if (!saved?.type || !canAffordUnit(t, UDEF[saved.type].cost)) return;
  const producer = saved.producer(t);
  if (!producer || !queueUnit(t, producer, saved.type)) return;
  aiSaveDone(t, saved.goal);
  saving.savingForTech = false;
  saving.freezeGoal = null;
  if (saved.goal === 'HOME_FLEET') {
    economy.hfLastBuy = now;
    saving.homeFleetNext = null;
  } else if (saved.goal === 'EXPERIMENTAL_UNIT') {
    saving.expNext = null;
  }
  hooks.aiLog?.(side, saved.describe(t));
}

function savedUnits(t: Turn): SavedUnit[] {
  const { homeFleetNext: hull, expNext: experimental } = t.saving;
  const bought = (what: string) => (t: Turn) => `${what} bought from the save (oil ${Math.floor(getOil(t.side))})`;
  const threat = (t: Turn) => {
    return `RAPIER: bought from the save (threat ${t.knowledge.rapierThreat.toFixed(1)}, oil ${Math.floor(getOil(t.side))})`;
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

/** Buys the stealth bombers, B2 bombers and Rapiers that the side wants, at its working airfields. */
export function buyDoctrineAircraft(t: Turn, airfields: readonly Building[]): void {
  const { side, now, pDef, units, knowledge } = t;
  if (airfields.length === 0) return;
  if (aiB120Want(pDef, now, aiB120Count(units, airfields)) > 0) orderAt(t, airfields, 'STEALTH_BOMBER');
  if (aiB2Want(pDef, now, aiB2Count(units, airfields)) > 0) orderAt(t, airfields, 'B2');
  const isRapierWanted = aiRapierWant(pDef, knowledge.rapierThreat, aiRapierCount(units, airfields)) > 0;
  if (!isRapierWanted || !orderAt(t, airfields, 'RAPIER')) return;
  const have = aiRapierCount(units, airfields);
  hooks.aiLog?.(side, `RAPIER: queued (threat ${knowledge.rapierThreat.toFixed(1)}, have ${have})`);
}

function orderAt(t: Turn, airfields: readonly Building[], type: UnitType): boolean {
  const { cost } = UDEF[type];
  if (!canAffordUnit(t, cost)) return false;
  const free = aiB120Field(airfields);
  return !!free && queueUnit(t, free, type);
}

/** Orders a fighter for each carrier that has room for one and isn't building any. */
export function fillAirWings(t: Turn): void {
  const carriers = t.units.filter((unit) => !unit.dead && aiIsCarrierUnit(unit));
  if (carriers.length === 0) return;
  const { cost } = UDEF.FIGHTER;
  const afford = (price: number) => canAffordUnit(t, price);
  aiCarrierFill(carriers, carrierCanQueue, afford, cost, (carrier) => queueUnit(t, carrier, 'FIGHTER'));
}
