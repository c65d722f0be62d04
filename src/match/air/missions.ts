import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';

/** RTB ALL clears the base's Air Operation point; false when it had none. */
export function airOpRecallClear(b: Entity): boolean {
  return pending('airOpRecallClear', false);
}

/** Keeps the Air Operations supplied with sorties. */
export function airOpPass(dt: number): void {
  pending('airOpPass');
}

/** Sends an aircraft home; true when it was recalled. */
export function airRtb(a: Unit): boolean {
  return pending('airRtb', false);
}

/** Sends an aircraft to land at `b`; empty when it goes, else why not. */
export function airLandAt(a: Unit, b: Entity): string {
  return pending('airLandAt', '');
}

/** The same, at the nearest fitting base. */
export function airLandNearest(a: Unit): string {
  return pending('airLandNearest', '');
}

/** Puts the training clocks right before entry `at` leaves the base's queue. */
export function airTrainSideCancel(b: Entity, at: number): void {
  pending('airTrainSideCancel');
}
