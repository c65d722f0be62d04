import type { Unit } from '../../world/entity';
import { pending } from '../../world/pending';

/** How long a unit stays committed to its wave, in seconds, for a march of that length. */
export function _aiWaveCommitFor(distPx: number, speed: number): number {
  return pending('_aiWaveCommitFor', 75);
}

/** Whether a unit may join a wave or a sortie. */
export function _aiWaveEligible(u: Unit): boolean {
  return pending('_aiWaveEligible', true);
}

/** Ages the waves and turns flanking units on their targets. Runs every tick. */
export function _aiFlankTick(units: readonly Unit[], dt: number): void {
  pending('_aiFlankTick');
}
