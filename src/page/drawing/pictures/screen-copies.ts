import { clock } from '../../../match/world/state';
import { surface } from '../surface';
import type { Original, ScreenCopy, Surface2D } from '../types';
import { allowance } from './allowance';
import { whenPicturesAreLost } from './lost';
import { clearPicture, makePicture } from './make';
import { grid } from './pixel-grid';
import { sectorOf } from './sectors';

/*
 * A picture that is turned or scaled while it is drawn costs up to ten times as much as one that goes pixel by pixel.
 * So each picture gets copies as the screen shows it: at the present zoom, and turned to every heading that units keep
 * for a while. Most vehicles in a fight do: they stand, or drive straight on.
 */

/**
 * How many headings have copies, and how many do up to the scale `AFAR`. The nearest copy is off by less than a third
 * of a pixel at a vehicle's ends.
 */
const HEADINGS = 256;
const HEADINGS_AFAR = 128;
const AFAR = 0.5;

/**
 * A heading gets a copy after this many drawings: making it costs as much, and a turning unit has left the heading by
 * then.
 */
const WORTH_IT = 10;

/** A copy drawn within this many seconds belongs to a unit that still keeps its heading. */
const STILL_THERE = 0.05;

const COPIES_PER_FRAME = 4;

const claimCopy = allowance(COPIES_PER_FRAME);

/** The copy of a picture at a heading, for the present zoom; null while there is none. */
export function screenCopy(original: Original, turn: number): ScreenCopy | null {
  const { scale } = grid;
  if (scale === 0) return null;
  const headings = scale > AFAR ? HEADINGS : HEADINGS_AFAR;
  const sector = sectorOf(turn, headings);
  let copy = original.copies.get(sector);
  if (!copy) original.copies.set(sector, (copy = { bitmap: null, of: 0, scale: 0, x: 0, y: 0, wishes: 0, used: 0 }));
  const fits = copy.bitmap !== null && copy.scale === scale;
  const isCurrent = fits && copy.of === original.version;
  if (!isCurrent && countWish(copy, sector) && claimCopy()) {
    takeCopy(copy, original, (sector * 2 * Math.PI) / headings).catch(doWithout);
  }
  if (!fits) return null;
  // An outdated copy is good enough until the new one is ready.
  copy.used = clock.animTick;
  return copy;
}

/** Out of memory: the copy stays marked as being made, and the picture itself is drawn from now on. */
function doWithout(): void {}

/** A copy in use is renewed at once, since animated art changes all the time. */
function countWish(copy: ScreenCopy, sector: number): boolean {
  if (copy.wishes < 0) return false;
  const isKept = copy.bitmap !== null && clock.animTick - copy.used < STILL_THERE;
  return sector === 0 || isKept || ++copy.wishes >= WORTH_IT;
}

/** The browser hands the copy over a moment later, between two frames. */
async function takeCopy(copy: ScreenCopy, { cv, dpr, pivotX, pivotY, version }: Original, turn: number): Promise<void> {
  const zoom = grid.scale / dpr;
  const cos = Math.cos(turn) * zoom;
  const sin = Math.sin(turn) * zoom;
  const right = cv.width - pivotX;
  const below = cv.height - pivotY;
  // A square picture leaves room to turn, so its corners are empty. Any other was cut to what is painted.
  const reach = cv.width === cv.height ? Math.max(pivotX, pivotY, right, below) * zoom : Number.POSITIVE_INFINITY;
  const minX = Math.min(-pivotX * cos, right * cos) + Math.min(pivotY * sin, -below * sin);
  const maxX = Math.max(-pivotX * cos, right * cos) + Math.max(pivotY * sin, -below * sin);
  const minY = Math.min(-pivotX * sin, right * sin) + Math.min(-pivotY * cos, below * cos);
  const maxY = Math.max(-pivotX * sin, right * sin) + Math.max(-pivotY * cos, below * cos);
  const left = Math.floor(Math.max(minX, -reach) + ROUNDING);
  const top = Math.floor(Math.max(minY, -reach) + ROUNDING);
  const width = Math.ceil(Math.min(maxX, reach) - ROUNDING) - left;
  const height = Math.ceil(Math.min(maxY, reach) - ROUNDING) - top;
  copy.wishes = Number.NEGATIVE_INFINITY;
  const pen = clearBench(width, height);
  pen.setTransform(cos, sin, -sin, cos, -left, -top);
  pen.drawImage(cv, -pivotX, -pivotY);
  const { scale } = grid;
  const bitmap = await createImageBitmap(pen.canvas, 0, 0, width, height);
  if (copy.bitmap) release(copy);
  Object.assign(copy, { bitmap, of: version, scale, x: left, y: top, wishes: 0, used: clock.animTick });
  keep(copy);
}

/** All copies are drawn on one surface: a new one costs more than the drawing. */
let bench: Surface2D | null = null;
whenPicturesAreLost(() => void (bench = null));

function clearBench(width: number, height: number): Surface2D {
  bench ??= makePicture(width, height).ctx;
  clearPicture(bench, width, height);
  return bench;
}

/** Without this margin, a rounding error would add an empty row. */
const ROUNDING = 0.01;

/** Draws a copy with its pivot on the whole pixel nearest to a point relative to the camera. */
export function drawCopy({ bitmap, x, y }: ScreenCopy, atX: number, atY: number): void {
  const { scale } = grid;
  const left = (Math.round(atX * scale) + x) / scale;
  const top = (Math.round(atY * scale) + y) / scale;
  surface.ctx.drawImage(bitmap!, left, top, bitmap!.width / scale, bitmap!.height / scale);
}

// ---------------------------------------------------------------- making room

/** Bytes of all copies. */
const MOST_BYTES = 64 * 1024 * 1024;

const held = { bytes: 0, copies: new Set<ScreenCopy>() };

function keep(copy: ScreenCopy): void {
  held.copies.add(copy);
  held.bytes += bytesOf(copy);
  if (held.bytes > MOST_BYTES) dropOld();
}

/** Drops copies that weren't used for a second. If that isn't enough, all that this frame hasn't used go, too. */
function dropOld(): void {
  for (const age of [1, 0]) {
    for (const copy of held.copies) if (clock.animTick - copy.used > age) release(copy);
    if (held.bytes < MOST_BYTES / 2) return;
  }
}

function release(copy: ScreenCopy): void {
  held.bytes -= bytesOf(copy);
  held.copies.delete(copy);
  copy.bitmap!.close();
  copy.bitmap = null;
}

function bytesOf({ bitmap }: ScreenCopy): number {
  return bitmap!.width * bitmap!.height * 4;
}
