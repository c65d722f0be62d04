import type { Entity } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** Draws a small entity from its cached picture, overlays included; false when it needs its full art. */
export function _lodTryDraw(e: Entity): boolean {
  return pending('_lodTryDraw', false);
}

/** The entity's size on screen, in pixels. */
export function _lodApparentPx(e: Entity): number {
  return pending('_lodApparentPx', 0);
}
