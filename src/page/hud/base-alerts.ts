import type { Building } from '../../match/world/entity';
import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

/** Records a world point for the jump to the last alert; true when it also placed a new ping. */
export function noteBaseAlert(wx: number, wy: number): boolean {
  return pending('noteBaseAlert', false);
}

/** A building of the local side was hit; true when that raised an alert. */
export function noteBuildingHit(
  building: Building,
  hpAfter: number,
  wx: number,
  wy: number,
  attackerSide: SideKey | null,
): boolean {
  return pending('noteBuildingHit', false);
}
