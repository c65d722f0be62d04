import { hooks } from '../../world/hooks';
import { getOil } from '../../world/oil';
import type { Phase, Turn } from '../turn';
import { trainCounterMix } from './counter-weights';
import { armyRoom } from './unit-orders';
import { buyBatteries } from './unit-production/batteries';
import { buyCarrier } from './unit-production/carrier';
import { buySavedUnits } from './unit-production/special-purchases';
import { AI_CALM_SURGE_RATE } from './wealth';

/** Seconds between two production passes in each phase. */
const PRODUCE_INTERVAL: Readonly<Record<Phase, number>> = { 1: 2, 2: 1.5, 3: 1 };
/** With more oil than `bank`, a side waits only this share of the interval. */
const RICH_PACE = [
  { bank: 2000, share: 0.4 },
  { bank: 1000, share: 0.6 },
] as const;
/** With more oil than this a side starts its pass early, after this share of the interval. */
const EARLY_BANK = 600;
const EARLY_SHARE = 0.4;

/**
 * Orders units at every producer. Called every turn, but acts only once in each interval. Missile defence and the units
 * that the side saved for come first. While it is still saving, it buys nothing else.
 */
export function produceUnits(t: Turn): void {
  const { pDef, economy } = t;
  const interval = produceInterval(t);
  if (!isReady(t, interval)) return;
  t.capLeft = armyRoom(t);
  const isFull = t.capLeft <= 0;
  // A calm side or a turtle still buys missile defence when its army is full.
  const onlyBatteries = isFull && !!(pDef.calm || pDef.turtle) && economy.unitProduceTimer > interval;
  if (isFull && !onlyBatteries) return;
  economy.unitProduceTimer = 0;

  const batteries = buyBatteries(t, onlyBatteries);
  buyCarrier(t);
  buySavedUnits(t);
  if (holdForSaving(t)) return;
  logReserves(t);
  trainCounterMix(t, batteries);
}

function produceInterval({ phase, oil, economy }: Turn): number {
  const share = RICH_PACE.find(({ bank }) => oil > bank)?.share ?? 1;
  return (PRODUCE_INTERVAL[phase] * share) / (economy.calmSurge ? AI_CALM_SURGE_RATE : 1);
}

function isReady({ oil, economy }: Turn, interval: number): boolean {
  return economy.unitProduceTimer > interval || (oil > EARLY_BANK && economy.unitProduceTimer > EARLY_SHARE * interval);
}

// ---------------------------------------------------------------- saving

/** Whether the side buys nothing else, because it saves for something expensive. */
function holdForSaving(t: Turn): boolean {
  const { side, saving } = t;
  if (saving.savingForTech && !saving.techSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR ${saving.saveGoal ?? 'TECH'} (${Math.floor(t.oil)}/${saving.saveAmount})`);
  }
  saving.techSaveLogged = saving.savingForTech;
  // While the side saves for something else, it keeps no oil for a battery.
  if (saving.savingForTech) saving.sentReserve = 0;
  return saving.savingForTech;
}

/** Logs which reserves the side keeps. They don't stop the training, which only leaves that oil unspent. */
function logReserves({ side, saving }: Turn): void {
  const bank = Math.floor(getOil(side));
  const { derrickReserve, cbReserve, cbGoal } = saving;
  if (derrickReserve > 0 && !saving.derrickSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR DERRICK_UPGRADE (${bank}/${derrickReserve})`);
  }
  if (cbReserve > 0 && !saving.cbSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR COUNTER_BATTERY ${cbGoal} (${bank}/${cbReserve})`);
  }
  saving.derrickSaveLogged = derrickReserve > 0;
  saving.cbSaveLogged = cbReserve > 0;
}
