import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';

/** Seconds of fuel that the way home to base `b` takes, with a reserve. */
export function airFuelNeed(a: Unit, b: Entity): number {
  return pending('airFuelNeed', 0);
}

/** The aircraft is flying home on its last fuel and takes no orders. */
export function airOrderRefused(u: Entity): boolean {
  return pending('airOrderRefused', false);
}

/** Burns fuel and looks after aircraft without a base. */
export function airFuelTick(e: Unit, dt: number): void {
  pending('airFuelTick');
}

/** The aircraft goes down where it is. */
export function airDitch(e: Unit): void {
  pending('airDitch');
}

/** Peace time bars the aircraft from the point. */
export function airPeaceBlocked(u: Entity, x: number, y: number): boolean {
  return pending('airPeaceBlocked', false);
}

/** The same, and the local player is told. */
export function airPeaceRefused(u: Entity, x: number, y: number): boolean {
  return pending('airPeaceRefused', false);
}

/** Turns an aircraft back at a closed border; true when it did. */
export function airPeaceTurnBack(e: Unit, x0: number, y0: number, dt: number): boolean {
  return pending('airPeaceTurnBack', false);
}
