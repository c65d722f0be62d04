import type { SideKey } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { SpriteFrames, SpriteKind, SpritePicture, SpriteSetStatus, Surface2D } from '../types';

/** The gradient stored under the key this frame; the builder makes it on the first ask. */
export function _getCachedGradient(key: string, builder: () => CanvasGradient): CanvasGradient {
  return pending('_getCachedGradient', builder());
}

/** Draws a picture washed in the side's colour; a side without a seat gets it as it is. */
export function _drawTintedSprite(
  ctx: Surface2D,
  img: SpritePicture,
  dx: number,
  dy: number,
  dw: number,
  dh: number,
  side: SideKey | 'neutral',
  entity?: unknown,
): void {
  pending('_drawTintedSprite');
}

/** Decodes a set of animations once its kind of sprite art is on, and marks it loaded. */
export function _loadAnimatedSpriteSet(
  name: string,
  fileMap: Record<string, string>,
  framesObj: SpriteFrames,
  spritesObj: SpriteSetStatus,
  kind: SpriteKind,
): void {
  pending('_loadAnimatedSpriteSet');
}
