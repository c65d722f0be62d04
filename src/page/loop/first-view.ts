import { refillFrameLists } from '../../match/frame-lists';
import { clock } from '../../match/world/state';
import { draw } from './frame-loop';

/** A frame that takes less than this, in ms, had no pictures left to make. */
const SETTLED_MS = 8;
/**
 * At most this many frames are drawn, enough for all types of a new base: on a slow machine, no frame is that quick.
 */
const MOST_FRAMES = 12;

/**
 * Draws the player's first view until a frame is quick, and then calls `done`. Types are measured and their pictures
 * taken when they first come into view, which would make the first second of the match stutter.
 */
export function prepareFirstView(done: () => void): void {
  refillFrameLists(0);
  drawAgain(0, done);
}

let nextDrawing: ReturnType<typeof setTimeout> | undefined;

/** Stops drawing the first view: another map is about to be made. */
export function abandonFirstView(): void {
  clearTimeout(nextDrawing);
}

function drawAgain(drawn: number, done: () => void): void {
  // A hidden page gets only one timer a second, and the other players would have to wait for it.
  if (drawn === MOST_FRAMES || document.hidden) {
    finish(done);
    return;
  }
  const began = performance.now();
  // Each frame may measure only one type, and `animTick` tells frames apart.
  clock.animTick = began / 1000;
  draw();
  if (performance.now() - began < SETTLED_MS) finish(done);
  else nextDrawing = setTimeout(drawAgain, 0, drawn + 1, done);
}

function finish(done: () => void): void {
  clock.uiDirty = true;
  done();
}
