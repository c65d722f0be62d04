import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';

/** The one answer of the solver; the next call overwrites it. */
export const _kneeResult: Point = { x: 0, y: 0 };

/** Where the knee of a two-bone leg goes between hip and foot; `bendSide` is +1 or -1. */
export function _solveKnee(
  hx: number,
  hy: number,
  fx: number,
  fy: number,
  bendSide: number,
  upperLen: number,
  lowerLen: number,
): Point {
  _kneeResult.x = (hx + fx) / 2;
  _kneeResult.y = (hy + fy) / 2;
  return pending('_solveKnee', _kneeResult);
}
