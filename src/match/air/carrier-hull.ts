import { WAKE_GEO } from '../effects/marks';
import type { Entity } from '../world/entity';
import { carrierLocalToWorld, carrierWorldToLocal } from './base-frames';

/* These functions work for every ship, not only for carriers. */

/** The drawn hull in the ship's own coordinates, px: where its stern and bow end, and half its width. */
function hullOf({ type }: Entity): { stern: number; bow: number; beam: number } {
  const { len, bow, beam } = WAKE_GEO[type]!;
  return { stern: bow - len, bow, beam: beam / 2 };
}

/** The world point lies on the drawn hull. */
export function carrierHullHit(c: Entity, wx: number, wy: number): boolean {
  const { stern, bow, beam } = hullOf(c);
  const { x, y } = carrierWorldToLocal(c, wx, wy);
  return x >= stern && x <= bow && Math.abs(y) <= beam;
}

/**
 * Whether the drawn hull overlaps a box given in world px. Their bounds must overlap along the world's axes and along
 * the ship's.
 */
export function carrierHullInRect(c: Entity, minX: number, minY: number, maxX: number, maxY: number): boolean {
  const { stern, bow, beam } = hullOf(c);
  const hull = corners(stern, -beam, bow, beam).map(([x, y]) => carrierLocalToWorld(c, x, y));
  if (!boundsOverlap(hull, minX, minY, maxX, maxY)) return false;
  const box = corners(minX, minY, maxX, maxY).map(([x, y]) => carrierWorldToLocal(c, x, y));
  return boundsOverlap(box, stern, -beam, bow, beam);
}

function corners(x0: number, y0: number, x1: number, y1: number): [number, number][] {
  return [
    [x0, y0],
    [x0, y1],
    [x1, y0],
    [x1, y1],
  ];
}

function boundsOverlap(
  points: readonly { x: number; y: number }[],
  x0: number,
  y0: number,
  x1: number,
  y1: number,
): boolean {
  const xs = points.map(({ x }) => x);
  const ys = points.map(({ y }) => y);
  return Math.max(...xs) >= x0 && Math.min(...xs) <= x1 && Math.max(...ys) >= y0 && Math.min(...ys) <= y1;
}
