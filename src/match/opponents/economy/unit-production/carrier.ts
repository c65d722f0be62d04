import type { Building, Unit } from '../../../world/entity';
import { hooks } from '../../../world/hooks';
import type { AITick } from '../../../world/records/opponents';
import { UDEF } from '../../../world/units';
import { _aiSeenEnemyUnits } from '../../knowledge/sight';
import { _aiCarrierCount, _aiCarrierDock, _aiCarrierOilCount, _aiCarrierPlan } from '../../strategy/carrier-purchase';
import { _canAffordUnit } from '../../tick';
import { isFinished } from '../build-check/census';
import { _aiSaveDone, reserves } from '../saving';
import { _queueUnit } from '../unit-production';

const seenUnits: Unit[] = [];

/** What the side's carrier doctrine says now: nothing, save for one, or buy it. */
export function planCarrier(t: AITick): 'none' | 'save' | 'buy' {
  const { st, side } = t;
  const derricks = _aiCarrierOilCount(t.buildings);
  const docks = t.h.getAllBuildings('NAVAL_DOCK');
  const seen = _aiSeenEnemyUnits(st, side, seenUnits);
  return _aiCarrierPlan(t, derricks, docks, seen, reserves(st));
}

/** The dock that is to build the side's next carrier; null when none is planned. */
export function nextCarrierDock(t: AITick): Building | null {
  const { st, now, pDef } = t;
  if (!pDef.carrierCap || now < st._carrierAt || planCarrier(t) === 'none') return null;
  let best: Building | null = null;
  for (const dock of t.h.getAllBuildings('NAVAL_DOCK')) {
    const canBuild = isFinished(dock) && !dock.upgrading && dock.powered;
    if (canBuild && (dock._waterBodySize ?? 0) > (best?._waterBodySize ?? 0)) best = dock;
  }
  return best;
}

/** Buys an aircraft carrier when its time has come. */
export function buyCarrier(t: AITick): void {
  const { st, side, now, pDef } = t;
  if (!pDef.carrierCap || now < st._carrierAt) return;
  if (!st._carrierGateLogged) hooks.aiLog?.(side, 'CARRIER gate open');
  st._carrierGateLogged = true;
  if (planCarrier(t) !== 'buy') return;
  const isBankTaken = st._savingForTech && st._freezeGoal !== 'AIRCRAFT_CARRIER';
  const docks = t.h.getAllBuildings('NAVAL_DOCK');
  const dock = _aiCarrierDock(docks);
  const { cost } = UDEF.AIRCRAFT_CARRIER;
  if (isBankTaken || st._zeusFirst || !dock || !_canAffordUnit(t, cost)) return;
  if (!_queueUnit(t, dock, 'AIRCRAFT_CARRIER', cost)) return;
  _aiSaveDone(st, 'AIRCRAFT_CARRIER');
  _aiCarrierCount(st, t.units, docks).record();
}
