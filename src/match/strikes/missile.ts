import type { Building } from '../world/entity';
import { pending } from '../world/pending';
import type { Missile, MissileLaunch } from '../world/records/strikes';

/** Makes the record of anything that flies on its own power; the caller puts it into `field.missiles`. */
export function makeMissile(launch: MissileLaunch): Missile {
  return pending('makeMissile', launch as Missile);
}

/** Runs `fn` once after a delay in milliseconds of game time. */
export function _missileTimeout(fn: () => void, delay?: number): void {
  pending('_missileTimeout');
}

/** Runs everything that is due. */
export function _tickMissileTimers(): void {
  pending('_tickMissileTimers');
}

/** Forgets what a match that is over had still in store. */
export function _missileTimersReset(): void {
  pending('_missileTimersReset');
}

/** Strikes queued on a Tactical Launcher. */
export function _tlQueueLen(launcher: Building): number {
  return pending('_tlQueueLen', 0);
}

/** Seconds until a Tactical Launcher has fired its way through its queue. */
export function _tlFreeIn(launcher: Building): number {
  return pending('_tlFreeIn', 0);
}

/** Missiles in a Tactical Launcher's rack that no queued strike has claimed. */
export function _tlSpare(launcher: Building): number {
  return pending('_tlSpare', 0);
}
