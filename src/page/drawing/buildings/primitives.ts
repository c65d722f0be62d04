import { disc } from '../brush';
import type { Surface2D } from '../types';

/** A point in the form that the isometric helpers use. */
export type XY = [x: number, y: number];

/** The ground corners of an isometric box and how to raise a point to its roof. */
interface IsoBoxCorners {
  N: XY;
  E: XY;
  S: XY;
  W: XY;
  up: (p: XY) => XY;
}

/** A point of a building's flat side: `u` along it, `v` across it, both 0 to 1. */
export type Face = (u: number, v: number) => XY;

/** A panel on a face, parallel to the face's edges. */
export function fillPanel(
  ctx: Surface2D,
  face: Face,
  u0: number,
  v0: number,
  u1: number,
  v1: number,
  fill: string,
): void {
  gfxPoly(ctx, [face(u0, v0), face(u1, v0), face(u1, v1), face(u0, v1)], fill);
}

/** One segment with rounded ends; `lineCap` stays `round` afterwards. */
export function gfxLine(
  ctx: Surface2D,
  x1: number,
  y1: number,
  x2: number,
  y2: number,
  colour: string,
  width: number,
): void {
  ctx.strokeStyle = colour;
  ctx.lineWidth = width;
  ctx.lineCap = 'round';
  ctx.beginPath();
  ctx.moveTo(x1, y1);
  ctx.lineTo(x2, y2);
  ctx.stroke();
}

/** A filled polygon. */
export function gfxPoly(ctx: Surface2D, points: readonly XY[], fill: string): void {
  ctx.fillStyle = fill;
  tracePolygon(ctx, points);
  ctx.fill();
}

/** Makes a closed polygon the current path. */
export function tracePolygon(ctx: Surface2D, points: readonly XY[]): void {
  ctx.beginPath();
  for (let i = 0; i < points.length; i++) {
    const [x, y] = points[i];
    if (i === 0) ctx.moveTo(x, y);
    else ctx.lineTo(x, y);
  }
  ctx.closePath();
}

/** A filled rectangle with rounded corners. */
export function gfxRR(
  ctx: Surface2D,
  x: number,
  y: number,
  w: number,
  h: number,
  r: number,
  fill: string | CanvasGradient,
): void {
  ctx.fillStyle = fill;
  ctx.beginPath();
  ctx.roundRect(x, y, w, h, r);
  ctx.fill();
}

/** A box on the isometric diamond around (cx, gy): `hw` and `hd` are half its width and depth, `h` its height. */
export function gfxIsoBox(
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
  const up = ([x, y]: XY): XY => [x, y - h];
  gfxPoly(ctx, [W, S, up(S), up(W)], left);
  gfxPoly(ctx, [S, E, up(E), up(S)], right);
  gfxPoly(ctx, [up(N), up(E), up(S), up(W)], top);
  if (edge) {
    ctx.strokeStyle = edge;
    ctx.lineWidth = 0.8;
    ctx.beginPath();
    ctx.moveTo(W[0], W[1] - h);
    ctx.lineTo(N[0], N[1] - h);
    ctx.lineTo(E[0], E[1] - h);
    ctx.stroke();
  }
  return { N, E, S, W, up };
}

/** A lamp with its halo. */
export function gfxGlow(ctx: Surface2D, x: number, y: number, r: number, colour: string): void {
  const reach = 3.2 * r;
  ctx.save();
  ctx.globalCompositeOperation = 'lighter';
  const halo = ctx.createRadialGradient(x, y, 0, x, y, reach);
  halo.addColorStop(0, colour);
  halo.addColorStop(1, 'rgba(0,0,0,0)');
  disc(ctx, halo, x, y, reach);
  ctx.restore();
  disc(ctx, colour, x, y, r);
}

/** A point of the wall that stands on the line from A to B: `u` along that line, `v` up the wall, both 0 to 1. */
export function gfxWallPt(A: XY, B: XY, h: number, u: number, v: number): XY {
  return [A[0] + (B[0] - A[0]) * u, A[1] + (B[1] - A[1]) * u - h * v];
}

/** Moves the four corners of a diamond towards its middle by the fraction `k`. */
export function gfxIsoInset(N: XY, E: XY, S: XY, W: XY, k: number): [XY, XY, XY, XY] {
  const mx = (N[0] + E[0] + S[0] + W[0]) / 4;
  const my = (N[1] + E[1] + S[1] + W[1]) / 4;
  const inset = ([x, y]: XY): XY => [x + (mx - x) * k, y + (my - y) * k];
  return [inset(N), inset(E), inset(S), inset(W)];
}

const HAZARD_DARK = '#23262c';
const HAZARD_YELLOW = '#e0ac10';

/** Slanted hazard bars on a wall; `P` maps wall coordinates to a point. */
export function gfxWallHazard(
  ctx: Surface2D,
  P: (u: number, v: number) => XY,
  uA: number,
  uB: number,
  vA: number,
  vB: number,
  n: number,
): void {
  const slant = (0.35 * (uB - uA)) / n;
  for (let i = 0; i < n; i++) {
    const a = uA + ((uB - uA) * i) / n;
    const b = uA + ((uB - uA) * (i + 0.55)) / n;
    const bar = [P(a, vA), P(b, vA), P(Math.min(uB, b + slant), vB), P(Math.min(uB, a + slant), vB)];
    gfxPoly(ctx, bar, i % 2 === 1 ? HAZARD_YELLOW : HAZARD_DARK);
  }
}

/** The ground shadow of a diamond, to its right and below. */
export function gfxIsoShadow(ctx: Surface2D, cx: number, gy: number, hw: number, hd: number, a?: number): void {
  const shadow: XY[] = [
    [cx + 3, gy - hd + 2],
    [cx + hw + 5, gy + 2],
    [cx + 3, gy + hd + 2],
    [cx - hw + 5, gy + 2],
  ];
  gfxPoly(ctx, shadow, `rgba(0,0,0,${a || 0.3})`);
}

/** A hex colour, darker for a factor below 1 and lighter above it. */
export function gfxShade(colour: string, k: number): string {
  const value = Number.parseInt(colour.slice(1), 16);
  const shade = (shift: number) => Math.max(0, Math.min(255, Math.round(((value >> shift) & 255) * k)));
  return `rgb(${shade(16)},${shade(8)},${shade(0)})`;
}
