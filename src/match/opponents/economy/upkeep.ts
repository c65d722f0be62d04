import type { Building } from '../../world/entity';
import { pending } from '../../world/pending';
import type { AITick } from '../../world/records/opponents';

/** Repairs what is damaged and upgrades what is worth it. Runs right after a build check. */
export function repairAndUpgrade(t: AITick): void {
  pending('repairAndUpgrade');
}

/** The only way a pass starts an upgrade; false when the profile doesn't go that far. The caller checks the bank. */
export function _startUpgrade(t: AITick, building: Building, cost: number, level: number): boolean {
  return pending('_startUpgrade', false);
}
