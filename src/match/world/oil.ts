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
  if (side === 'player') sides.oil = balance;
  if (side === 'player2') sides.player2Oil = balance;
}

export function canAfford(cost: number): boolean {
  return getOil(match.localSide) >= cost;
}

/** Takes a price from the local side. */
export function spendOil(amount: number): void {
  if (!(amount > 0)) return;
  setOil(match.localSide, getOil(match.localSide) - amount);
  statsOilSpent(match.localSide, amount);
}
