import { TILE } from '../world/match-setup';
import { random } from '../world/random';
import type { Point } from '../world/records/geometry';

/** Whether two points lie at most `r` apart. */
export function isWithin(a: Readonly<Point>, b: Readonly<Point>, r: number): boolean {
  return (a.x - b.x) ** 2 + (a.y - b.y) ** 2 <= r * r;
}

/** How far the nearest of some places is; Infinity when there is none. */
export function distanceToNearest({ x, y }: Readonly<Point>, places: readonly Readonly<Point>[]): number {
  let leastSq = Number.POSITIVE_INFINITY;
  for (const place of places) leastSq = Math.min(leastSq, (place.x - x) ** 2 + (place.y - y) ** 2);
  return Math.sqrt(leastSq);
}

/** A place in tiles instead of pixels. */
export function inTiles({ x, y }: Readonly<Point>): Point {
  return { x: x / TILE, y: y / TILE };
}

/** A random offset along one axis, up to `px` either way: units sent to one place don't crowd on one point. */
export function aside(px: number): number {
  return (random() * 2 - 1) * px;
}
