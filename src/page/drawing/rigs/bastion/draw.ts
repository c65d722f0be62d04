import type { Unit } from '../../../../match/world/entity';
import type { SlotColor } from '../../../../match/world/match-setup';
import { pending } from '../../../../match/world/pending';
import type { Surface2D } from '../../types';

/** The walker with its ground point at the current origin. */
export function _drawBastion(ctx: Surface2D, e: Unit, sc: SlotColor, t: number, moving: boolean): void {
  pending('_drawBastion');
  ctx.fillStyle = sc.col;
  ctx.fillRect(-9, -30, 18, 30);
  ctx.fillStyle = sc.lcol;
  ctx.fillRect(-5, -38, 10, 8);
}

/** One thrown piece of the walker. */
export function _bwDrawPiece(ctx: Surface2D, kind: string, sc: SlotColor): void {
  pending('_bwDrawPiece');
}
