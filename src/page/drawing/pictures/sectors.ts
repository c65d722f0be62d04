import { TAU } from '../../../match/world/numbers';

/** The nearest of so many even directions; one half-way between two falls to the higher. */
export function sectorOf(angle: number, count: number): number {
  const turn = (angle || 0) % TAU;
  return Math.round((turn < 0 ? turn + TAU : turn) / (TAU / count)) % count;
}
