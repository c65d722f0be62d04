import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { Surface2D } from '../types';

/** The Rapier's airframe; the mask names the parts it has shed. */
export function _rpDraw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, moving: boolean, mask: number): void {
  pending('_rpDraw');
}
