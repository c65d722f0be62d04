import type { Point } from '../../../match/world/records/geometry';

/** The result of `solveKnee`; the next call overwrites it. */
const kneeResult: Point = { x: 0, y: 0 };

/**
 * Finds the knee of a leg from its hip and its foot; `bendSide` is +1 or -1 and says to which side the knee bends. If
 * the foot is out of reach, the leg is nearly straight and points at it.
 */
export function solveKnee(
  hx: number,
  hy: number,
  fx: number,
  fy: number,
  bendSide: number,
  upperLen: number,
  lowerLen: number,
): Point {
  const reach = Math.max(1, Math.min(Math.hypot(fx - hx, fy - hy), upperLen + lowerLen - 0.5));
  const cos = (upperLen * upperLen + reach * reach - lowerLen * lowerLen) / (2 * upperLen * reach);
  const bend = Math.acos(Math.max(-0.999, Math.min(0.999, cos)));
  const thigh = Math.atan2(fy - hy, fx - hx) + bendSide * bend;
  kneeResult.x = hx + Math.cos(thigh) * upperLen;
  kneeResult.y = hy + Math.sin(thigh) * upperLen;
  return kneeResult;
}
