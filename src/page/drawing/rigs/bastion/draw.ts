import type { Unit } from '../../../../match/world/entity';
import type { SlotColor } from '../../../../match/world/match-setup';
import { pending } from '../../../../match/world/pending';
import type { Surface2D } from '../../types';
import { drawWalkerStandIn } from './stand-in';

/** The walker with its ground point at the current origin. */
export function _drawBastion(ctx: Surface2D, e: Unit, sc: SlotColor, t: number, moving: boolean): void {
  pending('_drawBastion');
  drawWalkerStandIn(ctx, e, sc, t, moving);
}

/** One thrown piece of the walker. */
export function _bwDrawPiece(ctx: Surface2D, kind: string, sc: SlotColor): void {
  pending('_bwDrawPiece');
}
