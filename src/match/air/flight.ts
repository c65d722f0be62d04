import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitDef } from '../world/units';

/** Flies a jet's attack runs; true when it has set this frame's step. */
export function airJetFly(e: Unit, ud: UnitDef, dt: number): boolean {
  return pending('airJetFly', false);
}

/** May this aircraft fire at (tx, ty), world px, now? */
export function airRunFireOk(e: Unit, ud: UnitDef, tx: number, ty: number): boolean {
  return pending('airRunFireOk', true);
}

/** The share of its speed that a jet keeps while it turns toward a path point. */
export function airPathTurn(e: Unit, ud: UnitDef, diff: number, dist: number, spd: number, dt: number): number {
  return pending('airPathTurn', 1);
}

/** Flies the circles of the idle jets. */
export function airLoiterPass(dt: number): void {
  pending('airLoiterPass');
}

/** The jet has nothing to do and circles. */
export function airLoiters(e: Unit, ud: UnitDef): boolean {
  return pending('airLoiters', false);
}

/** Repeats the last step: a jet can't stand still. */
export function airStraightOn(e: Unit, ud: UnitDef): void {
  pending('airStraightOn');
}
