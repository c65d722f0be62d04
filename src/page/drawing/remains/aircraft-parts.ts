import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { UnitType } from '../../../match/world/units';
import type { Surface2D } from '../types';

/** A piece shed by an aircraft, around the current origin. */
export function _drawAirPartArt(ctx: Surface2D, partId: string, acType: UnitType, sc: SlotColor): void {
  pending('_drawAirPartArt');
}
