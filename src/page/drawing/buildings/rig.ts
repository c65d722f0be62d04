import { TAU } from '../../../match/world/numbers';
import { box, disc, fillDisc, oval } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';

/*
 * Parts of oil platforms and derricks, seen from above; towers lean towards the top of the screen. Places are world
 * pixels from the middle of the footprint, to which the caller has moved the origin. `t` is the clock in seconds. `a`
 * is the opacity that a part restores after it is drawn.
 */

type Spot = readonly [x: number, y: number];

export function rigLine(x0: number, y0: number, x1: number, y1: number): void {
  const { ctx } = surface;
  ctx.beginPath();
  ctx.moveTo(x0, y0);
  ctx.lineTo(x1, y1);
  ctx.stroke();
}

export function rigLerp(p: Spot, q: Spot, u: number): Spot {
  return [p[0] + (q[0] - p[0]) * u, p[1] + (q[1] - p[1]) * u];
}

/** A rectangle with light edges at the top and left, and dark ones at the bottom and right. */
export function rigBox(
  x: number,
  y: number,
  w: number,
  h: number,
  fill: string,
  lite = 'rgba(255,255,255,0.22)',
  dark = 'rgba(0,0,0,0.38)',
): void {
  const { ctx } = surface;
  box(ctx, fill, x, y, w, h);
  ctx.lineWidth = 0.6;
  ctx.strokeStyle = lite;
  ctx.beginPath();
  ctx.moveTo(x, y + h);
  ctx.lineTo(x, y);
  ctx.lineTo(x + w, y);
  ctx.stroke();
  ctx.strokeStyle = dark;
  ctx.beginPath();
  ctx.moveTo(x + w, y);
  ctx.lineTo(x + w, y + h);
  ctx.lineTo(x, y + h);
  ctx.stroke();
}

const WINDOW = '#4a6a80';

/** An accommodation block with rows of windows. */
export function rigQuarters(x: number, y: number, w: number, h: number, rows: number): void {
  rigBox(x, y, w, h, '#e2e2dc', 'rgba(255,255,255,0.6)', 'rgba(0,0,0,0.35)');
  const { ctx } = surface;
  ctx.fillStyle = WINDOW;
  const columns = Math.floor(w / 1.5) - 1;
  for (let r = 0; r < rows; r++)
    for (let c = 0; c < columns; c++) ctx.fillRect(x + 1 + 1.5 * c, y + 1 + 1.7 * r, 0.7, 0.7);
}

/** A workers' cabin. */
export function rigCabin(x: number, y: number, w: number, h: number): void {
  rigBox(x, y, w, h, '#dedcd4', 'rgba(255,255,255,0.6)', 'rgba(0,0,0,0.4)');
  const { ctx } = surface;
  ctx.fillStyle = WINDOW;
  const columns = Math.floor(w / 1.6) - 1;
  for (let c = 0; c < columns; c++) ctx.fillRect(x + 1 + 1.6 * c, y + h / 2 - 0.4, 0.8, 0.8);
  box(ctx, '#8a8a84', x + w - 2, y - 0.6, 1.2, 0.6);
}

/** A rack of two pipes. */
export function rigPipe(x0: number, y0: number, x1: number, y1: number): void {
  const { ctx } = surface;
  ctx.lineWidth = 0.5;
  ctx.strokeStyle = '#b8863a';
  rigLine(x0, y0, x1, y1);
  ctx.strokeStyle = '#9fa7ad';
  rigLine(x0, y0 + 0.8, x1, y1 + 0.8);
}

/** A standing tank seen from above. */
export function rigTank(x: number, y: number, r: number, colr: string, lite: string): void {
  const { ctx } = surface;
  disc(ctx, 'rgba(0,0,0,0.3)', x + 1, y + 1.2, r);
  disc(ctx, colr, x, y, r);
  disc(ctx, lite, x - 0.25 * r, y - 0.25 * r, 0.62 * r);
  ctx.strokeStyle = 'rgba(0,0,0,0.45)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  ctx.arc(x, y, r - 0.3, 0, TAU);
  ctx.stroke();
  disc(ctx, '#d8d8d0', x + 0.3 * r, y - 0.1 * r, 0.5);
}

/** The next pseudo-random number for scattering stones. */
export function nextStone(r: number): number {
  return (Math.imul(1103515245, r) + 12345) & 0x7fffffff;
}

/** A gravel pad; the seed places its stones. */
export function rigGravel(x: number, y: number, w: number, h: number, seed: number): void {
  const { ctx } = surface;
  box(ctx, '#4a453c', x, y, w, h);
  ctx.strokeStyle = 'rgba(0,0,0,0.35)';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(x, y, w, h);
  let r = Math.trunc(seed) + 7;
  for (let i = 0; i < 26; i++) {
    r = nextStone(r);
    box(
      ctx,
      r & 1 ? '#5a5449' : '#3e3931',
      x + 1 + (Math.floor(r / 4) % (w - 2)),
      y + 1 + (Math.floor(r / 512) % (h - 2)),
      1,
      1,
    );
  }
}

/** A ring of foam around something that stands in the sea. */
export function rigWash(
  x: number,
  y: number,
  rx: number,
  ry: number,
  t: number,
  seed: number,
  alpha: number,
  a: number,
): void {
  const { ctx } = surface;
  const swell = 1 + 0.09 * Math.sin(1.2 * t + seed);
  ctx.globalAlpha = a * alpha;
  ctx.strokeStyle = 'rgba(150,200,225,0.9)';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  ctx.ellipse(x, y, rx * swell, ry * swell, 0, 0, TAU);
  ctx.stroke();
  ctx.globalAlpha = a;
}

/** A lattice tower on four legs, which come closer together toward the top. */
interface Lattice {
  bays: number;
  taper: number;
  dark: string;
  lite: string;
  crown: string;
}

const DERRICK: Lattice = { bays: 4, taper: 0.32, dark: '#3e474e', lite: '#c9d0d5', crown: '#c9d0d5' };

/** The platform's drilling tower, `s` half its width. */
export function rigDerrick(x: number, y: number, s: number, h: number): void {
  const { ctx } = surface;
  box(ctx, '#4f5960', x - s - 0.6, y - 0.55 * s - 0.6, 2 * s + 1.2, 1.1 * s + 1.2);
  drawLattice(ctx, x, y, s, h, DERRICK);
}

/** The derrick's mast; returns the y of its crown. */
export function rigMast(
  x: number,
  y: number,
  s: number,
  h: number,
  dk: string,
  lt: string,
  acc: string,
  taper = 0.32,
): number {
  drawLattice(surface.ctx, x, y, s, h, { bays: 5, taper, dark: dk, lite: lt, crown: acc });
  return y - h;
}

function drawLattice(ctx: Surface2D, x: number, y: number, s: number, h: number, look: Lattice): void {
  const k = look.taper * s;
  const leg = (side: -1 | 1, depth: -1 | 1): readonly [Spot, Spot] => [
    [x + side * s, y + depth * 0.55 * s],
    [x + side * k, y - h + depth * 0.18 * s],
  ];
  const back = [leg(-1, -1), leg(1, -1)] as const;
  const front = [leg(-1, 1), leg(1, 1)] as const;
  strokeLegs(ctx, back, look.dark, 0.75);
  strokeBracing(ctx, back, look, look.dark, 0.4, false);
  strokeBracing(ctx, front, look, look.lite, 0.5, true);
  strokeLegs(ctx, front, look.lite, 0.95);
  box(ctx, look.crown, x - k - 0.5, y - h - 0.28 * s, 2 * k + 1, 0.55 * s);
  box(ctx, '#e0442a', x - 0.5, y - h - 0.28 * s - 1.2, 1, 1.2);
}

type Legs = readonly [readonly [Spot, Spot], readonly [Spot, Spot]];

function strokeLegs(ctx: Surface2D, legs: Legs, colour: string, width: number): void {
  ctx.strokeStyle = colour;
  ctx.lineWidth = width;
  ctx.beginPath();
  for (const [foot, top] of legs) addSegment(ctx, foot, top);
  ctx.stroke();
}

/** A cross in each of the `bays`; with `struts`, also a bar under each cross. */
function strokeBracing(
  ctx: Surface2D,
  [left, right]: Legs,
  { bays }: Lattice,
  colour: string,
  width: number,
  struts: boolean,
): void {
  ctx.strokeStyle = colour;
  ctx.lineWidth = width;
  ctx.beginPath();
  for (let i = 0; i < bays; i++) {
    const u = i / bays;
    const next = (i + 1) / bays;
    addSegment(ctx, rigLerp(...left, u), rigLerp(...right, next));
    addSegment(ctx, rigLerp(...right, u), rigLerp(...left, next));
    if (struts) addSegment(ctx, rigLerp(...left, u), rigLerp(...right, u));
  }
  ctx.stroke();
}

function addSegment(ctx: Surface2D, from: Spot, to: Spot): void {
  ctx.moveTo(from[0], from[1]);
  ctx.lineTo(to[0], to[1]);
}

/** A flare's flame with its smoke; `windX` bends it to one side. */
export function rigFlame(x: number, y: number, t: number, seed: number, windX: number, a: number, sc = 1): void {
  const { ctx } = surface;
  const f = 0.55 + 0.25 * Math.sin(7 * t + seed) + 0.1 * Math.sin(13.7 * t + 2 * seed);
  const dx = windX * (0.7 + 0.3 * Math.sin(3 * t + seed)) * sc;
  ctx.globalAlpha = a * f * 0.28;
  disc(ctx, '#ff7a1a', x + dx / 2, y, (3.8 + 2.2 * f) * sc);
  ctx.globalAlpha = a * f;
  oval(ctx, '#ffb14a', x + dx, y - 0.6 * sc, (1.5 + 0.7 * f) * sc, (2.1 + 0.9 * f) * sc, 0.35 * dx);
  ctx.globalAlpha = a * Math.min(1, f + 0.2);
  disc(ctx, '#fff2c0', x + 0.6 * dx, y + 0.2 * sc, (0.75 + 0.35 * f) * sc);
  const drift = windX < 0 ? -1 : 1;
  ctx.fillStyle = '#4c4c4c';
  for (let i = 0; i < 3; i++) {
    const p = (0.35 * t + 0.33 * i + 0.1 * seed) % 1;
    ctx.globalAlpha = a * (1 - p) * 0.18;
    fillDisc(ctx, x + 1.5 * dx + 5 * p * drift, y - 2.5 * sc - 8 * p * sc, (1 + 2.6 * p) * sc);
  }
  ctx.globalAlpha = a;
}

/** A helideck; its lights flash together. */
export function rigHelideck(x: number, y: number, r: number, t: number): void {
  const { ctx } = surface;
  const corner = (i: number) => Math.PI / 8 + (i * Math.PI) / 4;
  ctx.fillStyle = '#3a4a41';
  ctx.beginPath();
  for (let i = 0; i < 8; i++) ctx.lineTo(x + Math.cos(corner(i)) * r, y + Math.sin(corner(i)) * r);
  ctx.closePath();
  ctx.fill();
  ctx.strokeStyle = '#e9c23a';
  ctx.lineWidth = 0.6;
  ctx.beginPath();
  ctx.arc(x, y, 0.72 * r, 0, TAU);
  ctx.stroke();
  const half = 0.42 * r;
  const arm = 0.7 * half;
  ctx.strokeStyle = '#f4f4f0';
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  ctx.moveTo(x - arm, y - half);
  ctx.lineTo(x - arm, y + half);
  ctx.moveTo(x + arm, y - half);
  ctx.lineTo(x + arm, y + half);
  ctx.moveTo(x - arm, y);
  ctx.lineTo(x + arm, y);
  ctx.stroke();
  ctx.fillStyle = Math.sin(2 * t) > 0.6 ? '#9df5a8' : '#3d7a48';
  for (let i = 0; i < 8; i++) fillDisc(ctx, x + Math.cos(corner(i)) * 0.9 * r, y + Math.sin(corner(i)) * 0.9 * r, 0.35);
}

/** A pedestal crane; the boom's angle in radians. */
export function rigCrane(x: number, y: number, ang: number, len: number): void {
  const { ctx } = surface;
  disc(ctx, '#d9b23a', x, y, 1.5);
  box(ctx, '#8a7020', x - 1.2, y - 0.9, 1.6, 1.8);
  const tipX = x + Math.cos(ang) * len;
  const tipY = y + Math.sin(ang) * len * 0.6 - 0.22 * len;
  ctx.strokeStyle = '#e0b93a';
  ctx.lineWidth = 1.05;
  rigLine(x, y, tipX, tipY);
  ctx.strokeStyle = '#3a3a3a';
  ctx.lineWidth = 0.35;
  rigLine(x, y - 1.6, tipX, tipY);
  ctx.strokeStyle = '#cfd3d6';
  ctx.lineWidth = 0.4;
  rigLine(tipX, tipY, tipX, tipY + 3);
  box(ctx, '#e0e0e0', tipX - 0.5, tipY + 3, 1, 0.9);
}

/** A blinking navigation light. */
export function rigNav(x: number, y: number, t: number, phase: number, colr: string, a: number): void {
  const { ctx } = surface;
  ctx.fillStyle = colr;
  if (Math.sin(2.2 * t + phase) > 0.75) {
    ctx.globalAlpha = a;
    fillDisc(ctx, x, y, 0.75);
    ctx.globalAlpha = 0.25 * a;
    fillDisc(ctx, x, y, 2);
  } else {
    ctx.globalAlpha = 0.25 * a;
    fillDisc(ctx, x, y, 0.45);
  }
  ctx.globalAlpha = a;
}

/**
 * How puffs change: their cycles a second, the share of their opacity that they lose, how far and how fast they sway,
 * and how much they grow.
 */
export interface PuffStyle {
  rate: number;
  thinning: number;
  sway: number;
  swayRate: number;
  growth: number;
}

/** The arguments of `drawPuffs`: `n` is the number of puffs, `alpha` their opacity, `a` the opacity to restore. */
export type Puffs = [
  x: number,
  y: number,
  t: number,
  seed: number,
  colr: string,
  n: number,
  rise: number,
  drift: number,
  size: number,
  alpha: number,
  a: number,
];

const EXHAUST: PuffStyle = { rate: 0.3, thinning: 0.5, sway: 0.6, swayRate: 9, growth: 2.4 };

export function rigPuffs(...puffs: Puffs): void {
  drawPuffs(EXHAUST, ...puffs);
}

/** Puffs that rise, drift and swell, evenly spread over their cycle. */
export function drawPuffs(style: PuffStyle, ...puffs: Puffs): void {
  const [x, y, t, seed, colr, n, rise, drift, size, alpha, a] = puffs;
  const { ctx } = surface;
  ctx.fillStyle = colr;
  for (let i = 0; i < n; i++) {
    const p = (style.rate * t + i / n + 0.13 * seed) % 1;
    ctx.globalAlpha = a * Math.sin(Math.PI * p) * alpha * (1 - style.thinning * p);
    const sway = style.sway * Math.sin(style.swayRate * p + seed);
    fillDisc(ctx, x + p * drift + sway, y - p * rise, size + style.growth * p);
  }
  ctx.globalAlpha = a;
}
