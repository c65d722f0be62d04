import type { Unit } from '../../world/entity';
import { bearing, pointAlong } from '../../world/geometry';
import { random } from '../../world/random';
import type { Point } from '../../world/records/geometry';
import { TURRETED } from '../../world/type-sets';

/** Turns the unit's turret toward a place, or the whole unit if it has no turret; returns the bearing. */
export function aimAt(unit: Unit, at: Readonly<Point>): number {
  const angle = bearing(unit, at);
  if (TURRETED.has(unit.type)) unit.turretAngle = angle;
  else unit.facingAngle = angle;
  return angle;
}

/** A random place near `at`, up to `px` away on each axis, for weapons that aren't precise. */
export function astray(at: Readonly<Point>, px: number): Point {
  return { x: at.x + (random() * 2 - 1) * px, y: at.y + (random() * 2 - 1) * px };
}

/** A random place around `at`, at least `least` px away and up to `more` px farther. */
export function scatter(at: Readonly<Point>, least: number, more: number): Point {
  const distance = least + random() * more;
  return pointAlong(at, random() * 2 * Math.PI, distance);
}
