import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';

/** Orders a carpet run over (cx, cy) with heading `ang`; answers how many aircraft took it. */
export function issueCarpetCommand(ids: readonly number[], cx: number, cy: number, ang: number): number {
  return pending('issueCarpetCommand', 0);
}

/** Orders a heavy bomb strike; answers how many aircraft took it. */
export function issueMoabStrike(units: readonly Unit[], wx: number, wy: number): number {
  return pending('issueMoabStrike', 0);
}

/** One aim point for each of the bombers, in their order. */
export function moabPattern(units: readonly Unit[], cx: number, cy: number, spread: number): Point[] {
  return pending('moabPattern', []);
}
