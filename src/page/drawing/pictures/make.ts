import type { Picture, Surface2D } from '../types';

/** A new off-screen picture and the context that draws on it. */
export function makePicture(
  width: number,
  height: number,
  settings?: CanvasRenderingContext2DSettings,
): { picture: Picture; ctx: Surface2D } {
  const picture = document.createElement('canvas');
  picture.width = Math.max(1, Math.ceil(width));
  picture.height = Math.max(1, Math.ceil(height));
  const ctx = picture.getContext('2d', settings);
  if (!ctx) throw new Error('This browser can’t make a drawing surface.');
  return { picture, ctx };
}

/** Clears a picture and makes it at least this large: a new one would cost more. */
export function clearPicture(ctx: Surface2D, width: number, height: number): void {
  const { canvas } = ctx;
  ctx.setTransform(1, 0, 0, 1, 0, 0);
  if (canvas.width >= width && canvas.height >= height) ctx.clearRect(0, 0, width, height);
  else Object.assign(canvas, { width: Math.max(canvas.width, width), height: Math.max(canvas.height, height) });
}
