import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Sends away the idle units that crowd the base. Runs every 20 s. */
export function sweepCongestion(t: AITick): void {
  pending('sweepCongestion');
}

/** Now and then sends everything at once. Runs every tick and draws its own chance. */
export function allIn(t: AITick): void {
  pending('allIn');
}

/** Sends ground forces after a warhead of its own. Runs every tick. */
export function followUpNukes(t: AITick): void {
  pending('followUpNukes');
}
