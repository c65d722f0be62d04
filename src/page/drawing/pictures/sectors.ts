import { TAU } from '../../../match/world/numbers';

/** The index of the nearest of `count` evenly spaced directions; half-way between two it is the higher one. */
export function sectorOf(angle: number, count: number): number {
  const turn = (angle || 0) % TAU;
  return Math.round((turn < 0 ? turn + TAU : turn) / (TAU / count)) % count;
}
