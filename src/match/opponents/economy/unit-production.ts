import { carrierCanQueue } from '../../air/carrier-deck';
import { BDEF } from '../../world/buildings';
import type { Entity } from '../../world/entity';
import { hooks } from '../../world/hooks';
import { getOil } from '../../world/oil';
import type { AIState, AITick, Phase } from '../../world/records/opponents';
import { UDEF, type UnitType } from '../../world/units';
import { trainCounterMix } from './counter-weights';
import { buyBatteries } from './unit-production/batteries';
import { buyCarrier } from './unit-production/carrier';
import { buySavedUnits } from './unit-production/special-purchases';
import { AI_CALM_SURGE_RATE, aiArmyCap } from './wealth';

/** Seconds between two production passes in each phase. */
const PRODUCE_INTERVAL: Readonly<Record<Phase, number>> = { 1: 2, 2: 1.5, 3: 1 };
/** Banks above which a side orders faster, and the share of the interval that is left. */
const RICH_PACE = [
  { bank: 2000, share: 0.4 },
  { bank: 1000, share: 0.6 },
] as const;
/** With more oil than this a side starts its pass early, after this share of the interval. */
const EARLY_BANK = 600;
const EARLY_SHARE = 0.4;

/**
 * Orders units at every producer. Runs every tick and minds its own clock. What was saved for comes first, and while
 * the side still saves, nothing else is bought.
 */
export function produceUnits(t: AITick): void {
  const { st, pDef } = t;
  t.capLeft = armyRoom(t);
  const isFull = t.capLeft <= 0;
  const interval = produceInterval(st);
  // A full army of a defender still keeps up its missile defence.
  const onlyBatteries = isFull && !!(pDef.calm || pDef.turtle) && st.unitProduceTimer > interval;
  if (!onlyBatteries && (isFull || !isReady(st, interval))) return;
  st.unitProduceTimer = 0;

  const batteries = buyBatteries(t, onlyBatteries);
  buyCarrier(t);
  buySavedUnits(t);
  if (isSaving(t)) return;
  logReserves(t);
  trainCounterMix(t, batteries);
}

/** How many more units fit under the army cap, those in every queue counted. */
export function armyRoom({ st, pDef, units, buildings }: AITick): number {
  const cap = aiArmyCap(pDef, st.richTier, st.calmArmyOpen, st.isleCapExtra);
  if (cap === 0) return Number.POSITIVE_INFINITY;
  let queued = 0;
  for (const building of buildings) if (!building.dead) queued += building.trainQueue.length;
  return cap - units.length - queued;
}

function produceInterval({ phase, oil, calmSurge }: AIState): number {
  const share = RICH_PACE.find(({ bank }) => oil > bank)?.share ?? 1;
  return (PRODUCE_INTERVAL[phase] * share) / (calmSurge ? AI_CALM_SURGE_RATE : 1);
}

function isReady({ unitProduceTimer, oil }: AIState, interval: number): boolean {
  return unitProduceTimer > interval || (oil > EARLY_BANK && unitProduceTimer > EARLY_SHARE * interval);
}

// ---------------------------------------------------------------- saving

/** Whether the bank is frozen for something dear. */
function isSaving({ st, side }: AITick): boolean {
  if (st.savingForTech && !st.techSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR ${st.saveGoal ?? 'TECH'} (${Math.floor(st.oil)}/${st.saveAmount})`);
  }
  st.techSaveLogged = st.savingForTech;
  // A pass that buys no battery holds nothing back for one.
  if (st.savingForTech) st.sentReserve = 0;
  return st.savingForTech;
}

/** These reserves stop no training: units only leave them in the bank. */
function logReserves({ st, side }: AITick): void {
  const bank = Math.floor(getOil(side));
  const { derrickReserve, cbReserve, cbGoal } = st;
  if (derrickReserve > 0 && !st.derrickSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR DERRICK_UPGRADE (${bank}/${derrickReserve})`);
  }
  if (cbReserve > 0 && !st.cbSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR COUNTER_BATTERY ${cbGoal} (${bank}/${cbReserve})`);
  }
  st.derrickSaveLogged = derrickReserve > 0;
  st.cbSaveLogged = cbReserve > 0;
}

// ---------------------------------------------------------------- the gate

/**
 * The only way a pass orders a unit: pays, and refuses without power, deck space or army room. The caller has asked
 * whether the side can afford it, and how long the queue may get.
 */
export function queueUnit(t: AITick, producer: Entity, type: UnitType, cost: number): boolean {
  if (producer.isBuilding && !canTakeOrder(t, producer, type)) return false;
  t.h.spend(cost);
  producer.trainQueue.push(type);
  if (producer.isBuilding) t.capLeft--;
  hooks.aiLog?.(t.side, `TRAIN ${type} from ${producer.type} cost=${cost} oil=${Math.floor(getOil(t.side))}`);
  return true;
}

function canTakeOrder(t: AITick, producer: Entity & { isBuilding: true }, type: UnitType): boolean {
  const { needsPower, airbase } = BDEF[producer.type];
  // Without power the training stalls, with the oil locked up in it.
  if ((needsPower && !producer.powered) || t.capLeft <= 0) return false;
  return !(airbase && UDEF[type].fixedWing) || carrierCanQueue(producer);
}
