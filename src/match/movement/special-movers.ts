import type { Building, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';

/** Gives a unit its move again after an animation that had to stand still for. */
export function resumeRetractMove(e: Unit): void {
  pending('resumeRetractMove');
}

/** Which way a unit that overlaps building `b` leaves it; null keeps the shortest push. */
export function _pushOutExit(
  e: Unit,
  b: Building,
  px: number,
  py: number,
  hw: number,
  hh: number,
  alongX: boolean,
): Point | null {
  return pending('_pushOutExit', null);
}
