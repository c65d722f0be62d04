import { isRunning } from '../../../world/building-states';
import type { Building, Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import { UDEF } from '../../../world/units';
import { aiSeenEnemyUnits } from '../../knowledge/sight';
import { canAffordUnit, getAllBuildings } from '../../own';
import { aiCarrierCount, aiCarrierDock, aiCarrierOilCount, aiCarrierPlan } from '../../strategy/carrier-purchase';
import type { Turn } from '../../turn';

import { aiSaveDone, reserves } from '../saving';
import { queueUnit } from '../unit-orders';

const seenUnits: Unit[] = [];

/** What the side should do about a carrier now: nothing, save for one, or buy it. */
export function planCarrier(t: Turn): 'none' | 'save' | 'buy' {
  const derricks = aiCarrierOilCount(t.buildings);
  const docks = getAllBuildings(t, 'NAVAL_DOCK');
  const seen = aiSeenEnemyUnits(t, seenUnits);
  return aiCarrierPlan(t, derricks, docks, seen, reserves(t));
}

/** The dock that is to build the side's next carrier; null when none is planned. */
export function nextCarrierDock(t: Turn): Building | null {
  const { now, pDef, economy } = t;
  if (!pDef.carrierCap || now < economy.carrierAt || planCarrier(t) === 'none') return null;
  let best: Building | null = null;
  for (const dock of getAllBuildings(t, 'NAVAL_DOCK')) {
    if (isRunning(dock) && (dock.waterBodySize ?? 0) > (best?.waterBodySize ?? 0)) best = dock;
  }
  return best;
}

/** From `carrierAt` on, buys an aircraft carrier when the plan says so. */
export function buyCarrier(t: Turn): void {
  const { side, now, pDef, economy, saving } = t;
  if (!pDef.carrierCap || now < economy.carrierAt) return;
  if (!economy.carrierGateLogged) hooks.aiLog?.(side, 'CARRIER gate open');
  economy.carrierGateLogged = true;
  if (planCarrier(t) !== 'buy') return;
  const isBankTaken = saving.savingForTech && saving.freezeGoal !== 'AIRCRAFT_CARRIER';
  const docks = getAllBuildings(t, 'NAVAL_DOCK');
  const dock = aiCarrierDock(docks);
  const { cost } = UDEF.AIRCRAFT_CARRIER;
  if (isBankTaken || saving.zeusFirst || !dock || !canAffordUnit(t, cost)) return;
  if (!queueUnit(t, dock, 'AIRCRAFT_CARRIER')) return;
  aiSaveDone(t, 'AIRCRAFT_CARRIER');
  aiCarrierCount(t, docks).record();
}
