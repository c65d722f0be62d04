import type { SideKey } from './match-setup';
import { isSeatKey } from './seats';
import { match, sides } from './state';
import { statsOilSpent } from './statistics';

/** A side's balance of oil; not always a whole number. */
export function getOil(side: SideKey): number {
  return side === 'neutral' ? 0 : (sides.slotOil[side] ?? 0);
}

/** Sets a side's balance; it never falls below 0. */
export function setOil(side: SideKey, value: number): void {
  if (!Number.isFinite(value) || !isSeatKey(side)) return;
  const balance = Math.max(0, value);
  sides.slotOil[side] = balance;
}

export function canAfford(cost: number): boolean {
  return getOil(match.localSide) >= cost;
}

/** Takes a price from the local side. */
export function spendOil(amount: number): void {
  if (amount > 0) payOil(match.localSide, amount);
}

/** Takes a price from a side; a negative price is a refund. The caller has checked that the side can pay. */
export function payOil(side: SideKey, price: number): void {
  setOil(side, getOil(side) - price);
  statsOilSpent(side, price);
}

/**
 * Moves `amount` of oil to another side, or all that the first side has if that is less. False if nothing was moved.
 */
export function applyOilTransfer(from: SideKey, to: SideKey, amount: number): boolean {
  const moved = Math.min(amount, getOil(from));
  if (!(moved > 0)) return false;
  setOil(from, getOil(from) - moved);
  setOil(to, getOil(to) + moved);
  return true;
}
