import { box, line } from '../brush';
import type { Surface2D } from '../types';

/*
 * Drawing helpers for the pieces torn off vehicles, ships and aircraft. Each kind of piece has a painter, which draws
 * around the current origin in world pixels. A painter may change styles and the transform, since its caller saves and
 * restores them. Painted parts have the owner's colours; bare metal, rubber, glass and earth look the same for
 * everybody.
 */

export const STUB = '#4a4a4a';

/** The light along the upper edge of a panel. */
export function litLip(ctx: Surface2D, x: number, y: number, w: number, h: number): void {
  box(ctx, 'rgba(255,255,255,0.16)', x, y, w, h);
}

/** The light on the upper left of something round. */
export function litSector(ctx: Surface2D, r: number): void {
  ctx.fillStyle = 'rgba(255,255,255,0.16)';
  ctx.beginPath();
  ctx.arc(-0.2, -0.2, r, 1.05 * Math.PI, 1.75 * Math.PI);
  ctx.lineTo(0, 0);
  ctx.closePath();
  ctx.fill();
}

/** The torn edge of a panel: a dark line through the given corners. Draw it last. */
export function tornEdge(ctx: Surface2D, ...corners: readonly number[]): void {
  line(ctx, '#241f1b', 0.7, ...corners);
}

export function tornWire(ctx: Surface2D, ...corners: readonly number[]): void {
  line(ctx, '#d44', 0.5, ...corners);
}

/** Bolt heads at the given points. */
export function bolts(ctx: Surface2D, ...points: readonly number[]): void {
  dots(ctx, 'rgba(0,0,0,0.35)', 0.62, points);
}

/** Discs of radius `r` around the given points, filled as one path. */
export function dots(ctx: Surface2D, colour: string, r: number, points: readonly number[]): void {
  ctx.fillStyle = colour;
  ctx.beginPath();
  for (let i = 0; i < points.length; i += 2) {
    ctx.moveTo(points[i] + r, points[i + 1]);
    ctx.arc(points[i], points[i + 1], r, 0, 2 * Math.PI);
  }
  ctx.fill();
}

/** Points on a circle around the origin, for nuts and holes. */
export function around(count: number, r: number): number[] {
  const points: number[] = [];
  for (let i = 0; i < count; i++) {
    const angle = (i * 2 * Math.PI) / count - Math.PI / 2;
    points.push(r * Math.cos(angle), r * Math.sin(angle));
  }
  return points;
}
