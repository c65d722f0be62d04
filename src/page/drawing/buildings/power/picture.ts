import type { Building } from '../../../../match/world/entity';
import { getCachedGradient } from '../../gradients';
import { spritesEnabled } from '../../sprites/decoding';
import { drawTintedSprite } from '../../sprites/tinted';
import type { SpritePicture, Surface2D } from '../../types';

/** The size and place of a building's picture, and the soft round shadow under it. Lengths are px. */
interface PlantPicture {
  key: string;
  size: number;
  /** From the footprint's middle up to the picture's top. */
  up: number;
  dx: number;
  dy: number;
  inner: number;
  outer: number;
  dark: number;
}

/** Draws a frame of the building's animation; false while that art is off or hasn't loaded. */
export function drawPlantPicture(
  ctx: Surface2D,
  e: Building,
  frames: readonly SpritePicture[],
  isLoaded: boolean,
  index: number,
  cx: number,
  cy: number,
  { key, size, up, dx, dy, inner, outer, dark }: PlantPicture,
): boolean {
  if (!isLoaded || frames.length === 0 || !spritesEnabled('buildings')) return false;
  ctx.save();
  ctx.translate(cx + dx, cy + dy);
  ctx.fillStyle = getCachedGradient(key, () => {
    const soft = ctx.createRadialGradient(0, 0, inner, 0, 0, outer);
    soft.addColorStop(0, `rgba(0,0,0,${dark})`);
    soft.addColorStop(1, 'rgba(0,0,0,0)');
    return soft;
  });
  ctx.fillRect(-outer - 6, -outer - 6, 2 * outer + 12, 2 * outer + 12);
  ctx.restore();
  drawTintedSprite(ctx, frames[index % frames.length], cx - size / 2, cy - up, size, size, e.side);
  return true;
}
