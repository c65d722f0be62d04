import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** What an idle civilian is up to, around the current origin. */
export function _drawCivAct(ctx: Surface2D, e: Unit, col: string, lcol: string, t: number): void {
  pending('_drawCivAct');
}
