import type { Building } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { disc, line, oval, seg } from '../brush';
import { getCachedGradient } from '../gradients';
import { spritesEnabled } from '../sprites/decoding';
import { barracksFrames, barracksSprites } from '../sprites/sets';
import { drawTintedSprite } from '../sprites/tinted';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, SpritePicture, Surface2D } from '../types';
import { type Face, fillPanel, gfxPoly, type XY } from './primitives';

/** The slope of an isometric diamond's edges. */
const SLOPE = 0.364;

export function drawBuilding_BARRACKS(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const frames = barracksSprites.loaded && spritesEnabled('buildings') ? barracksFrames.anim : null;
  if (frames?.length) drawPicture(ctx, frames, e, sx, sy, W, H);
  else drawBlock(ctx, e.doorOpen || 0, sx, sy, W, C, alpha);
  ctx.globalAlpha = alpha;
}

function drawPicture(
  ctx: Surface2D,
  frames: readonly SpritePicture[],
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
): void {
  const frame = frames[Math.floor(8 * clock.gameTime) % frames.length];
  ctx.save();
  ctx.translate(sx + W / 2 + 2, sy + H / 2 + 4);
  ctx.fillStyle = getCachedGradient('brk_sh', () => {
    const soft = ctx.createRadialGradient(0, 0, 8, 0, 0, 44);
    soft.addColorStop(0, 'rgba(0,0,0,0.35)');
    soft.addColorStop(1, 'rgba(0,0,0,0)');
    return soft;
  });
  ctx.fillRect(-50, -36, 100, 88);
  ctx.restore();
  drawTintedSprite(ctx, frame, sx + W / 2 - 40, sy + H / 2 - 44, 80, 80, e.side);
}

function drawBlock(
  ctx: Surface2D,
  door: number,
  sx: number,
  sy: number,
  W: number,
  C: BuildingPalette,
  alpha: number,
): void {
  const diamond = (inset: number, top: number): { T: XY; L: XY; R: XY; B: XY } => {
    const half = (W / 2 - inset) * SLOPE;
    const cx = sx + W / 2;
    return {
      T: [cx, sy + top],
      L: [sx + inset, sy + top + half],
      R: [sx + W - inset, sy + top + half],
      B: [cx, sy + top + 2 * half],
    };
  };
  // The walls widen towards the foot, and the roof overhangs.
  const tops = diamond(9, 8);
  const feet = diamond(2, 36);
  const roof = diamond(6, 6);
  const left = faceBetween(tops.L, tops.B, feet.L, feet.B);
  const right = faceBetween(tops.B, tops.R, feet.B, feet.R);

  const shifted = ([x, y]: XY, dx: number, dy: number): XY => [x + dx, y + dy];
  const front = [feet.L, feet.B, feet.R].map((corner) => shifted(corner, 6, 5));
  const back = [feet.R, feet.T, feet.L].map((corner) => shifted(corner, 6, -10));
  gfxPoly(ctx, [...front, ...back], 'rgba(0,0,0,0.18)');
  fillPanel(ctx, left, 0, 0, 1, 1, C.mid);
  fillPanel(ctx, right, 0, 0, 1, 1, C.dark);
  drawCourses(ctx, left, right);
  gfxPoly(ctx, [roof.L, roof.B, tops.B, tops.L], 'rgba(0,0,0,0.2)');
  gfxPoly(ctx, [roof.B, roof.R, tops.R, tops.B], 'rgba(0,0,0,0.2)');
  drawRoof(ctx, roof, C);
  drawLeftWindows(ctx, left, C, alpha);
  drawDoor(ctx, left, door, C, alpha);
  drawRightWall(ctx, right, alpha);
  line(ctx, '#1a1a1a', 1, ...feet.L, ...feet.B, ...feet.R);
}

function faceBetween(a: XY, b: XY, c: XY, d: XY): Face {
  return (u, v) => {
    const x0 = a[0] + (b[0] - a[0]) * u;
    const y0 = a[1] + (b[1] - a[1]) * u;
    return [x0 + (c[0] + (d[0] - c[0]) * u - x0) * v, y0 + (c[1] + (d[1] - c[1]) * u - y0) * v];
  };
}

function drawCourses(ctx: Surface2D, left: Face, right: Face): void {
  for (let i = 1; i <= 4; i++) {
    for (const face of [left, right]) seg(ctx, 'rgba(0,0,0,0.12)', 0.5, ...face(0, i / 5), ...face(1, i / 5));
  }
  for (const u of [0.25, 0.5, 0.75]) seg(ctx, 'rgba(0,0,0,0.08)', 0.5, ...left(u, 0), ...left(u, 1));
  seg(ctx, 'rgba(255,255,255,0.2)', 0.6, ...left(0, 0), ...left(1, 0));
}

function drawRoof(ctx: Surface2D, { T, L, R, B }: Record<'T' | 'L' | 'R' | 'B', XY>, C: BuildingPalette): void {
  const deeper = ([x, y]: XY): XY => [x, y + 2.5];
  gfxPoly(ctx, [T, R, B, L], C.roof);
  gfxPoly(ctx, [L, B, deeper(B), deeper(L)], '#0f1a28');
  gfxPoly(ctx, [B, R, deeper(R), deeper(B)], '#0a1320');
  const roof = faceBetween(T, R, L, B);
  seg(ctx, 'rgba(255,255,255,0.06)', 0.5, ...T, ...B);
  seg(ctx, 'rgba(255,255,255,0.06)', 0.5, ...L, ...R);
  for (const u of [1 / 3, 2 / 3]) seg(ctx, 'rgba(0,0,0,0.3)', 0.6, ...roof(u, 0), ...roof(u, 1));
  drawVent(ctx, roof);
}

const VENT_HEIGHT = 4;

function drawVent(ctx: Surface2D, roof: Face): void {
  const up = ([x, y]: XY): XY => [x, y - VENT_HEIGHT];
  const back = roof(0.18, 0.3);
  const right = roof(0.48, 0.3);
  const front = roof(0.48, 0.6);
  const left = roof(0.18, 0.6);
  const nearLeft = faceBetween(up(left), up(front), left, front);
  const nearRight = faceBetween(up(front), up(right), front, right);
  fillPanel(ctx, nearLeft, 0, 0, 1, 1, '#3a3a3a');
  fillPanel(ctx, nearRight, 0, 0, 1, 1, '#2a2a2a');
  for (const v of [0.25, 0.5, 0.75]) {
    seg(ctx, 'rgba(0,0,0,0.3)', 0.4, ...nearLeft(0.1, v), ...nearLeft(0.9, v));
    seg(ctx, 'rgba(0,0,0,0.3)', 0.4, ...nearRight(0.1, v), ...nearRight(0.9, v));
  }
  const top = [up(back), up(right), up(front), up(left)];
  gfxPoly(ctx, top, '#444');
  ctx.strokeStyle = '#555';
  ctx.lineWidth = 0.5;
  ctx.stroke();
  line(ctx, 'rgba(255,255,255,0.2)', 0.5, ...up(left), ...up(back), ...up(right));
  drawSmoke(ctx, (back[0] + front[0]) / 2, (back[1] + front[1]) / 2 - VENT_HEIGHT);
}

/** Five puffs, each invisible for a quarter of its cycle. */
function drawSmoke(ctx: Surface2D, x: number, y: number): void {
  const t = clock.gameTime;
  for (let i = 0; i < 5; i++) {
    const phase = (0.5 * t + 0.4 * i) % 2;
    if (phase > 1.5) continue;
    const q = phase / 1.5;
    const sway = 1.5 * q * Math.sin(2.5 * t + 1.7 * i);
    disc(ctx, `rgba(180,190,200,${0.18 * (1 - q)})`, x + sway - 1.5 * q, y - 10 * q, 0.8 + 2 * q);
  }
}

function flicker(fast: number, slow: number, shift = 0, slowShift = 0): number {
  const t = clock.gameTime;
  return 0.85 + 0.08 * Math.sin(fast * t + shift) + 0.04 * Math.sin(slow * t + slowShift);
}

function drawLeftWindows(ctx: Surface2D, wall: Face, C: BuildingPalette, alpha: number): void {
  const panes = [
    [0.08, 0.3, flicker(1.8, 4.3)],
    [0.38, 0.62, flicker(2.1, 3.7, 1, 0.5)],
    [0.7, 0.92, flicker(1.5, 5, 2, 1.3)],
  ] as const;
  for (const [u0, u1, light] of panes) {
    ctx.globalAlpha = alpha * light;
    fillPanel(ctx, wall, u0, 0.2, u1, 0.35, C.win);
    fillPanel(ctx, wall, u0, 0.2, u1, 0.24, 'rgba(255,255,255,0.2)');
    ctx.globalAlpha = alpha;
    for (const v of [0.2, 0.35]) seg(ctx, 'rgba(0,0,0,0.3)', 0.5, ...wall(u0, v), ...wall(u1, v));
    disc(ctx, `rgba(170,200,255,${0.06 * light})`, ...wall((u0 + u1) / 2, 0.38), 3);
  }
}

// ---------------------------------------------------------------- the door

/** How far each half of the door slides, as a share of the wall. */
const SLIDE = 0.2;

function drawDoor(ctx: Surface2D, wall: Face, open: number, C: BuildingPalette, alpha: number): void {
  if (open > 0.05) drawInterior(ctx, wall, open);
  const s = SLIDE * open;
  fillPanel(ctx, wall, 0.3 - s, 0.5, 0.5 - s, 0.96, '#3a3a3a');
  fillPanel(ctx, wall, 0.5 + s, 0.5, 0.7 + s, 0.96, '#353535');
  if (open < 0.3) seg(ctx, '#111', 0.5 * (1 - 3 * open), ...wall(0.5, 0.5), ...wall(0.5, 0.96));
  ctx.globalAlpha = alpha * Math.max(0, 1 - 1.5 * open);
  for (const v of [0.66, 0.8]) {
    seg(ctx, '#4a4a4a', 0.6, ...wall(0.33 - s, v), ...wall(0.5 - s, v));
    seg(ctx, '#4a4a4a', 0.6, ...wall(0.5 + s, v), ...wall(0.67 + s, v));
  }
  ctx.globalAlpha = alpha;
  fillPanel(ctx, wall, 0.3, 0.48, 0.7, 0.5, '#2a2a2a');
  fillPanel(ctx, wall, 0.3, 0.96, 0.7, 1, '#4a4a4a');
  fillPanel(ctx, wall, 0.3, 0.45, 0.7, 0.48, C.acc);
  fillPanel(ctx, wall, 0.3, 0.45, 0.7, 0.48, 'rgba(0,0,0,0.2)');
  drawWarningLight(ctx, wall, open);
  if (open > 0.15) spillLight(ctx, wall, open);
}

function drawInterior(ctx: Surface2D, wall: Face, open: number): void {
  fillPanel(ctx, wall, 0.3, 0.5, 0.7, 0.98, `rgba(40,60,90,${0.3 + 0.4 * open})`);
  const uprights = [
    [0.34, 0.4, 0.56, 0.92],
    [0.54, 0.58, 0.56, 0.92],
    [0.44, 0.48, 0.6, 0.9],
    [0.62, 0.66, 0.6, 0.9],
  ] as const;
  for (const [u0, u1, v0, v1] of uprights) fillPanel(ctx, wall, u0, v0, u1, v1, `rgba(20,30,50,${0.35 * open})`);
  const [x, y] = wall(0.5, 0.52);
  disc(ctx, `rgba(200,220,255,${0.18 * open})`, x, y, 2);
  disc(ctx, `rgba(200,220,255,${0.07 * open})`, x, y, 5);
}

/** The light blinks while the door is open and pulses slowly the rest of the time. */
function drawWarningLight(ctx: Surface2D, wall: Face, open: number): void {
  const t = clock.gameTime;
  const level = open > 0.1 ? (Math.sin(6 * t) + 1) / 2 : 0.15 * (Math.sin(1.5 * t) + 1);
  const [x, y] = wall(0.5, 0.43);
  disc(ctx, `rgba(255,${Math.floor(80 + 70 * level)},0,${0.3 + 0.7 * level})`, x, y, 1);
  disc(ctx, `rgba(255,${Math.floor(100 + 50 * level)},0,${0.18 * level})`, x, y, 3.5);
}

function spillLight(ctx: Surface2D, wall: Face, open: number): void {
  const [x, y] = wall(0.5, 1.05);
  oval(ctx, `rgba(150,180,220,${0.1 * open})`, x, y + 2, 6 * open, 2 * open, -0.3);
}

function drawRightWall(ctx: Surface2D, wall: Face, alpha: number): void {
  const light = flicker(1.9, 0, 0.7);
  for (const [u0, u1] of [
    [0.08, 0.45],
    [0.55, 0.92],
  ] as const) {
    ctx.globalAlpha = alpha * 0.6 * light;
    fillPanel(ctx, wall, u0, 0.2, u1, 0.33, 'rgba(170,221,255,0.5)');
    ctx.globalAlpha = alpha;
    fillPanel(ctx, wall, u0, 0.2, u1, 0.33, 'rgba(0,0,0,0.1)');
  }
  fillPanel(ctx, wall, 0.15, 0.55, 0.85, 0.75, 'rgba(0,0,0,0.18)');
  for (let i = 0; i < 5; i++) {
    const v = 0.57 + 0.04 * i;
    seg(ctx, 'rgba(140,150,160,0.3)', 0.5, ...wall(0.18, v), ...wall(0.82, v));
  }
}
