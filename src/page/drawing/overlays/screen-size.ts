import { view } from '../../../match/world/state';
import { interfaceSize } from '../../ui/scale';
import type { Surface2D } from '../types';

/* Marks and words on the map that have the same size on the screen at every zoom. */

/** How many world pixels make one pixel on the screen. */
export function screenPixel(): number {
  return 1 / view.camZoom;
}

/** Height of the letters in screen pixels, before it is multiplied by `interfaceSize()`. */
const LETTERS = 12;

/** Sets the font of the interface for the next text, and returns its height in world pixels. */
export function setMapLetters(ctx: Surface2D): number {
  const px = LETTERS * interfaceSize() * screenPixel();
  ctx.font = `600 ${px}px "Drovane Text", sans-serif`;
  return px;
}

interface Words {
  align?: CanvasTextAlign;
  baseline?: CanvasTextBaseline;
}

const SOLID: number[] = [];

/** Writes text with a dark rim, so that it can be read on grass, water and fire. */
export function writeOnMap(
  ctx: Surface2D,
  text: string,
  x: number,
  y: number,
  colour: string,
  { align = 'center', baseline = 'alphabetic' }: Words = {},
): void {
  ctx.save();
  ctx.lineWidth = 0.25 * setMapLetters(ctx);
  ctx.lineJoin = 'round';
  ctx.setLineDash(SOLID);
  ctx.textAlign = align;
  ctx.textBaseline = baseline;
  ctx.strokeStyle = 'rgba(0,0,0,0.75)';
  ctx.strokeText(text, x, y);
  ctx.fillStyle = colour;
  ctx.fillText(text, x, y);
  ctx.restore();
}
