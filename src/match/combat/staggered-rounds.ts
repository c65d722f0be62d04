import type { Unit } from '../world/entity';
import { pending } from '../world/pending';

/** Fires a round of the unit after a delay in milliseconds of game time; the round dies with the unit. */
export function _unitRoundAfter(e: Unit, fn: () => void, delayMs: number): void {
  pending('_unitRoundAfter');
}

/** Fires every round of the unit that is due. */
export function _drainUnitRounds(e: Unit): void {
  pending('_drainUnitRounds');
}

/** Runs `fn` once after a delay in milliseconds of game time. */
export function _combatTimeout(fn: () => void, delayMs: number): void {
  pending('_combatTimeout');
}
