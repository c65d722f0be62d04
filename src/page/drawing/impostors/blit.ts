import { debug, view } from '../../../match/world/state';
import { surface } from '../surface';
import type { ImpostorEntry } from '../types';

/** Draws a picture with its middle on a point of the world, at full opacity and turned by so many radians. */
export function blit(picture: ImpostorEntry, x: number, y: number, turn: number): void {
  const { ctx } = surface;
  const alpha = ctx.globalAlpha;
  if (alpha !== 1) ctx.globalAlpha = 1;
  if (turn === 0) place(picture, x - view.camX, y - view.camY);
  else {
    ctx.save();
    ctx.translate(x - view.camX, y - view.camY);
    ctx.rotate(turn);
    place(picture, 0, 0);
    ctx.restore();
  }
  if (alpha !== 1) ctx.globalAlpha = alpha;
  debug._lodStats.blits++;
}

function place({ cv, half, dpr }: ImpostorEntry, x: number, y: number): void {
  if (dpr === 1) surface.ctx.drawImage(cv, x - half, y - half);
  else surface.ctx.drawImage(cv, x - half, y - half, 2 * half, 2 * half);
}
