import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Weighs how hard a calm opponent is pressed at home and what it may answer with. Runs every 2 s. */
export function assessPressure(t: AITick): void {
  pending('assessPressure');
}
