import { view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, Surface2D } from '../types';
import { askForPicture, drawKept, keepPicture, keptDensity, keptPicture } from './kept-pictures';

/*
 * Smoke and light have no sharp edges, so they are drawn with soft discs. A soft disc is baked once and drawn at any
 * size, which costs no more than filling a plain circle.
 */

/** Side of a baked picture in px, and how far from its middle a disc has faded out, in radii. */
export const DISC_SIDE = 64;
const RIM = 1.25;
/** A disc's radius in its picture. */
export const DISC_R = DISC_SIDE / 2 / RIM;

/** A disc of one colour, baked when it is first drawn. */
export interface SoftDisc {
  /** Red, green and blue, with commas between. */
  readonly rgb: string;
  picture?: Picture;
}

export function drawSoftDisc(ctx: Surface2D, art: SoftDisc, x: number, y: number, r: number, alpha: number): void {
  stampDisc(ctx, art.picture ?? bakeDisc(art), x, y, r, alpha);
}

/** A soft disc that lies on the ground or the water. */
export function drawSoftOval(
  ctx: Surface2D,
  art: SoftDisc,
  x: number,
  y: number,
  rx: number,
  ry: number,
  alpha: number,
): void {
  stamp(ctx, art.picture ?? bakeDisc(art), x, y, rx * RIM, ry * RIM, alpha);
}

/** Draws a picture of `DISC_SIDE` so that the disc in it gets the radius `r`. */
export function stampDisc(ctx: Surface2D, picture: Picture, x: number, y: number, r: number, alpha: number): void {
  stamp(ctx, picture, x, y, r * RIM, r * RIM, alpha);
}

/** Up to this many screen pixels per world pixel, pictures are stretched so little that they need no smoothing. */
const SHARP_ENOUGH = 1.25;
/** Pictures that are stretched by more than this factor, as in great blasts, always need smoothing. */
const MOST_STRETCH = 3.5;

/** Below this opacity nothing can be seen. */
export const FAINT = 0.01;

/**
 * Draws a soft picture around a point; `rx` and `ry` are half its width and height. If no copy of that size is kept,
 * the picture is stretched, where possible without smoothing: that takes less than half the time, and can't be seen,
 * because neighbouring pixels have nearly the same colour. `isFine` is for thin lines, which always need smoothing.
 */
export function stamp(
  ctx: Surface2D,
  picture: Picture,
  x: number,
  y: number,
  rx: number,
  ry: number,
  alpha: number,
  isFine = false,
): void {
  if (alpha < FAINT) return;
  ctx.globalAlpha = alpha;
  const copy = sizedCopy(picture, 2 * rx, 2 * ry, isFine);
  if (copy) {
    drawKept(ctx, copy, x, y);
    return;
  }
  const isPlain = !isFine && view.camZoom * view.renderDpr <= SHARP_ENOUGH && 2 * rx <= MOST_STRETCH * picture.width;
  if (isPlain) ctx.imageSmoothingEnabled = false;
  ctx.drawImage(picture, x - rx, y - ry, 2 * rx, 2 * ry);
  if (isPlain) ctx.imageSmoothingEnabled = true;
}

/** The kept copy of this size; made now if it has been asked for often enough. */
function sizedCopy(picture: Picture, width: number, height: number, isFine: boolean): ImageBitmap | undefined {
  const density = keptDensity();
  if (density === 0) return undefined;
  const w = roundSize(width * density);
  const h = width === height ? w : roundSize(height * density);
  const id = w * 4096 + h;
  return (
    keptPicture(picture, id) ?? (askForPicture(picture, id, w, h) ? keepCopy(picture, id, w, h, isFine) : undefined)
  );
}

function keepCopy(picture: Picture, id: number, w: number, h: number, isFine: boolean): ImageBitmap | undefined {
  return keepPicture(picture, id, w, h, (ctx) => stamp(ctx, picture, w / 2, h / 2, w / 2, h / 2, 1, isFine));
}

/** Rounds to even sizes, so that a growing disc doesn't shift by half a pixel. Its soft rim hides the steps in size. */
function roundSize(size: number): number {
  const step = size <= 64 ? 2 : size <= 128 ? 4 : 8;
  return Math.max(step, Math.round(size / step) * step);
}

const baked = new Set<SoftDisc>();
whenPicturesAreLost(() => {
  for (const art of baked) art.picture = undefined;
});

function bakeDisc(art: SoftDisc): Picture {
  const { picture, ctx } = makePicture(DISC_SIDE, DISC_SIDE);
  addSoftDisc(ctx, art.rgb, 1, DISC_SIDE / 2, DISC_SIDE / 2, DISC_R);
  art.picture = picture;
  baked.add(art);
  return picture;
}

/** Paints a soft disc into a picture that is being baked. */
export function addSoftDisc(ctx: Surface2D, rgb: string, alpha: number, x: number, y: number, r: number): void {
  const gradient = ctx.createRadialGradient(x, y, 0, x, y, r * RIM);
  gradient.addColorStop(0, `rgba(${rgb},${alpha})`);
  gradient.addColorStop(0.5, `rgba(${rgb},${alpha * 0.92})`);
  gradient.addColorStop(0.8, `rgba(${rgb},${alpha * 0.45})`);
  gradient.addColorStop(1, `rgba(${rgb},0)`);
  ctx.fillStyle = gradient;
  ctx.beginPath();
  ctx.arc(x, y, r * RIM, 0, Math.PI * 2);
  ctx.fill();
}
