import type { SideKey } from './match-setup';
import { isSeatKey } from './seats';
import { match, sides } from './state';
import { statsOilSpent } from './statistics';

/** A side's balance, which need not be whole. */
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

/** Takes a price from a side. The caller has checked that it can pay; a negative price is a refund. */
export function payOil(side: SideKey, price: number): void {
  setOil(side, getOil(side) - price);
  statsOilSpent(side, price);
}

/** Moves an amount of oil between two sides, or all there is if that is less; false if nothing was moved. */
export function applyOilTransfer(from: SideKey, to: SideKey, amount: number): boolean {
  const moved = Math.min(amount, getOil(from));
  if (!(moved > 0)) return false;
  setOil(from, getOil(from) - moved);
  setOil(to, getOil(to) + moved);
  return true;
}
