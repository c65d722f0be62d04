import { AIR_EDGE_IN } from '../air/recovery';
import type { Unit } from '../world/entity';
import type { Point } from '../world/records/geometry';
import { nearestInWorld } from '../world/tiles';
import { assignPlaces } from './assignment';

/* Where a group of bombers aims its great bombs, so that each falls on ground of its own. */

/** How far the blast of a great bomb reaches, px, and how many times as far apart such bombs are aimed. */
export const MOAB_RADIUS = 200;
const MOAB_PATTERN_K = 1.5;
/** Up to this many aim points lie on a ring, more on a lattice that reaches this many rows from its middle. */
const RING_UP_TO = 6;
const LATTICE = 4;

/** One aim point for each of the bombers, in their order; the middle for those that find none on the lattice. */
export function moabPattern(units: readonly Unit[], cx: number, cy: number, spread: number): Point[] {
  const radius = units[0]?.def.aoeRadius ?? MOAB_RADIUS;
  const points = moabPatternPoints(units.length, cx, cy, radius, spread);
  return assignPlaces(units, points).map((place) => points[place] ?? { x: cx, y: cy });
}

/** `n` aim points around (cx, cy) for bombs with blast radius `r`. */
function moabPatternPoints(n: number, cx: number, cy: number, r: number, spread = 1): Point[] {
  if (n <= 1) return [{ x: cx, y: cy }];
  const gap = r * MOAB_PATTERN_K * spread;
  const offsets = n <= RING_UP_TO ? ring(n, gap) : lattice(gap).slice(0, n);
  return offsets.map(({ x, y }) => moabClampPoint(cx + x, cy + y));
}

/** Neighbours lie `gap` apart; the first point is the uppermost. */
function ring(n: number, gap: number): Point[] {
  const radius = gap / (2 * Math.sin(Math.PI / n));
  return Array.from({ length: n }, (_, i) => {
    const angle = (i / n) * 2 * Math.PI - Math.PI / 2;
    return { x: Math.cos(angle) * radius, y: Math.sin(angle) * radius };
  });
}

/** Points in rows, each in the gaps of the next, from the middle outwards. */
function lattice(gap: number): Point[] {
  const points: (Point & { distance: number; angle: number })[] = [];
  for (let q = -LATTICE; q <= LATTICE; q++) {
    for (let k = -LATTICE; k <= LATTICE; k++) {
      const x = gap * (q + k / 2);
      const y = (gap * k * Math.sqrt(3)) / 2;
      points.push({ x, y, distance: Math.round(Math.hypot(x, y)), angle: Math.atan2(y, x) });
    }
  }
  return points.sort((a, b) => a.distance - b.distance || a.angle - b.angle);
}

/** Holds a bomber's aim point inside the map, where it can be steered to. */
export function moabClampPoint(x: number, y: number): Point {
  return nearestInWorld(x, y, AIR_EDGE_IN);
}
