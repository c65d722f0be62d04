import { TILE } from '../../../match/world/match-setup';
import type { RingCircle } from '../types';

/*
 * Calculates the outline of the area that several circles cover together. Where two circles cross, the outline has a
 * notch; a small arc that touches both circles from outside rounds it.
 */

/** A piece of an outline. `ccw` is true for the arcs that round notches: they run from larger to smaller angles. */
export interface RingArc {
  cx: number;
  cy: number;
  r: number;
  a0: number;
  a1: number;
  ccw: boolean;
}

/** The radius that rounds the corner between two circles; 0 leaves it sharp. */
type Fillet = (ra: number, rb: number) => number;

const FULL = 2 * Math.PI;
const EPS = 1e-9;
/** Ends of arcs closer than this, in px, count as one point. */
const TOL = 0.5;

const FILLET_SHARE = 0.35;
const FILLET_MAX = 3 * TILE;

/** The radius that rounds the corner where two range circles meet, px. */
export function ringFillet(ra: number, rb: number): number {
  return Math.min(FILLET_SHARE * Math.min(ra, rb), FILLET_MAX);
}

/** Part of a circle that no other circle covers. */
interface ExposedArc {
  /** Indices of the circles that the arc lies on, starts from and ends at. A full circle has -1 for the last two. */
  on: number;
  from: number;
  to: number;
  a0: number;
  a1: number;
  next: ExposedArc | null;
  fillet: RingArc | null;
  used: boolean;
}

/**
 * The edges of the covered area, each as a loop. Holes run in the opposite direction to outer edges, so that a fill
 * leaves them empty. Null when a loop can't be closed.
 */
export function mergedRingPath(circles: readonly RingCircle[], fillet?: Fillet): RingArc[][] | null {
  const rings = withoutNested(circles);
  const arcs = rings.flatMap((_, i) => exposedArcs(rings, i));
  for (const arc of arcs) arc.next = successorOf(arc, arcs, rings);
  if (fillet) for (const arc of arcs) if (arc.next) roundCorner(arc, arc.next, rings, fillet);
  return closeLoops(arcs, rings);
}

/** Drops circles that lie inside others; of two equal circles the earlier one stays. */
function withoutNested(circles: readonly RingCircle[]): RingCircle[] {
  const valid = circles.filter(([x, y, r]) => Number.isFinite(x) && Number.isFinite(y) && Number.isFinite(r) && r > 0);
  return valid.filter((inner, i) => {
    return !valid.some((outer, j) => j !== i && isInside(inner, outer) && (j < i || !isInside(outer, inner)));
  });
}

function isInside([xi, yi, ri]: RingCircle, [xj, yj, rj]: RingCircle): boolean {
  const bound = Math.abs(ri - rj) + 1e-6;
  if (Math.abs(xi - xj) > bound || Math.abs(yi - yj) > bound) return false;
  return Math.hypot(xi - xj, yi - yj) + ri <= rj + EPS;
}

// ---------------------------------------------------------------- what shows of each circle

/** A range of angles that other circles cover, with the circles at which it begins and ends. */
interface Cover {
  a0: number;
  a1: number;
  first: number;
  last: number;
}

function exposedArcs(rings: readonly RingCircle[], i: number): ExposedArc[] {
  const covers = mergeCovers(coversOf(rings, i));
  if (covers.length === 0) return [exposedArc(i, -1, -1, 0, FULL)];
  if (covers.length === 1 && covers[0].a1 - covers[0].a0 >= FULL - EPS) return [];
  const arcs: ExposedArc[] = [];
  for (let k = 0; k < covers.length; k++) {
    const cover = covers[k];
    const next = covers[k + 1];
    const end = next ? next.a0 : covers[0].a0 + FULL;
    if (end - cover.a1 > EPS) arcs.push(exposedArc(i, cover.last, (next ?? covers[0]).first, cover.a1, end));
  }
  return arcs;
}

function exposedArc(on: number, from: number, to: number, a0: number, a1: number): ExposedArc {
  return { on, from, to, a0, a1, next: null, fillet: null, used: false };
}

function coversOf(rings: readonly RingCircle[], i: number): Cover[] {
  const [xi, yi, ri] = rings[i];
  const covers: Cover[] = [];
  for (let j = 0; j < rings.length; j++) {
    if (j === i) continue;
    const [xj, yj, rj] = rings[j];
    const dx = xj - xi;
    const dy = yj - yi;
    if (Math.abs(dx) > ri + rj || Math.abs(dy) > ri + rj) continue;
    const d = Math.hypot(dx, dy);
    if (d >= ri + rj) continue;
    const cos = (ri * ri + d * d - rj * rj) / (2 * ri * d);
    const half = Math.acos(Math.max(-1, Math.min(1, cos)));
    const a0 = turnsFrom0(Math.atan2(dy, dx) - half);
    covers.push({ a0, a1: a0 + 2 * half, first: j, last: j });
  }
  return covers.sort((a, b) => a.a0 - b.a0);
}

function mergeCovers(sorted: readonly Cover[]): Cover[] {
  const merged: Cover[] = [];
  for (const cover of sorted) {
    const open = merged.at(-1);
    if (!open || cover.a0 > open.a1) merged.push({ ...cover });
    else extend(open, cover.a1, cover.last);
  }
  while (merged.length > 1 && merged.at(-1)!.a1 - FULL >= merged[0].a0) {
    const first = merged.shift()!;
    extend(merged.at(-1)!, first.a1 + FULL, first.last);
  }
  return merged;
}

function extend(cover: Cover, end: number, last: number): void {
  if (end <= cover.a1) return;
  cover.a1 = end;
  cover.last = last;
}

// ---------------------------------------------------------------- how the pieces join

/**
 * Finds the arc that continues `arc`: it lies on the circle at which `arc` ends. Two circles cross at two points, so
 * the nearest start is taken.
 */
function successorOf(arc: ExposedArc, arcs: readonly ExposedArc[], rings: readonly RingCircle[]): ExposedArc | null {
  if (arc.to < 0) return null;
  return nearestStart(arc, arcs, rings, (other) => other.on === arc.to && other.from === arc.on);
}

function nearestStart(
  arc: ExposedArc,
  arcs: readonly ExposedArc[],
  rings: readonly RingCircle[],
  fits: (other: ExposedArc) => boolean,
): ExposedArc | null {
  const [x, y] = pointOn(rings[arc.on], arc.a1);
  let best: ExposedArc | null = null;
  let nearest = TOL;
  for (const other of arcs) {
    if (!fits(other)) continue;
    const [ox, oy] = pointOn(rings[other.on], other.a0);
    const distance = Math.hypot(ox - x, oy - y);
    if (distance >= nearest) continue;
    best = other;
    nearest = distance;
  }
  return best;
}

/** Rounds the notch between `x` and `y` with an arc, and shortens both to the points where it touches them. */
function roundCorner(x: ExposedArc, y: ExposedArc, rings: readonly RingCircle[], fillet: Fillet): void {
  const a = rings[x.on];
  const b = rings[y.on];
  const k = fillet(a[2], b[2]);
  if (!(k > 0)) return;
  const centre = filletCentre(a, b, k, pointOn(a, x.a1));
  if (!centre || cutsInto(centre, k, rings, x.on, y.on)) return;
  const [fx, fy] = centre;
  const trimX = turnsFrom0(x.a1 - Math.atan2(fy - a[1], fx - a[0]));
  const trimY = turnsFrom0(Math.atan2(fy - b[1], fx - b[0]) - y.a0);
  if (trimX >= x.a1 - x.a0 - TOL / a[2] || trimY >= y.a1 - y.a0 - TOL / b[2]) return;
  x.a1 -= trimX;
  y.a0 += trimY;
  x.fillet = {
    cx: fx,
    cy: fy,
    r: k,
    a0: Math.atan2(a[1] - fy, a[0] - fx),
    a1: Math.atan2(b[1] - fy, b[0] - fx),
    ccw: true,
  };
}

type Place = [x: number, y: number];

/**
 * The centre of a circle with radius `k` that touches the two given circles from outside. There are two such places;
 * the one on the side of the corner at (`px`, `py`) is taken.
 */
function filletCentre([xa, ya, ra]: RingCircle, [xb, yb, rb]: RingCircle, k: number, [px, py]: Place): Place | null {
  const d = Math.hypot(xb - xa, yb - ya);
  const ux = (xb - xa) / d;
  const uy = (yb - ya) / d;
  const along = ((ra + k) ** 2 - (rb + k) ** 2 + d * d) / (2 * d);
  const offSq = (ra + k) ** 2 - along * along;
  if (!(offSq > 0)) return null;
  const side = ux * (py - ya) - uy * (px - xa) >= 0 ? 1 : -1;
  const off = side * Math.sqrt(offSq);
  return [xa + ux * along - uy * off, ya + uy * along + ux * off];
}

function cutsInto([fx, fy]: Place, k: number, rings: readonly RingCircle[], a: number, b: number): boolean {
  return rings.some(([x, y, r], i) => {
    if (i === a || i === b || Math.abs(x - fx) > r + k || Math.abs(y - fy) > r + k) return false;
    return Math.hypot(x - fx, y - fy) < r + k - EPS;
  });
}

function closeLoops(arcs: readonly ExposedArc[], rings: readonly RingCircle[]): RingArc[][] | null {
  const loops: RingArc[][] = [];
  for (const start of arcs) {
    if (start.used) continue;
    const loop: RingArc[] = [];
    let arc = start;
    do {
      if (arc.used) return null;
      arc.used = true;
      const [cx, cy, r] = rings[arc.on];
      loop.push({ cx, cy, r, a0: arc.a0, a1: arc.a1, ccw: false });
      if (arc.fillet) loop.push(arc.fillet);
      if (arc.to < 0) break;
      const next = arc.next ?? strayNext(arc, start, arcs, rings);
      if (!next) return null;
      arc = next;
    } while (arc !== start);
    loops.push(loop);
  }
  return loops;
}

/** Where three circles pass through one point, the next piece is the nearest one, on any circle. */
function strayNext(arc: ExposedArc, start: ExposedArc, arcs: readonly ExposedArc[], rings: readonly RingCircle[]) {
  return nearestStart(arc, arcs, rings, (other) => other.to >= 0 && (!other.used || other === start));
}

function pointOn([x, y, r]: RingCircle, angle: number): Place {
  return [x + r * Math.cos(angle), y + r * Math.sin(angle)];
}

/** The same direction as an angle from 0 to a full turn. */
function turnsFrom0(angle: number): number {
  const turned = angle % FULL;
  return turned < 0 ? turned + FULL : turned;
}
