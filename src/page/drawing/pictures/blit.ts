import { view } from '../../../match/world/state';
import { surface } from '../surface';
import type { Original } from '../types';
import { grid, isOnPixel, snap } from './pixel-grid';
import { drawCopy, screenCopy } from './screen-copies';

/**
 * Draws a picture with its pivot on a point of the world, at full opacity and turned by `turn` radians. `isJoined` is
 * for pictures that continue their neighbours: they aren't moved to whole pixels, since the joints would show.
 */
export function blit(picture: Original, x: number, y: number, turn: number, isJoined = false): void {
  const { ctx } = surface;
  const alpha = ctx.globalAlpha;
  if (alpha !== 1) ctx.globalAlpha = 1;
  const atX = x - view.camX;
  const atY = y - view.camY;
  if (isJoined && !(isOnPixel(atX) && isOnPixel(atY))) lay(picture, atX, atY);
  else place(picture, atX, atY, turn);
  if (alpha !== 1) ctx.globalAlpha = alpha;
}

/** As `blit`, but at the present opacity and for a point relative to the camera. */
export function place(picture: Original, x: number, y: number, turn: number): void {
  const { ctx } = surface;
  const isPlain = turn === 0 && picture.dpr === grid.scale;
  const copy = isPlain ? null : screenCopy(picture, turn);
  if (copy) drawCopy(copy, x, y);
  else if (turn === 0) lay(picture, snap(x), snap(y));
  else {
    ctx.save();
    ctx.translate(snap(x), snap(y));
    ctx.rotate(turn);
    lay(picture, 0, 0);
    ctx.restore();
  }
}

function lay({ cv, pivotX, pivotY, dpr }: Original, x: number, y: number): void {
  if (dpr === 1) surface.ctx.drawImage(cv, x - pivotX, y - pivotY);
  else surface.ctx.drawImage(cv, x - pivotX / dpr, y - pivotY / dpr, cv.width / dpr, cv.height / dpr);
}
