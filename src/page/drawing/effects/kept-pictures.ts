import { view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import type { Surface2D } from '../types';

/*
 * Without a graphics card, drawing a picture at its own size takes a quarter of the time that stretching it takes.
 * Smoke and fire are drawn hundreds of times in a frame, at many sizes, so a picture is kept for each size in use.
 */

/** When the kept pictures take up more bytes than this, all are thrown away and made anew as they are needed. */
const MOST_BYTES = 64e6;
/** A picture is made only after this many requests: one that is rarely needed would cost more than it saves. */
const WORTH_IT = 6;
/**
 * After this many painted pixels in a frame, further pictures have to wait. Each picture counts as `EACH` extra pixels,
 * for the fixed cost of making one.
 */
const MOST_MADE = 50_000;
const EACH = 4000;
/** The longest side of a kept picture, in screen pixels. Larger ones are rare and would take too much memory. */
const LARGEST = 288;

/** Scales are rounded to multiples of 1 / `SCALES`, so that the same zoom finds its pictures again. */
export const SCALES = 20;

const kept = {
  /**
   * Pictures by owner, then by the owner's id for them. Until a picture is made, a number counts how often it was asked
   * for.
   */
  pictures: new WeakMap<object, Map<number, ImageBitmap | number>>(),
  all: [] as ImageBitmap[],
  bytes: 0,
  /** Pixels made in this frame. */
  made: 0,
  /** Device pixels per world pixel; 0 while kept pictures can't be used. */
  density: 0,
};

/** Allows kept pictures until `endKeptPictures`. The surface must be the playfield, scaled only by the camera. */
export function beginKeptPictures(): void {
  if (kept.bytes > MOST_BYTES) throwAllAway();
  kept.made = 0;
  kept.density = view.camZoom * view.renderDpr;
}

function throwAllAway(): void {
  for (const picture of kept.all) picture.close();
  kept.all.length = 0;
  kept.bytes = 0;
  kept.pictures = new WeakMap();
}

export function endKeptPictures(): void {
  kept.density = 0;
}

/** Call this with the factor when you scale the surface, and with its inverse when you restore the surface. */
export function scaleKeptPictures(by: number): void {
  kept.density *= by;
}

/** Device pixels per world pixel; 0 when kept pictures can't be used. */
export function keptDensity(): number {
  return kept.density;
}

export function keptPicture(owner: object, id: number): ImageBitmap | undefined {
  const picture = kept.pictures.get(owner)?.get(id);
  return typeof picture === 'object' ? picture : undefined;
}

/**
 * Counts a request for a picture that isn't kept; true when the caller should make it now. `w` and `h` are device
 * pixels.
 */
export function askForPicture(owner: object, id: number, w: number, h: number): boolean {
  if (kept.density === 0 || w > LARGEST || h > LARGEST) return false;
  let ofOwner = kept.pictures.get(owner);
  if (!ofOwner) kept.pictures.set(owner, (ofOwner = new Map()));
  const asked = ((ofOwner.get(id) as number | undefined) ?? 0) + 1;
  ofOwner.set(id, asked);
  return asked >= WORTH_IT && kept.made <= MOST_MADE;
}

/** Makes a picture and keeps it. If that fails, returns undefined, and this picture isn't tried again. */
export function keepPicture(
  owner: object,
  id: number,
  w: number,
  h: number,
  paint: (ctx: Surface2D) => void,
): ImageBitmap | undefined {
  const picture = paintPicture(Math.ceil(w), Math.ceil(h), paint);
  kept.pictures.get(owner)!.set(id, picture ?? Number.NEGATIVE_INFINITY);
  if (!picture) return undefined;
  kept.all.push(picture);
  kept.bytes += 4 * picture.width * picture.height;
  return picture;
}

let workbench: OffscreenCanvasRenderingContext2D | null = null;
whenPicturesAreLost(() => {
  throwAllAway();
  workbench = null;
});

function paintPicture(w: number, h: number, paint: (ctx: Surface2D) => void): ImageBitmap | null {
  kept.made += EACH + w * h;
  const { density } = kept;
  kept.density = 0;
  try {
    workbench ??= new OffscreenCanvas(w, h).getContext('2d')!;
    // Setting the size also clears the surface and resets its settings.
    workbench.canvas.width = w;
    workbench.canvas.height = h;
    paint(workbench as unknown as Surface2D);
    return workbench.canvas.transferToImageBitmap();
  } catch {
    // The caller then draws without a kept picture. If the error persists, it is thrown there.
    return null;
  } finally {
    kept.density = density;
  }
}

/** Draws a kept picture around a point, at its own size in device pixels. */
export function drawKept(ctx: Surface2D, picture: ImageBitmap, x: number, y: number): void {
  const w = picture.width / kept.density;
  const h = picture.height / kept.density;
  ctx.imageSmoothingEnabled = false;
  ctx.drawImage(picture, x - w / 2, y - h / 2, w, h);
  ctx.imageSmoothingEnabled = true;
}
