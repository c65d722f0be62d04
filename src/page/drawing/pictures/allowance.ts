import { clock } from '../../../match/world/state';
import { spareTime } from './spare-time';

/** Returns a function that allows at most `perFrame` new pictures in a frame, and any number in spare time. */
export function allowance(perFrame: number): () => boolean {
  let frame = Number.NaN;
  let left = 0;
  return () => {
    if (spareTime.isNow) return true;
    if (frame !== clock.animTick) {
      frame = clock.animTick;
      left = perFrame;
    }
    return left-- > 0;
  };
}
