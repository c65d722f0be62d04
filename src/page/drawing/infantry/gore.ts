import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Effect } from '../../../match/world/records/effects';
import type { Surface2D } from '../types';

/** One piece around the current origin. */
export function _drawGorePiece(ctx: Surface2D, kind: string, sc: SlotColor | null, seed: number): void {
  pending('_drawGorePiece');
}

/** A piece in flight over its ground point. */
export function _drawGore(ctx: Surface2D, ef: Effect, sx: number, sy: number): void {
  pending('_drawGore');
}
