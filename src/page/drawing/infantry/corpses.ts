import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** The body of a dead soldier around the current origin; the caller saves and restores. */
export function _drawSoldierCorpse(ctx: Surface2D, e: Unit, col: string, lcol: string, acol: string): void {
  pending('_drawSoldierCorpse');
}

/** A torn stump. */
export function _corpseStump(ctx: Surface2D, x: number, y: number, r: number, bone: boolean): void {
  pending('_corpseStump');
}
