import { refillFrameLists } from '../../match/frame-lists';
import { clock } from '../../match/world/state';
import { draw } from './frame-loop';

/** A frame that takes less has all its pictures, in ms. */
const SETTLED_MS = 8;
/** Slow machines never get there, and nobody waits for more frames than a base has kinds of things. */
const MOST_FRAMES = 12;

/**
 * Draws what the player will see first until that goes quickly, and then calls `done`. Types are measured and their
 * pictures taken when they first come into view, which would make the first second of the match stutter.
 */
export function prepareFirstView(done: () => void): void {
  refillFrameLists(0);
  drawAgain(0, done);
}

let nextDrawing: ReturnType<typeof setTimeout> | undefined;

/** Draws no more of it: the map is about to be another one. */
export function abandonFirstView(): void {
  clearTimeout(nextDrawing);
}

function drawAgain(drawn: number, done: () => void): void {
  // A hidden page gets a timer a second, and others may be waiting for this one.
  if (drawn === MOST_FRAMES || document.hidden) {
    finish(done);
    return;
  }
  const began = performance.now();
  // Only so much is measured in each frame, and this tells them apart.
  clock.animTick = began / 1000;
  draw();
  if (performance.now() - began < SETTLED_MS) finish(done);
  else nextDrawing = setTimeout(drawAgain, 0, drawn + 1, done);
}

function finish(done: () => void): void {
  clock.uiDirty = true;
  done();
}
