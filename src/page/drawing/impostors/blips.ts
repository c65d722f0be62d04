import type { Entity } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** In the map view, draws an entity as a mark of its side; false when it is to be drawn another way. */
export function _drawBlip(e: Entity, cx: number, cy: number, fog?: number): boolean {
  return pending('_drawBlip', false);
}
