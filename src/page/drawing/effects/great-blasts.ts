import { pending } from '../../../match/world/pending';
import type { Effect } from '../../../match/world/records/effects';

/** The nuclear blast's proportions in px: how far its dust ring runs. */
export const _NQ = { dustR: 1150 } as const;

/** The radius of the great conventional bomb's blast, px. */
export const MOAB_FX_R = 200;

/** A nuclear blast centred on a point of the view. */
export function _drawNuke(ef: Effect, sx: number, sy: number): void {
  pending('_drawNuke');
}

/** The blast of the great conventional bomb. */
export function _drawMoabBlast(ef: Effect, x: number, y: number): void {
  pending('_drawMoabBlast');
}
