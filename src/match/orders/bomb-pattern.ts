import { AIR_EDGE_IN } from '../air/recovery';
import type { Unit } from '../world/entity';
import type { Point } from '../world/records/geometry';
import { nearestInWorld } from '../world/tiles';
import { assignPlaces } from './assignment';

/* Where each bomber of a group drops its MOAB, so that the bombs don't all hit the same place. */

/** The blast radius of a MOAB in px, and how many of these radii lie between neighbouring aim points. */
export const MOAB_RADIUS = 200;
const MOAB_PATTERN_K = 1.5;
/**
 * Up to this many aim points form a ring. More of them form a lattice, with this many rows on each side of its middle.
 */
const RING_UP_TO = 6;
const LATTICE = 4;

/** One aim point for each bomber, in the same order. Bombers for which the lattice has no point get the middle. */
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

/** The points of a triangular lattice, from the middle outwards. */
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

/** Moves an aim point that is outside the map, or too near its edge for a bomber, to the nearest usable point. */
export function moabClampPoint(x: number, y: number): Point {
  return nearestInWorld(x, y, AIR_EDGE_IN);
}
