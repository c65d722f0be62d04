import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** A piece of a vehicle around the current origin; an unknown one is a plate. */
export function _drawVehPartArt(ctx: Surface2D, partId: string, sc: SlotColor): void {
  pending('_drawVehPartArt');
}
