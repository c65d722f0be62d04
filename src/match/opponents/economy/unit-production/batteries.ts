import { isRunning } from '../../../world/building-states';
import { hooks } from '../../../world/hooks';
import { getOil } from '../../../world/oil';
import { match } from '../../../world/state';
import { UDEF } from '../../../world/units';
import { aiCalmSentinelLate } from '../../calm/deterrent';
import { aiMissileThreatRecent } from '../../knowledge/sight';
import { aiSentinelCap, aiSentinelCore, aiSentinelSave } from '../../military/sentinel-batteries';
import { aiIsLandBattery } from '../../military/unit-roles';
import { canAffordUnit, getAllBuildings } from '../../own';
import type { Turn } from '../../turn';
import { aiCapCount, type CapCount } from '../cap-counts';
import { aiSaveCheck, aiSaveDone } from '../saving';
import { queueUnit } from '../unit-orders';

/** A factory with this many queued units gets no battery. */
const QUEUE = 3;
/** Batteries are bought in pairs, since a single one has no partner to link with. */
const PAIR = 2;

/** What a production pass needs to know about the side's missile defence batteries. */
export interface BatteryCount {
  /** How many the side may have. */
  cap: number;
  count: CapCount;
  /** Enemy missiles, drones or launchers were seen lately. */
  threat: boolean;
}

/** Buys the batteries that the base lacks. `onlyBatteries`: the army is full, and nothing else may be ordered. */
export function buyBatteries(t: Turn, onlyBatteries: boolean): Readonly<BatteryCount> {
  const batteries = countBatteries(t);
  const { cap, count } = batteries;
  if (onlyBatteries) t.capLeft = Math.max(0, cap - count.owned);
  setReserve(t, batteries);
  if (t.saving.sentReserve > 0) buyPair(t, batteries);
  count.record();
  logReserve(t);
  if (onlyBatteries) t.capLeft = 0;
  return batteries;
}

function countBatteries(t: Turn): BatteryCount {
  const { now, pDef, units, buildings } = t;
  const threat = aiMissileThreatRecent(t);
  let live = 0;
  let army = 0;
  for (const unit of units) {
    const { moveType, attack } = unit.def;
    if (unit.dead || moveType === 'sea') continue;
    if (aiIsLandBattery(unit)) live++;
    else if (attack > 0) army++;
  }
  let cap = aiSentinelCap(aiSentinelCore(buildings).length, army, threat, now);
  if (pDef.calm && cap > 0) cap = Math.max(cap, aiCalmSentinelLate(now));
  const factories = getAllBuildings(t, 'VEHICLE_FACTORY');
  return { cap, threat, count: aiCapCount(t, 'sentOwnedLast', live, factories, aiIsLandBattery) };
}

/** Reserves the price of the next battery, unless the side has given up saving for one. */
function setReserve(t: Turn, { cap, count, threat }: BatteryCount): void {
  const { side, pDef, saving } = t;
  const isBankTaken = saving.savingForTech && saving.freezeGoal !== 'SENTINEL' && !threat;
  const isWanted =
    !isBankTaken &&
    !count.dropped &&
    getAllBuildings(t, 'VEHICLE_FACTORY').some(isRunning) &&
    aiSentinelSave(pDef.unitWeights.SENTINEL ?? 1, count.owned, cap, threat, match.islandMaps);
  const { cost } = UDEF.SENTINEL;
  const bank = getOil(side);
  saving.sentReserve = isWanted && (bank >= cost || aiSaveCheck(t, 'SENTINEL', cost, bank, true)) ? cost : 0;
}

function buyPair(t: Turn, { cap, count }: BatteryCount): void {
  const { saving } = t;
  const { cost } = UDEF.SENTINEL;
  for (let owned = count.owned, i = 0; i < PAIR && owned < cap; owned++, i++) {
    const factory = getAllBuildings(t, 'VEHICLE_FACTORY').find((f) => isRunning(f) && f.trainQueue.length < QUEUE);
    // A battery may be paid from `sentReserve`, but not from the other reserves.
    if (!factory || !canAffordUnit(t, cost - saving.sentReserve) || !queueUnit(t, factory, 'SENTINEL')) return;
    saving.sentReserve = 0;
    aiSaveDone(t, 'SENTINEL');
  }
}

function logReserve({ side, saving }: Turn): void {
  if (saving.sentReserve > 0 && !saving.sentSaveLogged) {
    hooks.aiLog?.(side, `SAVING FOR SENTINEL (${Math.floor(getOil(side))}/${saving.sentReserve})`);
  }
  saving.sentSaveLogged = saving.sentReserve > 0;
}
