import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { UnitType } from '../../../match/world/units';
import type { Surface2D } from '../types';

/** A piece shed by a vessel, around the current origin. */
export function _drawShipPartArt(ctx: Surface2D, partId: string, shipType: UnitType, sc: SlotColor): void {
  pending('_drawShipPartArt');
}
