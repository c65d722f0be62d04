import type { Building } from '../world/entity';
import { pending } from '../world/pending';

/** The building's power at its level: above 0 it supplies, below 0 it draws. */
export function getBuildingPower(e: Building): number {
  return pending('getBuildingPower', 0);
}

/** The building's income at its level, oil a second. */
export function getBuildingIncome(e: Building): number {
  return pending('getBuildingIncome', 0);
}

/** Balances every active side's power and shuts down what can't be fed. */
export function updatePower(): void {
  pending('updatePower');
}
