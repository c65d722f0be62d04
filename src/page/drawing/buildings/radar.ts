/*
 * Shows the radar station as a picture from its animation, or paints it from simple shapes when no
 * picture can be drawn. The painted station is built from back to front and bottom to top: shadow,
 * slab, hut, mast, then the dome, with a second dome from level 3. Everything that moves or blinks
 * is computed from the game clock, so no state is kept between frames and a stopped clock freezes
 * the station.
 */
import type { Building } from '../../../match/world/entity';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { box, oval } from '../brush';
import { radarFrames, radarSprites } from '../sprites/sets';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { drawPlantPicture } from './power/picture';
import { gfxGlow, gfxIsoBox, gfxLine, gfxPoly, gfxShade, tracePolygon, type XY } from './primitives';

/** The radar station. A light on its closed dome shows where the antenna inside points. */
export function drawBuilding_RADAR(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const look = { key: 'rdr_sh', size: 80, up: 46, dx: 2, dy: 2, inner: 8, outer: 44, dark: 0.3 };
  const { anim } = radarFrames;
  const frame = backAndForth(anim.length);
  if (!drawPlantPicture(ctx, e, anim, radarSprites.loaded, frame, sx + W / 2, sy + H / 2, look)) {
    drawStation(ctx, e.upgradeLevel || 1, sx + W / 2, sy + H - 13, 0.37 * W, C);
  }
  ctx.globalAlpha = alpha;
}

function backAndForth(count: number): number {
  // One cycle runs up and back without repeating either end: 5 frames give a cycle of 8 and the
  // order 0, 1, 2, 3, 4, 3, 2, 1. The minimum of 1 prevents a remainder by zero for a single
  // frame. An empty set yields index 1, which is harmless because `drawPlantPicture` refuses an
  // empty list before it uses the index.
  const cycle = Math.max(1, 2 * (count - 1));
  const r = Math.floor(8 * clock.gameTime) % cycle;
  return r < count ? r : cycle - r;
}

function drawStation(ctx: Surface2D, level: number, cx: number, gy: number, hw: number, C: BuildingPalette): void {
  const hd = hw / 2;
  // The slab is 5 px high, so this is the level of its top, on which the hut, the masts and the
  // painted outline stand.
  const foot = gy - 5;
  const mx = cx - 0.3 * hw;
  const shadow: XY[] = [
    [cx + 3, gy - hd - 1],
    [cx + hw + 5, gy + 2],
    [cx + 3, gy + hd + 5],
    [cx - hw + 5, gy + 2],
  ];
  gfxPoly(ctx, shadow, 'rgba(0,0,0,0.30)');
  gfxIsoBox(ctx, cx, gy, hw, hd, 5, '#565b60', '#303338', '#3d4146', 'rgba(255,255,255,0.10)');
  tracePolygon(ctx, [
    [cx, foot - 0.72 * hd],
    [cx + 0.72 * hw, foot],
    [cx, foot + 0.72 * hd],
    [cx - 0.72 * hw, foot],
  ]);
  ctx.strokeStyle = gfxShade(C.base, 1.05);
  ctx.lineWidth = 1.1;
  ctx.stroke();
  drawHut(ctx, cx + 0.44 * hw, foot, mx, C);
  drawMast(ctx, mx, foot);
  // The dome must follow the mast, as it hides the mast's upper end: at size 14.5 the shell
  // reaches down to about 13.7 px above `foot`, while the mast ends at 21 px.
  drawDome(ctx, mx, foot - 23, level >= 2 ? 16.5 : 14.5, C);
  if (level >= 3) drawSecondDome(ctx, cx - 0.66 * hw, foot, C);
  // `gfxLine` leaves round line ends behind, so the canvas default is put back for whatever is
  // drawn next.
  ctx.lineCap = 'butt';
}

function drawHut(ctx: Surface2D, x: number, foot: number, mast: number, C: BuildingPalette): void {
  const shadow: XY[] = [
    [x + 1.5, foot - 2],
    [x + 8.5, foot + 1],
    [x + 1.5, foot + 4],
    [x - 3.5, foot + 1],
  ];
  gfxPoly(ctx, shadow, 'rgba(0,0,0,0.30)');
  const [left, right] = [gfxShade(C.base, 0.7), gfxShade(C.base, 0.88)];
  gfxIsoBox(ctx, x, foot, 6, 3, 7, C.mid, left, right, 'rgba(255,255,255,0.16)');
  box(ctx, C.lite, x - 4.2, foot - 8.2, 8.4, 1.1);
  box(ctx, '#1d2128', x - 1.7, foot - 5.6, 3.4, 3.6);
  // The colour changes every half second: at 0.7 s the product 1.4 rounds down to 1, which is odd
  // and therefore red.
  const isRed = Math.floor(2 * clock.gameTime) % 2 === 1;
  gfxGlow(ctx, x + 3.12, foot - 6.4, 0.8, isRed ? 'rgba(255,90,70,0.95)' : C.acc);
  ctx.strokeStyle = '#3f444a';
  ctx.lineWidth = 1;
  ctx.beginPath();
  ctx.moveTo(x - 5.5, foot + 1.2);
  ctx.quadraticCurveTo((x + mast) / 2, foot + 3.5, mast + 2, foot + 0.8);
  ctx.stroke();
}

const MAST_HEIGHT = 21;
const BAYS = 5;

function drawMast(ctx: Surface2D, x: number, foot: number): void {
  // Half the mast's width at the fraction `t` of its height, from 4.6 px at the foot to 1.7 px at
  // the top; halfway up it is 3.15 px.
  const half = (t: number) => 4.6 + (1.7 - 4.6) * t;
  const y = (t: number) => foot - MAST_HEIGHT * t;
  gfxLine(ctx, x - half(0), y(0), x - half(1), y(1), '#8f979f', 1.5);
  gfxLine(ctx, x + half(0), y(0), x + half(1), y(1), '#4f545a', 1.5);
  for (let i = 0; i < BAYS; i++) {
    const t = i / BAYS;
    const next = (i + 1) / BAYS;
    gfxLine(ctx, x - half(t), y(t), x + half(next), y(next), '#6b7178', 0.8);
    gfxLine(ctx, x + half(t), y(t), x - half(next), y(next), '#5e646a', 0.8);
    gfxLine(ctx, x - half(next), y(next), x + half(next), y(next), '#7b828a', 0.6);
  }
  ctx.fillStyle = '#55595f';
  for (const side of [-1, 1]) ctx.fillRect(x + side * half(0) - 1.5, foot - 1, 3, 2);
}

function drawDome(ctx: Surface2D, x: number, mastTop: number, size: number, C: BuildingPalette): void {
  const y = mastTop - 0.3 * size;
  const r = 0.94 * size;
  oval(ctx, '#3c4147', x, y + 0.8 * size, 0.74 * size, 0.26 * size);
  oval(ctx, C.mid, x, y + 0.7 * size, 0.78 * size, 0.27 * size);
  ctx.fillStyle = C.lite;
  ctx.beginPath();
  // On a canvas y grows downwards, so the angles from π to 2π trace the upper half, a light rim on
  // the back of the collar.
  ctx.ellipse(x, y + 0.62 * size, 0.78 * size, 0.24 * size, 0, Math.PI, TAU);
  ctx.fill();
  const shell = ctx.createRadialGradient(x - 0.36 * size, y - 0.4 * size, 0.06 * size, x, y, 1.18 * size);
  shell.addColorStop(0, '#f2f6fa');
  shell.addColorStop(0.48, '#cbd3dc');
  shell.addColorStop(0.82, '#8f98a3');
  shell.addColorStop(1, '#5d666f');
  oval(ctx, shell, x, y, r, r);
  ctx.save();
  // `clip` takes the current path, here the shell's outline from the `oval` call above. Nothing
  // that begins another path may come between them, or the light and the seams would be cut to the
  // wrong shape. The `restore` below lifts the clip before the rim and the lamp are drawn.
  ctx.clip();
  lightBearing(ctx, x, y, size, C);
  strokeSeams(ctx, x, y, r);
  ctx.restore();
  strokeArc(ctx, x, y, r, 1.02, 1.72, 'rgba(255,255,255,0.55)', 1);
  strokeArc(ctx, x, y, r, 0.06, 0.66, 'rgba(0,0,0,0.30)', 0.9);
  oval(ctx, 'rgba(255,255,255,0.30)', x - 0.36 * size, y - 0.42 * size, 0.2 * size, 0.13 * size, -0.5);
  if (Math.floor(1.6 * clock.gameTime) % 2 === 0) gfxGlow(ctx, x, y - 0.92 * size, 1, 'rgba(255,70,60,0.95)');
}

/** How far the antenna swings to either side, in radians, and how long it takes to swing there and back. */
const SWEEP = (55 * Math.PI) / 180;
const SWEEP_SECONDS = 3.25;

function lightBearing(ctx: Surface2D, x: number, y: number, size: number, C: BuildingPalette): void {
  // A sine makes the swing slow down at both ends. After a quarter of the period, about 0.81 s,
  // the bearing is 55°, and the light sits 0.51 of `size` to the right of the middle.
  const bearing = Math.sin((TAU * clock.gameTime) / SWEEP_SECONDS) * SWEEP;
  const at = x + Math.sin(bearing) * 0.62 * size;
  const band = ctx.createRadialGradient(at, y + 0.1 * size, 0, at, y + 0.1 * size, 0.8 * size);
  band.addColorStop(0, C.acc);
  band.addColorStop(1, 'rgba(0,0,0,0)');
  ctx.save();
  ctx.globalCompositeOperation = 'lighter';
  // Multiplying keeps the opacity already in force, and the `restore` below undoes both this and
  // the blend mode.
  ctx.globalAlpha *= 0.22;
  box(ctx, band, x - size, y - size, 2 * size, 2 * size);
  ctx.restore();
}

function strokeSeams(ctx: Surface2D, x: number, y: number, r: number): void {
  ctx.strokeStyle = 'rgba(60,70,82,0.30)';
  ctx.lineWidth = 0.7;
  for (const k of [0.3, 0.62, 0.9]) {
    ctx.beginPath();
    ctx.ellipse(x, y, r * k, r, 0, 0, TAU);
    ctx.stroke();
  }
  for (const v of [-0.55, -0.18, 0.2, 0.58]) {
    // Half the width of a circle at the height `v`, by Pythagoras, so that each seam ends on the
    // shell's edge: for 0.58 it is about 0.81 of `r`.
    const half = r * Math.sqrt(1 - v * v);
    ctx.beginPath();
    ctx.ellipse(x, y + r * v, half, 0.22 * half, 0, 0, TAU);
    ctx.stroke();
  }
}

/** An arc between two angles, given in half turns: 1 stands for π. */
function strokeArc(
  ctx: Surface2D,
  x: number,
  y: number,
  r: number,
  from: number,
  to: number,
  colour: string,
  w: number,
) {
  ctx.strokeStyle = colour;
  ctx.lineWidth = w;
  ctx.beginPath();
  ctx.arc(x, y, r, from * Math.PI, to * Math.PI);
  ctx.stroke();
}

function drawSecondDome(ctx: Surface2D, x: number, foot: number, C: BuildingPalette): void {
  const top = foot - 9;
  // The offsets and radii here are fixed fractions of the shell's radius 5.2, such as 0.35 for
  // 1.82 and 0.85 for 4.42, so a new radius means changing them together.
  const y = top - 1.82;
  gfxLine(ctx, x, foot, x, top, '#7d838b', 1.3);
  oval(ctx, C.mid, x, top, 4.42, 1.56);
  const shell = ctx.createRadialGradient(x - 1.82, top - 2.34, 0.4, x, y, 6.24);
  shell.addColorStop(0, '#eef3f7');
  shell.addColorStop(0.6, '#b9c1ca');
  shell.addColorStop(1, '#6f7780');
  oval(ctx, shell, x, y, 5.2, 5.2);
  ctx.strokeStyle = 'rgba(60,70,82,0.30)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  ctx.ellipse(x, y, 2.6, 5.2, 0, 0, TAU);
  ctx.stroke();
}
