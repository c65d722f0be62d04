import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';
import type { TurretNumber } from './dreadnought';

/** An artillery truck's muzzle; any other type's centre. */
export function artilleryMuzzle(e: Unit): Point {
  return pending('artilleryMuzzle', { x: e.x, y: e.y });
}

/** A tank's muzzle; any other type's centre. */
export function tankMuzzle(e: Unit): Point {
  return pending('tankMuzzle', { x: e.x, y: e.y });
}

/** Where a SCUD's missile leaves from. */
export function scudLaunchPoint(e: Unit): Point {
  return pending('scudLaunchPoint', { x: e.x, y: e.y });
}

/** The centre of a Mega Tank's turret ring. */
export function megaRing(e: Unit, which: TurretNumber): Point {
  return pending('megaRing', { x: e.x, y: e.y });
}

/** The two muzzles of a Mega Tank's turret aimed at `ang`. */
export function megaMuzzles(e: Unit, which: TurretNumber, ang: number): [Point, Point] {
  return pending('megaMuzzles', [
    { x: e.x, y: e.y },
    { x: e.x, y: e.y },
  ]);
}

/** True when the rear turret cannot bear on `ang` past the front one. */
export function megaRearBlocked(ang: number, hull: number): boolean {
  return pending('megaRearBlocked', false);
}

/** The rear turret's next angle on its way from `cur` to `want`. */
export function megaRearSlew(cur: number, want: number, hull: number, maxStep: number): number {
  return pending('megaRearSlew', want);
}

/** The centre of a Dreadnought's turret ring. */
export function dreadRing(e: Unit, which: TurretNumber): Point {
  return pending('dreadRing', { x: e.x, y: e.y });
}

/** A Dreadnought turret's next angle on its way from `cur` to `want`. */
export function dreadSlew(which: TurretNumber, cur: number, want: number, hull: number, maxStep: number): number {
  return pending('dreadSlew', want);
}

/** The offset of a Zeus Submarine's silo, in units of the hull's design. */
export function zeusSiloOffset(i: number): { fx: number; fy: number } {
  return pending('zeusSiloOffset', { fx: 0, fy: 0 });
}
