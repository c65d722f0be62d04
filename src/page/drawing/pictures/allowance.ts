import { clock } from '../../../match/world/state';
import { spareTime } from './spare-time';

/** Answers a function that says whether one more picture may be taken in this frame, of so many; in spare time any may. */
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
