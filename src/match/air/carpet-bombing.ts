import type { Unit } from '../world/entity';
import { pending } from '../world/pending';

/** Puts a bomber on a run over (cx, cy) with heading `ang`; empty when it took it, else the refusal. */
export function issueCarpetRun(u: Unit, cx: number, cy: number, ang: number): string {
  return pending('issueCarpetRun', '');
}

/** Drops the bombs that are due. */
export function carpetRunPass(dt: number): void {
  pending('carpetRunPass');
}

/** Sweeps the bombers' wings. */
export function carpetSweepPass(dt: number): void {
  pending('carpetSweepPass');
}

/** The speed factor of the swept wings. */
export function carpetSpeedMult(u: Unit): number {
  return pending('carpetSpeedMult', 1);
}

/** The speed factor for a heading error in radians. */
export function b120SpeedMult(diff: number): number {
  return pending('b120SpeedMult', 1);
}

/** The turn factor, higher on the way home. */
export function b120TurnMult(u: Unit): number {
  return pending('b120TurnMult', 1);
}

/** The least share of its speed that it keeps in a turn. */
export function b120MinAlign(u: Unit): number {
  return pending('b120MinAlign', 0);
}
