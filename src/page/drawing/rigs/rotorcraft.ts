import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { Surface2D } from '../types';

/** The ground shadow; the caller has moved, turned and coloured the surface and restores it. */
export function _hlShadow(ctx: Surface2D, e: Unit, sc: SlotColor, mask: number): void {
  pending('_hlShadow');
}

/** Gun, airframe, lamps and rotors at the unit's point; the mask names the parts it has shed. */
export function _hlDraw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, mask: number): void {
  pending('_hlDraw');
}
