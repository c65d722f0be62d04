import type { Unit } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { Surface2D } from '../types';

/** The heavy bomber's airframe; the mask names the parts it has shed. */
export function _b1Draw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, mask: number): void {
  pending('_b1Draw');
}

/** The flying wing's airframe; the mask names the parts it has shed. */
export function _b2Draw(ctx: Surface2D, s: Point, e: Unit, sc: SlotColor, mask: number): void {
  pending('_b2Draw');
}
