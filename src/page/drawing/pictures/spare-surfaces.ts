import type { Surface2D } from '../types';
import { whenPicturesAreLost } from './lost';
import { makePicture } from './make';

/** Surfaces of what is out of view by now: a new one costs as much as a hundred prints. */
const spare: Surface2D[] = [];
whenPicturesAreLost(() => void (spare.length = 0));

/** An empty one of any size. Nothing that its last user set is left: opacity would hide whatever the next one draws. */
export function takeSurface(): Surface2D {
  const old = spare.pop();
  old?.reset();
  return old ?? makePicture(1, 1).ctx;
}

export function giveBack(surface: Surface2D): void {
  spare.push(surface);
}
