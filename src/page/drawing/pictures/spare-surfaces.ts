import type { Surface2D } from '../types';
import { whenPicturesAreLost } from './lost';
import { makePicture } from './make';

/**
 * Surfaces of things that have left the view, kept for reuse: a new one costs as much as drawing a hundred track marks.
 */
const spare: Surface2D[] = [];
whenPicturesAreLost(() => void (spare.length = 0));

/** An empty surface of any size. Its old settings are reset, since an old opacity could hide what is drawn next. */
export function takeSurface(): Surface2D {
  const old = spare.pop();
  old?.reset();
  return old ?? makePicture(1, 1).ctx;
}

export function giveBack(surface: Surface2D): void {
  spare.push(surface);
}
