import { pending } from '../../../match/world/pending';
import type { Effect } from '../../../match/world/records/effects';

/** A nuclear blast centred on a point of the view. */
export function _drawNuke(ef: Effect, sx: number, sy: number): void {
  pending('_drawNuke');
}

/** The blast of the great conventional bomb. */
export function _drawMoabBlast(ef: Effect, x: number, y: number): void {
  pending('_drawMoabBlast');
}
