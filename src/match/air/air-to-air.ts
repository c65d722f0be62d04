import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';
import type { UnitDef } from '../world/units';

/** Long-range missiles left aboard. */
export function rapierLongLeft(e: Unit): number {
  return pending('rapierLongLeft', 0);
}

/** The missile for a shot at squared distance `dSq` (px²): short, long or none. */
export function rapierPickWeapon(e: Unit, ud: UnitDef, dSq: number): 'S' | 'L' | null {
  return pending('rapierPickWeapon', null);
}

/** Launches the jet's missile. */
export function rapierFire(e: Unit, ud: UnitDef, target: Entity, unitAttack: number): void {
  pending('rapierFire');
}

/** The launch speed of a jet's missile, px/s. */
export function jetRoundSpeed(ud: UnitDef, k: number): number {
  return pending('jetRoundSpeed', 300);
}

/** Marks the rail of this shot and answers where the missile starts. */
export function f6RailFire(e: Unit): Point {
  return pending('f6RailFire', { x: e.x, y: e.y });
}

/** The side of a rotorcraft's next shot: -1 port, 1 starboard. */
export function heliNextSide(e: Unit): 1 | -1 {
  return pending('heliNextSide', 1 as 1 | -1);
}

/** The world point of a rotorcraft's weapon on side `sg`; 0 is the gun under the nose. */
export function heliWeaponPoint(e: Unit, sg: 1 | -1 | 0, ang?: number, dist?: number): Point {
  return pending('heliWeaponPoint', { x: e.x, y: e.y });
}
