import { pending } from '../../world/pending';
import type { AIBinding, AITick } from '../../world/records/opponents';

/** Counts the enemies at home and sums up what the enemy fields. Runs every 2 s. */
export function _assessThreat(ai: AIBinding, baseXPx: number, baseYPx: number): void {
  pending('_assessThreat');
}

/** Weighs how much the side wants to attack. Runs every 4 s. */
export function _updateAggression(ai: AIBinding): void {
  pending('_updateAggression');
}

/** Sets the phase of the side's game, in its state and in this tick. */
export function updatePhase(t: AITick): void {
  pending('updatePhase');
}

/** Re-plans in a crisis and looks for a rival to punish; right after every threat assessment. */
export function reviewCrisis(t: AITick): void {
  pending('reviewCrisis');
}

/** Sets the aggression that a directive asks for. Runs every tick. */
export function applyDirectiveAggression(t: AITick): void {
  pending('applyDirectiveAggression');
}

/** Lets the strategist make a new plan. Runs every tick and minds its own clock. */
export function scheduleAnalyst(t: AITick): void {
  pending('scheduleAnalyst');
}
