import type { SeatKey, SideKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { AIState } from '../../world/records/opponents';

/** Books a death with the opponents of both sides; (x, y) is where the victim stood. */
export function aiOnValueLost(
  victimSide: SideKey,
  killerSide: SideKey,
  value: number,
  isBuilding: boolean,
  x: number,
  y: number,
): void {
  pending('aiOnValueLost');
}

/** Opens a window to punish a rival whose army has just been destroyed; answers the rival, or null. */
export function aiAnalystPunish(st: AIState, side: SeatKey, myUnits: number): SideKey | null {
  return pending('aiAnalystPunish', null);
}
