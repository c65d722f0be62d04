import type { Building, Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import type { AITick } from '../../../world/records/opponents';
import { UDEF } from '../../../world/units';
import { aiSeenEnemyUnits } from '../../knowledge/sight';
import { aiCarrierCount, aiCarrierDock, aiCarrierOilCount, aiCarrierPlan } from '../../strategy/carrier-purchase';
import { canAffordUnit } from '../../tick';
import { isFinished } from '../build-check/census';
import { aiSaveDone, reserves } from '../saving';
import { queueUnit } from '../unit-production';

const seenUnits: Unit[] = [];

/** What the side's carrier doctrine says now: nothing, save for one, or buy it. */
export function planCarrier(t: AITick): 'none' | 'save' | 'buy' {
  const { st, side } = t;
  const derricks = aiCarrierOilCount(t.buildings);
  const docks = t.h.getAllBuildings('NAVAL_DOCK');
  const seen = aiSeenEnemyUnits(st, side, seenUnits);
  return aiCarrierPlan(t, derricks, docks, seen, reserves(st));
}

/** The dock that is to build the side's next carrier; null when none is planned. */
export function nextCarrierDock(t: AITick): Building | null {
  const { st, now, pDef } = t;
  if (!pDef.carrierCap || now < st.carrierAt || planCarrier(t) === 'none') return null;
  let best: Building | null = null;
  for (const dock of t.h.getAllBuildings('NAVAL_DOCK')) {
    const canBuild = isFinished(dock) && !dock.upgrading && dock.powered;
    if (canBuild && (dock.waterBodySize ?? 0) > (best?.waterBodySize ?? 0)) best = dock;
  }
  return best;
}

/** Buys an aircraft carrier when its time has come. */
export function buyCarrier(t: AITick): void {
  const { st, side, now, pDef } = t;
  if (!pDef.carrierCap || now < st.carrierAt) return;
  if (!st.carrierGateLogged) hooks.aiLog?.(side, 'CARRIER gate open');
  st.carrierGateLogged = true;
  if (planCarrier(t) !== 'buy') return;
  const isBankTaken = st.savingForTech && st.freezeGoal !== 'AIRCRAFT_CARRIER';
  const docks = t.h.getAllBuildings('NAVAL_DOCK');
  const dock = aiCarrierDock(docks);
  const { cost } = UDEF.AIRCRAFT_CARRIER;
  if (isBankTaken || st.zeusFirst || !dock || !canAffordUnit(t, cost)) return;
  if (!queueUnit(t, dock, 'AIRCRAFT_CARRIER', cost)) return;
  aiSaveDone(st, 'AIRCRAFT_CARRIER');
  aiCarrierCount(st, t.units, docks).record();
}
