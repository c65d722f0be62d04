/*
 * Draws an isometric hall from back to front: shadow and slab, the box, the roof with its stacks,
 * the bay wall, the other front wall and the tracks before it. The box returns its corners, and
 * from them come mappings that turn shares between 0 and 1 into canvas points, one for the roof
 * and one for each visible wall. Details are placed in those shares, so they keep to the slant and
 * size of the hall. The vehicle, the smoke and the lights are computed from gameTime at each call,
 * with no state kept here.
 */
import type { Building } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { box, oval, seg } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import {
  type Face,
  fillPanel,
  gfxGlow,
  gfxIsoBox,
  gfxIsoInset,
  gfxIsoShadow,
  gfxPoly,
  gfxShade,
  gfxWallHazard,
  gfxWallPt,
  tracePolygon,
  type XY,
} from './primitives';

/**
 * Both the box and the wall mappings use this height. If they differed, the details would no
 * longer fit the walls.
 */
const HALL_HEIGHT = 21;

/** The assembly hall, with a vehicle rolling through its bay while something is being built. */
export function drawBuilding_VEHICLE_FACTORY(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C }: BuildingLook,
): void {
  const { ctx } = surface;
  const t = clock.gameTime;
  const powered = e.powered && !e.constructing;
  const cx = sx + W / 2;
  const gy = sy + H - 9;
  const hw = 0.44 * W;
  const hd = 0.42 * hw;
  gfxIsoShadow(ctx, cx, gy + 4, hw + 5, hd + 3, 0.34);
  gfxIsoBox(ctx, cx, gy + 3, hw + 3, hd + 2, 4, '#5a5f64', '#303338', '#3e4247', 'rgba(255,255,255,0.12)');
  const shaded = gfxShade(C.base, 0.72);
  const hall = gfxIsoBox(ctx, cx, gy, 0.9 * hw, 0.9 * hd, HALL_HEIGHT, C.mid, shaded, C.base, 'rgba(255,255,255,0.20)');
  // The corners raised from the ground to the height of the roof.
  const [rN, rE, rS, rW] = [hall.up(hall.N), hall.up(hall.E), hall.up(hall.S), hall.up(hall.W)];
  drawRoof(ctx, rN, rE, rS, rW, C, powered);
  // Here u runs from the left corner to the front corner and v from the foot of the wall to its
  // top.
  const bay: Face = (u, v) => gfxWallPt(hall.W, hall.S, HALL_HEIGHT, u, v);
  drawBay(ctx, bay, e, powered, C);
  drawFrontWall(ctx, (u, v) => gfxWallPt(hall.S, hall.E, HALL_HEIGHT, u, v), C, powered);
  vfTracks(ctx, ...bay(0.5, 0), cx - 0.3 * hw, gy + 1.05 * hd);
  // The sine is positive for half of its cycle, so the two corner lights blink with equal times on
  // and off. Anything added after this line would be skipped without power and during the dark
  // half.
  if (!powered || Math.sin(4 * t) <= 0) return;
  gfxGlow(ctx, rW[0] + 3, rW[1] - 1, 1.1, 'rgba(255,80,60,0.95)');
  gfxGlow(ctx, rE[0] - 3, rE[1] - 1, 1.1, 'rgba(255,80,60,0.95)');
}

function drawRoof(ctx: Surface2D, N: XY, E: XY, S: XY, W: XY, C: BuildingPalette, powered: boolean): void {
  gfxPoly(ctx, [N, E, S, W], C.roof);
  gfxPoly(ctx, gfxIsoInset(N, E, S, W, 0.07), gfxShade(C.roof, 1.14));
  // Starts at the back corner and adds u of the edge to the right and v of the edge to the left.
  // The middle of the roof is at (0.5, 0.5), and (1, 1) is the front corner.
  const at = (u: number, v: number): XY => [
    N[0] + u * (E[0] - N[0]) + v * (W[0] - N[0]),
    N[1] + u * (E[1] - N[1]) + v * (W[1] - N[1]),
  ];
  for (const u of [0.2, 0.4, 0.6, 0.8]) seg(ctx, 'rgba(0,0,0,0.22)', 0.7, ...at(u, 0.05), ...at(u, 0.95));
  seg(ctx, 'rgba(255,255,255,0.08)', 0.7, ...at(0.04, 0.5), ...at(0.96, 0.5));
  // Drawn from the back to the front.
  vfStack(ctx, at(0.24, 0.34), 2.6, 10, powered, clock.gameTime, 1);
  vfRoofVent(ctx, at(0.5, 0.44), 3.2, 4.2);
  // The last argument shifts the smoke's phase, so the two stacks don't puff in step.
  vfStack(ctx, at(0.76, 0.34), 2.6, 10, powered, clock.gameTime, 3);
}

function fillPipe(
  ctx: Surface2D,
  x: number,
  y: number,
  r: number,
  h: number,
  shades: readonly [string, string, string],
) {
  // The shades vary across the pipe and not along it, which makes a flat rectangle look round.
  const round = ctx.createLinearGradient(x - r, 0, x + r, 0);
  round.addColorStop(0, shades[0]);
  round.addColorStop(0.45, shades[1]);
  round.addColorStop(1, shades[2]);
  box(ctx, round, x - r, y - h, 2 * r, h);
}

/** A metal vent on a roof. */
function vfRoofVent(ctx: Surface2D, [x, y]: XY, r: number, h: number): void {
  oval(ctx, 'rgba(0,0,0,0.25)', x + 1.4, y + 0.8, 1.2 * r, 0.6 * r);
  oval(ctx, '#3f454c', x, y, 1.12 * r, 0.56 * r);
  fillPipe(ctx, x, y, r, h, ['#99a1aa', '#757d87', '#4b5159']);
  oval(ctx, '#aab2bb', x, y - h, 1.3 * r, 0.65 * r);
  ctx.fillStyle = '#c3cad2';
  ctx.beginPath();
  ctx.ellipse(x, y - h - 0.5, 1.3 * r, 0.65 * r, 0, Math.PI, 2 * Math.PI);
  ctx.fill();
  oval(ctx, '#20242a', x, y - h, 0.72 * r, 0.36 * r);
}

/** An exhaust stack; it smokes while there is power. */
function vfStack(ctx: Surface2D, [x, y]: XY, r: number, h: number, powered: boolean, t: number, seed: number): void {
  oval(ctx, '#3f454c', x, y, 1.7 * r, 0.85 * r);
  fillPipe(ctx, x, y, r, h, ['#9aa2ab', '#767e88', '#4c525a']);
  box(ctx, '#5b626a', x - r, y - 0.55 * h, 2 * r, 1.2);
  oval(ctx, '#aab2bb', x, y - h, 1.25 * r, 0.62 * r);
  oval(ctx, '#20242a', x, y - h, 0.72 * r, 0.36 * r);
  if (!powered) return;
  ctx.save();
  ctx.globalCompositeOperation = 'lighter';
  // The alpha in force on entry is multiplied into each puff, so the smoke of a building drawn
  // faint is faint too. The restore brings back both this and the blend mode.
  const alpha = ctx.globalAlpha;
  for (let i = 0; i < 3; i++) {
    // The age of a puff from 0 to 1, wrapping round to start again. With t at 1 and a seed of 1
    // the three are at 0.67, 0.003 and 0.337. As it ages, a puff rises 11 px, widens from 1.8 to
    // 5.4 and fades to nothing.
    const f = (0.5 * t + i / 3 + 0.17 * seed) % 1;
    ctx.globalAlpha = alpha * 0.13 * (1 - f);
    const radius = 1.8 + 3.6 * f;
    oval(ctx, '#cfd8e0', x + 2 * Math.sin(0.9 * t + i + seed), y - h - 2 - 11 * f, radius, radius);
  }
  ctx.restore();
}

/** The bay's opening, as shares of its wall. */
const BAY = { u0: 0.16, u1: 0.84, v0: 0.08, v1: 0.72 };

function drawBay(ctx: Surface2D, wall: Face, e: Building, powered: boolean, C: BuildingPalette): void {
  const { u0, u1, v0, v1 } = BAY;
  const t = clock.gameTime;
  const opening = [wall(u0, v0), wall(u1, v0), wall(u1, v1), wall(u0, v1)];
  gfxPoly(ctx, opening, '#13161a');
  ctx.save();
  tracePolygon(ctx, opening);
  // Keeps the vehicle and the shutter inside the opening, so a vehicle near the edge is cut off as
  // if behind the wall.
  ctx.clip();
  if (powered) {
    const alpha = ctx.globalAlpha;
    ctx.globalAlpha = alpha * (0.2 + 0.12 * Math.sin(2.4 * t));
    gfxPoly(ctx, opening, C.acc);
    ctx.globalAlpha = alpha;
  }
  if (e.trainQueue.length > 0 && !e.constructing) {
    // The vehicle moves from 0.3 to 0.6 of the wall in about 2.4 units of gameTime, then starts
    // over. It is painted before the shutter, so a closed door hides it.
    vfChassis(ctx, C, ...wall(0.3 + 0.3 * ((0.42 * t) % 1), 0.18), 0.75);
  }
  drawShutter(ctx, wall, e.doorOpen || 0, C);
  ctx.restore();
  // The path is traced again because other shapes have replaced it, and a restore brings back the
  // clip but not the path. With the clip gone, the frame shows at its full width.
  tracePolygon(ctx, opening);
  ctx.strokeStyle = '#9aa1a9';
  ctx.lineWidth = 1.6;
  ctx.stroke();
  gfxWallHazard(ctx, wall, 0.11, 0.89, 0, 0.07, 10);
}

/** The shutter opens downwards, and its slats move closer together. */
function drawShutter(ctx: Surface2D, wall: Face, open: number, C: BuildingPalette): void {
  const { u0, u1, v0, v1 } = BAY;
  // The upper edge of what remains of the shutter. Closed gives 0.72, half open 0.4, and fully
  // open reaches v0, where nothing is left to draw.
  const top = v0 + (v1 - v0) * (1 - open);
  if (top <= v0) return;
  fillPanel(ctx, wall, u0, v0, u1, top, gfxShade(C.base, 1.28));
  for (let i = 1; i <= 6; i++) {
    // Six lines split the remaining height into seven, so the slats are about 0.09 of the wall
    // apart when closed and half that when half open.
    const v = v0 + ((top - v0) * i) / 7;
    seg(ctx, 'rgba(0,0,0,0.3)', 0.6, ...wall(u0, v), ...wall(u1, v));
  }
}

/** A small tracked vehicle; `y` is the upper edge of its tracks. */
function vfChassis(ctx: Surface2D, C: BuildingPalette, x: number, y: number, s: number): void {
  // Takes half the width at the top and at the bottom, and the two heights relative to `y`, all
  // before scaling. Negative heights lie above the tracks' upper edge, so the three calls stack
  // tracks, hull and turret.
  const trapeze = (top: number, bottom: number, y0: number, y1: number, fill: string) => {
    const corners: XY[] = [
      [x - top * s, y + y0 * s],
      [x + top * s, y + y0 * s],
      [x + bottom * s, y + y1 * s],
      [x - bottom * s, y + y1 * s],
    ];
    gfxPoly(ctx, corners, fill);
  };
  oval(ctx, 'rgba(0,0,0,0.28)', x + 2, y + 2.5 * s, 9 * s, 3.4 * s);
  trapeze(8, 6.5, 0, 3, '#2b2f35');
  trapeze(7, 6, -3.2, 0, C.mid);
  trapeze(3.4, 2.8, -6.2, -3.2, C.lite);
  seg(ctx, '#7f868e', 1.4 * s, x + 2 * s, y - 4.8 * s, x + 11 * s, y - 5.4 * s);
}

/** Vehicle tracks in front of the bay. */
function vfTracks(ctx: Surface2D, x0: number, y0: number, x1: number, y1: number): void {
  for (const d of [-2.2, 2.2]) seg(ctx, 'rgba(0,0,0,0.20)', 1.6, x0 + d, y0, x1 + d, y1);
}

function drawFrontWall(ctx: Surface2D, wall: Face, C: BuildingPalette, powered: boolean): void {
  const shade = (k: number) => gfxShade(C.base, k);
  fillPanel(ctx, wall, 0, 0.94, 1, 1, shade(1.22));
  fillPanel(ctx, wall, 0, 0, 1, 0.09, shade(0.72));
  for (const u of [0.2, 0.4, 0.6, 0.8]) seg(ctx, 'rgba(0,0,0,0.16)', 0.6, ...wall(u, 0.09), ...wall(u, 0.94));
  for (const [u0, u1] of [
    [0.08, 0.3],
    [0.7, 0.92],
  ] as const) {
    fillPanel(ctx, wall, u0, 0.42, u1, 0.76, shade(0.5));
    for (let i = 0; i < 4; i++) {
      // The four slats lie at 0.48 to 0.705, inside the dark window that spans 0.42 to 0.76.
      const v = 0.48 + 0.075 * i;
      seg(ctx, 'rgba(255,255,255,0.22)', 0.6, ...wall(u0 + 0.015, v), ...wall(u1 - 0.015, v));
    }
    fillPanel(ctx, wall, u0, 0.39, u1, 0.42, shade(1.15));
  }
  drawPipework(ctx, wall);
  fillPanel(ctx, wall, 0.44, 0.09, 0.55, 0.4, '#1d2128');
  fillPanel(ctx, wall, 0.44, 0.06, 0.55, 0.09, shade(1.3));
  fillPanel(ctx, wall, 0.36, 0.6, 0.46, 0.76, C.lite);
  fillPanel(ctx, wall, 0.36, 0.6, 0.46, 0.64, C.acc);
  if (!powered) return;
  for (const u of [0.2, 0.8]) {
    // The bracket sits at this point and the glow 1.2 px below it, so the lamp seems to hang from
    // the wall.
    const [x, y] = wall(u, 0.88);
    box(ctx, '#3f454c', x - 1, y - 0.8, 2, 1.2);
    gfxGlow(ctx, x, y + 1.2, 0.8, 'rgba(255,225,160,0.75)');
  }
}

function drawPipework(ctx: Surface2D, wall: Face): void {
  seg(ctx, '#5c636b', 1.2, ...wall(0.03, 0.86), ...wall(0.97, 0.86));
  // A thin lighter line slightly higher on the wall, which reads as light on the upper side of the
  // pipe.
  seg(ctx, '#858d96', 0.4, ...wall(0.03, 0.875), ...wall(0.97, 0.875));
  for (const u of [0.34, 0.62]) {
    seg(ctx, '#5c636b', 1, ...wall(u, 0.86), ...wall(u, 0.09));
    // Short cross strokes, 0.012 to either side, look like clamps that hold the upright pipes.
    for (const v of [0.3, 0.6]) seg(ctx, '#3f454c', 0.9, ...wall(u - 0.012, v), ...wall(u + 0.012, v));
  }
}
