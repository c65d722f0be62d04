import { pending } from '../../match/world/pending';

/** Forgets every measured gap and the smoothed render delay. */
export function mpRenderDelayReset(): void {
  pending('mpRenderDelayReset');
}

/** The correction in seconds to add to a guest's game clock after this step of `dt` seconds. */
export function mpGameClockSlew(dt: number): number {
  return pending('mpGameClockSlew', 0);
}

/** One frame of a guest's interpolation between two snapshots. */
export function mpInterpolate(): void {
  pending('mpInterpolate');
}
