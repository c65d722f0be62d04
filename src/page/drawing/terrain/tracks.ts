import { perMatch } from '../../../match/world/per-match';
import type { TrackMark } from '../../../match/world/records/effects';
import { clock, field, view } from '../../../match/world/state';
import { grid, snap } from '../impostors/pixel-grid';
import { whenPicturesAreLost } from '../lost-pictures';
import { clearPicture, makePicture } from '../shared';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { BLOCK, COLUMNS } from './ground-blocks';
import { captureTransform, drawTrack, isInView, resetTransform } from './marks';

/*
 * A battle leaves hundreds of prints, which take a minute to fade. So those that have lain for a moment are kept in
 * pictures, one for each square of the ground as large as its blocks, and only fresh ones are drawn one by one.
 */

/** A print belongs to the square in which its middle lies, and reaches no further out of it, in px. */
const RIM = 30;

/** Game seconds until a picture is painted anew: prints fade by less than a hundredth in that time. */
const STEP = 0.5;

/** Shares of a step, by column and row, so that the pictures take turns. */
const LEAD_X = Math.SQRT1_2;
const LEAD_Y = Math.LN2;

interface Square {
  pen: Surface2D;
  /** Its picture's corner in world pixels. */
  x: number;
  y: number;
  lead: number;
  /** The step that the picture shows. */
  step: number;
  /** All marks that lie in it in this frame. */
  marks: TrackMark[];
}

/** Those in view with marks in them, by column and row. */
const kept = perMatch(() => ({ scale: 0, squares: new Map<number, Square>() }));
whenPicturesAreLost(() => kept.squares.clear());

/** Tread, tyre and boot prints. */
export function drawTracks(): void {
  const { ctx } = surface;
  if (grid.scale > 0) {
    fillSquares();
    captureTransform(ctx);
    for (const square of kept.squares.values()) drawSquare(ctx, square);
  } else {
    captureTransform(ctx);
    for (const mark of field.tracks) if (isMarkInView(mark)) drawTrack(ctx, mark, mark.age);
  }
  ctx.globalAlpha = 1;
  resetTransform(ctx);
}

function isMarkInView({ x, y }: TrackMark): boolean {
  return isInView(x - view.camX, y - view.camY, RIM);
}

/** Finds the marks of each square in view and brings its picture up to date. */
function fillSquares(): void {
  if (kept.scale !== grid.scale) kept.squares.clear();
  kept.scale = grid.scale;
  for (const { marks } of kept.squares.values()) marks.length = 0;
  for (const mark of field.tracks) squareOf(mark)?.marks.push(mark);
  for (const [key, square] of kept.squares) {
    if (square.marks.length > 0) renew(square);
    else kept.squares.delete(key);
  }
}

/** Null when it is out of view. */
function squareOf({ x, y }: TrackMark): Square | null {
  const side = BLOCK / grid.scale;
  const column = Math.floor(x / side);
  const row = Math.floor(y / side);
  const half = side / 2;
  if (!isInView(column * side + half - view.camX, row * side + half - view.camY, half + RIM)) return null;
  const key = row * COLUMNS + column;
  let square = kept.squares.get(key);
  if (!square) kept.squares.set(key, (square = makeSquare(column, row)));
  return square;
}

function makeSquare(column: number, row: number): Square {
  const rim = Math.ceil(RIM * grid.scale);
  const { ctx } = makePicture(BLOCK + 2 * rim, BLOCK + 2 * rim);
  return {
    pen: ctx,
    x: (column * BLOCK - rim) / grid.scale,
    y: (row * BLOCK - rim) / grid.scale,
    lead: column * LEAD_X + row * LEAD_Y,
    step: Number.NaN,
    marks: [],
  };
}

/** Paints all that lay there when the present step began, as it looked then. */
function renew(square: Square): void {
  const { pen, x, y, marks } = square;
  const step = Math.floor(clock.gameTime / STEP + square.lead);
  if (square.step === step) return;
  square.step = step;
  const { scale } = grid;
  clearPicture(pen, pen.canvas.width, pen.canvas.height);
  pen.setTransform(scale, 0, 0, scale, (view.camX - x) * scale, (view.camY - y) * scale);
  captureTransform(pen);
  const since = sinceStep(square);
  for (const mark of marks) if (mark.age > since) drawTrack(pen, mark, mark.age - since);
}

/** Game seconds since the square's present step began. */
function sinceStep({ lead, step }: Square): number {
  return clock.gameTime - (step - lead) * STEP;
}

function drawSquare(ctx: Surface2D, square: Square): void {
  const { pen, x, y, marks } = square;
  const { width, height } = pen.canvas;
  resetTransform(ctx);
  ctx.globalAlpha = 1;
  ctx.drawImage(pen.canvas, snap(x - view.camX), snap(y - view.camY), width / grid.scale, height / grid.scale);
  const since = sinceStep(square);
  for (const mark of marks) if (mark.age <= since) drawTrack(ctx, mark, mark.age);
}
