import type { Point } from './records/geometry';

/** Distance in px. */
export function distBetween(a: Readonly<Point>, b: Readonly<Point>): number {
  return Math.hypot(a.x - b.x, a.y - b.y);
}

/** Squared distance in px². */
export function distSq(a: Readonly<Point>, b: Readonly<Point>): number {
  const dx = a.x - b.x;
  const dy = a.y - b.y;
  return dx * dx + dy * dy;
}

/** The direction from one place to another, in radians. */
export function bearing(from: Readonly<Point>, to: Readonly<Point>): number {
  return Math.atan2(to.y - from.y, to.x - from.x);
}

/** The place `px` away in a direction. */
export function pointAlong(from: Readonly<Point>, angle: number, px: number): Point {
  return { x: from.x + Math.cos(angle) * px, y: from.y + Math.sin(angle) * px };
}

/** The shorter turn from one heading to another, in radians between -PI and PI. */
export function turnBetween(from: number, to: number): number {
  let turn = to - from;
  // `%` is slow and rarely needed.
  if (Math.abs(turn) >= 2 * Math.PI) turn %= 2 * Math.PI;
  if (turn > Math.PI) return turn - 2 * Math.PI;
  return turn < -Math.PI ? turn + 2 * Math.PI : turn;
}

/**
 * Where on a straight way the spot nearest to a point lies: 0 is the way's start, 1 its end. The way's end (`wayX`,
 * `wayY`) and the point are relative to the way's start.
 */
export function nearestOnWay(wayX: number, wayY: number, pointX: number, pointY: number): number {
  const lengthSq = wayX * wayX + wayY * wayY;
  return lengthSq > 0 ? Math.max(0, Math.min(1, (pointX * wayX + pointY * wayY) / lengthSq)) : 0;
}
