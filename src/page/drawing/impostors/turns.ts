import { clock } from '../../../match/world/state';
import { spareTime } from '../pictures/spare-time';
import type { ImpostorEntry } from '../types';

/** Pictures share a turn when their ages differ by at most this many seconds. */
const SAME_TURN = 1 / 12;

/**
 * Returns a function that says whether a picture may be taken again in this frame. At most `perFrame` pictures may, the
 * oldest first. Otherwise, the animated buildings that are drawn last would stand still.
 */
export function takeTurns(perFrame: number): (picture: ImpostorEntry) => boolean {
  let frame = Number.NaN;
  let left = 0;
  /** `bakedAt` of the oldest picture that had to wait: in the last frame, and so far in this one. */
  let turn = Infinity;
  let waiting = Infinity;
  return ({ bakedAt }) => {
    if (spareTime.isNow) return false;
    if (frame !== clock.animTick) {
      frame = clock.animTick;
      left = perFrame;
      turn = waiting;
      waiting = Infinity;
    }
    if (bakedAt <= turn + SAME_TURN && left > 0) {
      left--;
      return true;
    }
    waiting = Math.min(waiting, bakedAt);
    return false;
  };
}
