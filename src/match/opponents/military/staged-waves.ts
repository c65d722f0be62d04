import type { Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Gathers a force at a rally point before it leaves; false when it should be launched at once instead. */
export function stageWave(t: AITick, force: readonly Unit[]): boolean {
  return pending('stageWave', false);
}

/** Launches the gathered force when it has waited long enough. Runs every tick. */
export function launchStagedWave(t: AITick): void {
  pending('launchStagedWave');
}
