import { getAttackRate } from '../combat/reload';
import type { Building } from '../world/entity';

/** Strikes queued on a Tactical Launcher. */
export function tlQueueLen(launcher: Building): number {
  return launcher.strikeQueue.length;
}

/** Seconds until a Tactical Launcher can fire again after all its queued strikes. */
export function tlFreeIn(launcher: Building): number {
  return Math.max(0, launcher.attackTimer) + tlQueueLen(launcher) / getAttackRate(launcher);
}

/** Missiles in a Tactical Launcher's rack that no queued strike has claimed. */
export function tlSpare(launcher: Building): number {
  return (launcher.ammo ?? 0) - tlQueueLen(launcher);
}
