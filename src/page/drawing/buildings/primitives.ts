import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** A point as the isometric helpers pass it around. */
export type XY = [x: number, y: number];

/** The ground corners of an isometric box and how to raise a point to its roof. */
export interface IsoBoxCorners {
  N: XY;
  E: XY;
  S: XY;
  W: XY;
  up: (p: XY) => XY;
}

/** One segment with rounded ends, which stay set afterwards. */
export function _gfxLine(
  ctx: Surface2D,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  colour: string,
  width: number,
): void {
  pending('_gfxLine');
}

/** A filled polygon. */
export function _gfxPoly(ctx: Surface2D, points: XY[], fill: string): void {
  pending('_gfxPoly');
}

/** A filled rectangle with rounded corners. */
export function _gfxRR(ctx: Surface2D, x: number, y: number, w: number, h: number, r: number, fill: string): void {
  pending('_gfxRR');
}

/** A box on the isometric diamond around (cx, gy). */
export function _gfxIsoBox(
  ctx: Surface2D,
  cx: number,
  gy: number,
  hw: number,
  hd: number,
  h: number,
  top: string,
  left: string,
  right: string,
  edge?: string,
): IsoBoxCorners {
  const N: XY = [cx, gy - hd];
  const E: XY = [cx + hw, gy];
  const S: XY = [cx, gy + hd];
  const W: XY = [cx - hw, gy];
  return pending('_gfxIsoBox', { N, E, S, W, up: (p: XY): XY => [p[0], p[1] - h] });
}

/** A lamp with its halo. */
export function _gfxGlow(ctx: Surface2D, x: number, y: number, r: number, colour: string): void {
  pending('_gfxGlow');
}

/** The point on a wall over the ground edge from A to B: `u` along it, `v` up it, both 0 to 1. */
export function _gfxWallPt(A: XY, B: XY, h: number, u: number, v: number): XY {
  return pending('_gfxWallPt', [A[0] + (B[0] - A[0]) * u, A[1] + (B[1] - A[1]) * u - h * v]);
}

/** The four corners drawn toward their middle by a fraction. */
export function _gfxIsoInset(N: XY, E: XY, S: XY, W: XY, k: number): [XY, XY, XY, XY] {
  return pending('_gfxIsoInset', [N, E, S, W]);
}

/** Slanted hazard bars on a wall; `P` maps wall coordinates to a point. */
export function _gfxWallHazard(
  ctx: Surface2D,
  P: (u: number, v: number) => XY,
  uA: number,
  uB: number,
  vA: number,
  vB: number,
  n: number,
): void {
  pending('_gfxWallHazard');
}

/** The ground shadow of a diamond. */
export function _gfxIsoShadow(ctx: Surface2D, cx: number, gy: number, hw: number, hd: number, a?: number): void {
  pending('_gfxIsoShadow');
}
