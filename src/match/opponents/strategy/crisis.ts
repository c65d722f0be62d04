import type { Building, Unit } from '../../world/entity';
import type { SeatKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState } from '../../world/records/opponents';

/** Whether heavy losses call for a new plan at once. */
export function aiAnalystEvents(
  st: AIState,
  side: SeatKey,
  aiBuildings: readonly Building[],
  aiAllUnits: readonly Unit[],
): boolean {
  return pending('aiAnalystEvents', false);
}
