import { TAU } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { box, disc } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { gfxShade, tracePolygon, type XY } from './primitives';
import { drawPuffs, nextStone, type PuffStyle, type Puffs, rigLine } from './rig';

/*
 * Parts of the power plant, on a square piece of ground seen from above at an angle. A place on it is (a, b), counted
 * from the upper corner: `a` goes from 0 to 1 toward the right corner, `b` toward the left one. Heights are screen
 * pixels. Light comes from the upper left, so the wall that faces the lower left is the brighter one.
 */

const ISO_AX = 30;
const ISO_AY = 17;
const ISO_OY = -2;
/** On the screen, a ground circle of radius r has the half axes r × `ROUND` × `ISO_AX` and r × `ROUND` × `ISO_AY`. */
const ROUND = Math.SQRT2;

/** The screen point of a place on the ground, lifted by `h`, relative to the building's centre. */
export function isoG(a: number, b: number, h = 0): XY {
  return [(a - b) * ISO_AX, ISO_OY + (a + b) * ISO_AY - h];
}

/** A closed polygon, filled, outlined or both. */
export function isoPoly(points: readonly XY[], fill?: string | null, stroke?: string | null, lw = 0.5): void {
  const { ctx } = surface;
  tracePolygon(ctx, points);
  if (fill) {
    ctx.fillStyle = fill;
    ctx.fill();
  }
  if (stroke) {
    ctx.strokeStyle = stroke;
    ctx.lineWidth = lw;
    ctx.stroke();
  }
}

function quad(a0: number, b0: number, a1: number, b1: number, h = 0): XY[] {
  return [isoG(a0, b0, h), isoG(a1, b0, h), isoG(a1, b1, h), isoG(a0, b1, h)];
}

function strokeEdge(ctx: Surface2D, [x0, y0]: XY, [x1, y1]: XY): void {
  ctx.moveTo(x0, y0);
  ctx.lineTo(x1, y1);
}

/** The ground shadow of a block that is `h` high. */
function isoGroundShadow(a0: number, b0: number, a1: number, b1: number, h: number): void {
  const shadow = quad(a0, b0, a1, b1).map(([x, y]): XY => [x + 0.35 * h + 2, y + 0.2 * h + 1.5]);
  isoPoly(shadow, 'rgba(0,0,0,0.2)');
}

/** A block with one bright and one dark wall; a wall without its own colour gets a darker shade of the roof's. */
export function isoBox(
  a0: number,
  b0: number,
  a1: number,
  b1: number,
  h: number,
  roof: string,
  wallL?: string,
  wallR?: string,
): void {
  const { ctx } = surface;
  isoGroundShadow(a0, b0, a1, b1, h);
  isoPoly([isoG(a0, b1), isoG(a1, b1), isoG(a1, b1, h), isoG(a0, b1, h)], wallL ?? gfxShade(roof, 0.78));
  isoPoly([isoG(a1, b0), isoG(a1, b1), isoG(a1, b1, h), isoG(a1, b0, h)], wallR ?? gfxShade(roof, 0.5));
  isoPoly(quad(a0, b0, a1, b1, h), roof, 'rgba(0,0,0,0.3)', 0.4);
  ctx.strokeStyle = 'rgba(255,255,255,0.25)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  strokeEdge(ctx, isoG(a0, b1, h), isoG(a1, b1, h));
  strokeEdge(ctx, isoG(a0, b0, h), isoG(a0, b1, h));
  ctx.stroke();
}

/** A standing cylinder; returns the middle and radii of its top. */
export function isoCyl(
  a: number,
  b: number,
  rr: number,
  h: number,
  colr: string,
): [x: number, y: number, rx: number, ry: number] {
  const { ctx } = surface;
  const [x, y] = isoG(a, b);
  const rx = ISO_AX * ROUND * rr;
  const ry = ISO_AY * ROUND * rr;
  const ellipse = (cx: number, cy: number, from = 0, to = TAU) => {
    ctx.beginPath();
    ctx.ellipse(cx, cy, rx, ry, 0, from, to);
  };
  ctx.fillStyle = 'rgba(0,0,0,0.2)';
  ellipse(x + 0.35 * h + 2, y + 0.2 * h + 1);
  ctx.fill();
  ctx.fillStyle = colr;
  ctx.beginPath();
  ctx.moveTo(x - rx, y - h);
  ctx.lineTo(x - rx, y);
  ctx.ellipse(x, y, rx, ry, 0, Math.PI, 0, true);
  ctx.lineTo(x + rx, y - h);
  ctx.closePath();
  ctx.fill();
  box(ctx, 'rgba(255,255,255,0.22)', x - 0.85 * rx, y - h, 0.5 * rx, h);
  box(ctx, 'rgba(0,0,0,0.32)', x + 0.45 * rx, y - h, 0.55 * rx, h);
  ctx.fillStyle = 'rgba(0,0,0,0.2)';
  ellipse(x, y, 0, Math.PI);
  ctx.fill();
  ellipse(x, y - h);
  ctx.fillStyle = gfxShade(colr, 1.15);
  ctx.fill();
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.4;
  ctx.stroke();
  return [x, y - h, rx, ry];
}

/** A paved rectangle of ground; `seed` decides where its stones lie. */
export function isoGround(a0: number, b0: number, a1: number, b1: number, seed: number, colr: string): void {
  const { ctx } = surface;
  isoPoly(quad(a0, b0, a1, b1), colr, 'rgba(0,0,0,0.35)', 0.5);
  ctx.strokeStyle = 'rgba(0,0,0,0.12)';
  ctx.lineWidth = 0.4;
  ctx.beginPath();
  for (const k of [0.25, 0.5, 0.75]) {
    const a = a0 + (a1 - a0) * k;
    const b = b0 + (b1 - b0) * k;
    strokeEdge(ctx, isoG(a, b0), isoG(a, b1));
    strokeEdge(ctx, isoG(a0, b), isoG(a1, b));
  }
  ctx.stroke();
  let r = Math.trunc(seed) + 11;
  for (let i = 0; i < 50; i++) {
    r = nextStone(r);
    const u = (Math.floor(r / 4) % 100) / 100;
    const v = (Math.floor(r / 512) % 100) / 100;
    const [x, y] = isoG(a0 + u * (a1 - a0), b0 + v * (b1 - b0));
    box(ctx, r & 1 ? 'rgba(255,255,255,0.07)' : 'rgba(0,0,0,0.14)', x, y, 1, 1);
  }
}

/** A fan on a roof, its blades turned by an angle in radians. */
export function isoRoofFan(a: number, b: number, h: number, rr: number, ang: number): void {
  const { ctx } = surface;
  const [x, y] = isoG(a, b, h);
  const rx = ISO_AX * ROUND * rr;
  const ry = ISO_AY * ROUND * rr;
  const ellipse = (kx: number, ky: number) => {
    ctx.beginPath();
    ctx.ellipse(x, y, kx, ky, 0, 0, TAU);
  };
  ctx.fillStyle = '#22262a';
  ellipse(rx + 0.6, ry + 0.5);
  ctx.fill();
  // The blur of the blades.
  ctx.strokeStyle = 'rgba(180,180,180,0.25)';
  ctx.lineWidth = 0.8 * ry;
  ellipse(0.55 * rx, 0.55 * ry);
  ctx.stroke();
  ctx.strokeStyle = '#e8e8e2';
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  for (let k = 0; k < 4; k++) {
    const q = ang + (k * Math.PI) / 2;
    strokeEdge(ctx, [x, y], [x + Math.cos(q) * rx, y + Math.sin(q) * ry]);
  }
  ctx.stroke();
  ctx.fillStyle = '#8a9399';
  ellipse(0.25 * rx, 0.25 * ry);
  ctx.fill();
  ctx.strokeStyle = 'rgba(40,40,40,0.8)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  for (let g = -2; g <= 2; g++) {
    const along = b + (rr * g) / 3;
    strokeEdge(ctx, isoG(a - rr, along, h), isoG(a + rr, along, h));
  }
  ctx.stroke();
}

export function isoTransformer(a: number, b: number): void {
  const { ctx } = surface;
  const height = 5;
  isoBox(a, b, a + 0.12, b + 0.09, height, '#7b8388');
  ctx.strokeStyle = '#3d4448';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  for (let i = 1; i <= 3; i++) {
    const along = b + (0.09 * i) / 4;
    strokeEdge(ctx, isoG(a + 0.12, along, 4.5), isoG(a + 0.12, along, 0.5));
  }
  ctx.stroke();
  for (let i = 0; i < 3; i++) {
    const [x, y] = isoG(a + 0.02 + 0.04 * i, b + 0.045, height);
    ctx.strokeStyle = '#4a4a4a';
    ctx.lineWidth = 0.5;
    rigLine(x, y, x, y - 3);
    disc(ctx, '#d9d3c3', x, y - 3.2, 0.7);
  }
}

/** A workers' cabin on the isometric ground. */
export function isoCabin(a0: number, b0: number, a1: number, b1: number, h: number): void {
  const { ctx } = surface;
  isoBox(a0, b0, a1, b1, h, '#e6e4dc', '#cfcdc5', '#9f9d96');
  const count = Math.max(2, Math.round(14 * (a1 - a0)));
  ctx.fillStyle = '#4a6a80';
  for (let i = 0; i < count; i++) {
    const [x, y] = isoG(a0 + ((a1 - a0) * (i + 0.5)) / count, b1, h / 2);
    ctx.fillRect(x - 0.5, y - 0.5, 1, 1);
  }
}

/** A wellhead; returns the point that its steam rises from. */
export function isoWellhead(a: number, b: number, wheel: string): Point {
  const { ctx } = surface;
  const [x, y] = isoG(a, b);
  isoPoly(quad(a - 0.05, b - 0.05, a + 0.05, b + 0.05), '#3b3730', 'rgba(0,0,0,0.4)', 0.4);
  ctx.strokeStyle = '#5d666c';
  ctx.lineWidth = 1.7;
  rigLine(x, y, x, y - 6);
  ctx.strokeStyle = '#8d959a';
  ctx.lineWidth = 0.6;
  rigLine(x - 0.5, y, x - 0.5, y - 6);
  ctx.strokeStyle = '#5d666c';
  ctx.lineWidth = 1.1;
  rigLine(x - 2.2, y - 3.5, x + 2.2, y - 3.5);
  ctx.strokeStyle = wheel;
  ctx.lineWidth = 0.7;
  for (const side of [-2.6, 2.6]) {
    ctx.beginPath();
    ctx.arc(x + side, y - 3.5, 0.9, 0, TAU);
    ctx.stroke();
  }
  box(ctx, '#c0392b', x - 0.9, y - 7.4, 1.8, 1.4);
  return { x, y: y - 7.5 };
}

/** A pipe that follows ground points at the height `h`. */
export function isoPipe(
  points: readonly (readonly [a: number, b: number])[],
  h: number,
  colr: string,
  w: number,
): void {
  const { ctx } = surface;
  ctx.lineJoin = 'round';
  ctx.beginPath();
  for (const [a, b] of points) ctx.lineTo(...isoG(a, b, h));
  ctx.strokeStyle = 'rgba(0,0,0,0.4)';
  ctx.lineWidth = w + 0.6;
  ctx.stroke();
  ctx.strokeStyle = colr;
  ctx.lineWidth = w;
  ctx.stroke();
  ctx.lineJoin = 'miter';
}

const STEAM: PuffStyle = { rate: 0.25, thinning: 0.4, sway: 0.8, swayRate: 7, growth: 3.5 };

/** Steam or smoke. */
export function isoPuffs(...puffs: Puffs): void {
  drawPuffs(STEAM, ...puffs);
}
