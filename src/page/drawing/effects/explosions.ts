import { pending } from '../../../match/world/pending';
import type { Effect } from '../../../match/world/records/effects';

/** An explosion centred on a point of the view. */
export function _drawBlast(ef: Effect, sx: number, sy: number, kind: 'explosion' | 'bigexplosion'): void {
  pending('_drawBlast');
}
