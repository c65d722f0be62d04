import { isBoxInView, isInView } from '../../../match/world/camera';
import { perMatch } from '../../../match/world/per-match';
import type { TrackMark } from '../../../match/world/records/effects';
import { clock, field, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { clearPicture } from '../pictures/make';
import { grid, snap } from '../pictures/pixel-grid';
import { giveBack, takeSurface } from '../pictures/spare-surfaces';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { drawTrack } from './marks';
import { captureTransform, resetTransform } from './transform';

/*
 * A battle leaves hundreds of prints, which take a minute to fade. So older prints are kept in pictures, one for each
 * square of the ground, and only fresh prints are drawn one by one.
 */

/**
 * Side of a square in world pixels, and the number of columns with which its key is computed: more than the largest map
 * has.
 */
const SIDE = 256;
const COLUMNS = 4096;

/** A print belongs to the square in which its middle lies, and reaches at most this far beyond the square, px. */
const RIM = 30;

/** Game seconds until a picture is painted again: prints fade by less than a hundredth in that time. */
const STEP = 0.5;

/**
 * The most pictures painted in one frame. After a change of zoom all are due at once; each is stretched until its turn
 * comes.
 */
const PAINTED_PER_FRAME = 4;

/** How much each column and each row adds to `lead`, so that the pictures are painted in turn. */
const LEAD_X = Math.SQRT1_2;
const LEAD_Y = Math.LN2;

interface Square {
  pen: Surface2D;
  /** The upper left corner of the picture, in world pixels. */
  x: number;
  y: number;
  /** Picture pixels per world pixel; 0 until the picture is first painted. */
  scale: number;
  /**
   * The part of the picture that has prints, in picture pixels. Only this part is drawn, since empty pixels take as
   * long as painted ones.
   */
  left: number;
  top: number;
  right: number;
  bottom: number;
  /**
   * The picture is painted once per `STEP`. Its steps begin earlier by this many steps, so that the squares take turns.
   */
  lead: number;
  /** The step that the picture shows. */
  step: number;
  /** All marks that lie in the square in this frame. */
  marks: TrackMark[];
}

/** The squares in view with marks in them, by column and row. */
const kept = perMatch(() => ({ painted: 0, squares: new Map<number, Square>() }));

whenPicturesAreLost(() => kept.squares.clear());

/** Draws the prints of tracks, tyres and boots. */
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
  return isInView(x, y, RIM);
}

/** Finds the marks of each square in view and brings its picture up to date. */
function fillSquares(): void {
  kept.painted = 0;
  for (const [key, square] of kept.squares) {
    if (isSquareInView(square.x + RIM, square.y + RIM)) square.marks.length = 0;
    else drop(key, square);
  }
  for (const mark of field.tracks) squareOf(mark)?.marks.push(mark);
  for (const [key, square] of kept.squares) {
    if (square.marks.length > 0) renew(square);
    else drop(key, square);
  }
}

function drop(key: number, { pen }: Square): void {
  giveBack(pen);
  kept.squares.delete(key);
}

function isSquareInView(x: number, y: number): boolean {
  return isBoxInView(x, y, x + SIDE, y + SIDE, RIM);
}

/** The square in which a mark lies; null when the square is out of view. */
function squareOf({ x, y }: TrackMark): Square | null {
  const column = Math.floor(x / SIDE);
  const row = Math.floor(y / SIDE);
  if (!isSquareInView(column * SIDE, row * SIDE)) return null;
  const key = row * COLUMNS + column;
  let square = kept.squares.get(key);
  if (!square) kept.squares.set(key, (square = makeSquare(column, row)));
  return square;
}

function makeSquare(column: number, row: number): Square {
  return {
    pen: takeSurface(),
    x: column * SIDE - RIM,
    y: row * SIDE - RIM,
    scale: 0,
    left: 0,
    top: 0,
    right: 0,
    bottom: 0,
    lead: column * LEAD_X + row * LEAD_Y,
    step: Number.NaN,
    marks: [],
  };
}

/**
 * Paints the square's picture again if the step or the zoom has changed. The picture shows the marks that existed when
 * the step began, as they looked at that moment.
 */
function renew(square: Square): void {
  const { pen, x, y, marks } = square;
  const { scale } = grid;
  const step = Math.floor(clock.gameTime / STEP + square.lead);
  if ((square.step === step && square.scale === scale) || kept.painted >= PAINTED_PER_FRAME) return;
  kept.painted++;
  square.step = step;
  square.scale = scale;
  const side = sideOfPicture(scale);
  clearPicture(pen, side, side);
  pen.setTransform(scale, 0, 0, scale, (view.camX - x) * scale, (view.camY - y) * scale);
  captureTransform(pen);
  const since = sinceStep(square);
  square.left = square.top = side;
  square.right = square.bottom = 0;
  for (const mark of marks) {
    if (mark.age <= since) continue;
    drawTrack(pen, mark, mark.age - since);
    square.left = Math.min(square.left, Math.floor((mark.x - RIM - x) * scale));
    square.top = Math.min(square.top, Math.floor((mark.y - RIM - y) * scale));
    square.right = Math.max(square.right, Math.ceil((mark.x + RIM - x) * scale));
    square.bottom = Math.max(square.bottom, Math.ceil((mark.y + RIM - y) * scale));
  }
}

function sideOfPicture(scale: number): number {
  return Math.ceil((SIDE + 2 * RIM) * scale);
}

/** Game seconds since the square's current step began. */
function sinceStep({ lead, step }: Square): number {
  return clock.gameTime - (step - lead) * STEP;
}

function drawSquare(ctx: Surface2D, square: Square): void {
  const { pen, x, y, scale, left, top, right, bottom, marks } = square;
  if (scale === 0) return;
  resetTransform(ctx);
  if (right > left) {
    const w = right - left;
    const h = bottom - top;
    const atX = snap(x - view.camX) + left / scale;
    const atY = snap(y - view.camY) + top / scale;
    ctx.globalAlpha = 1;
    ctx.drawImage(pen.canvas, left, top, w, h, atX, atY, w / scale, h / scale);
  }
  const since = sinceStep(square);
  for (const mark of marks) if (mark.age <= since) drawTrack(ctx, mark, mark.age);
}
