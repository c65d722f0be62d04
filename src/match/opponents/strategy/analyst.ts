import type { Building, Unit } from '../../world/entity';
import type { SeatKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState } from '../../world/records/opponents';

/** Chooses the strategy and writes the directive. */
export function runStrategicAnalyst(
  st: AIState,
  side: SeatKey,
  aiBuildings: readonly Building[],
  aiAllUnits: readonly Unit[],
): void {
  pending('runStrategicAnalyst');
}
