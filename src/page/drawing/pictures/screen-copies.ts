import { clock } from '../../../match/world/state';
import { surface } from '../surface';
import type { Original, ScreenCopy, Surface2D } from '../types';
import { allowance } from './allowance';
import { whenPicturesAreLost } from './lost';
import { clearPicture, makePicture } from './make';
import { grid } from './pixel-grid';
import { sectorOf } from './sectors';

/*
 * Drawing a picture turned or scaled takes up to ten times as long as copying it pixel by pixel. So each picture gets
 * copies as the screen shows it: at the present zoom, and turned to every heading that units keep for a while. Most
 * vehicles in a fight keep their heading: they stand, or drive straight on.
 */

/**
 * The number of headings for which copies are made, and the smaller number up to the scale `AFAR`. At a vehicle's ends,
 * the nearest copy is off by less than a third of a pixel.
 */
const HEADINGS = 256;
const HEADINGS_AFAR = 128;
const AFAR = 0.5;

/**
 * A picture that was drawn this many times at one heading gets a copy for it. Making the copy takes as long as these
 * drawings, and a turning unit has left the heading by then.
 */
const WORTH_IT = 10;

/** If a copy was drawn less than this many seconds ago, its unit still keeps the heading. */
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

/**
 * When memory runs out, the copy stays marked as being made, so that it isn't tried again. The picture itself is drawn
 * from then on.
 */
function doWithout(): void {}

/**
 * Whether a copy should be made now. One that is in use is renewed at once, since animated art changes all the time.
 */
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
  // A square picture has room to turn its art, so its corners are empty. Other pictures end where their art ends.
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

/** All copies are drawn on this surface, because making a new one takes longer than the drawing. */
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

/** The most bytes that all copies together may take up. */
const MOST_BYTES = 64 * 1024 * 1024;

const held = { bytes: 0, copies: new Set<ScreenCopy>() };

function keep(copy: ScreenCopy): void {
  held.copies.add(copy);
  held.bytes += bytesOf(copy);
  if (held.bytes > MOST_BYTES) dropOld();
}

/**
 * Drops copies that weren't used for a second. If that isn't enough, it also drops all that weren't used in this frame.
 */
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
