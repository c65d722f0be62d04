import type { Surface2D } from '../types';
import { whenPicturesAreLost } from './lost';
import { makePicture } from './make';

/** Surfaces of what is out of view by now: a new one costs as much as a hundred prints. */
const spare: Surface2D[] = [];
whenPicturesAreLost(() => void (spare.length = 0));

/** One of any size, with anything on it. */
export function takeSurface(): Surface2D {
  const old = spare.pop();
  // Whoever had it last may have left it nearly transparent.
  old?.reset();
  return old ?? makePicture(1, 1).ctx;
}

export function giveBack(surface: Surface2D): void {
  spare.push(surface);
}
