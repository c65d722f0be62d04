import type { Entity } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** The least radius or half extent of a mark, in screen pixels. */
export const BLIP_MIN_PX = 2.2;

/** In the map view, draws an entity as a mark of its side; false when it is to be drawn another way. */
export function _drawBlip(e: Entity, cx: number, cy: number, fog?: number): boolean {
  return pending('_drawBlip', false);
}
