/*
 * Paints the headquarters as an isometric block, from back to front: shadow, two visible walls,
 * roof, tower and flag, then the details on the walls. A wall is a function that turns a share
 * along it and a share down it into a pixel, so joints, windows and door are given as fractions
 * and follow the slope. The flag keeps its upper edge in two shared arrays, which must be filled
 * before any part of the cloth is traced.
 */
import type { Building } from '../../../match/world/entity';
import { clock } from '../../../match/world/state';
import { disc, line, seg } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { type Face, fillPanel, gfxPoly, tracePolygon, type XY } from './primitives';
import { rigLerp } from './rig';

/** The slope of an isometric diamond's edges. */
const SLOPE = 0.364;
const TOWER_HALF = 12;
const TOWER_HEIGHT = 16;

/** The headquarters with its flag. Neither damage nor power changes it. */
export function drawBuilding_COMMAND_CENTER(
  _e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, P }: BuildingLook,
): void {
  const { ctx } = surface;
  const cx = sx + W / 2;
  // Half the height of the roof's diamond: W = 88 gives 40 * 0.364 = 14.56, so the roof is 29.12
  // px from back to front corner.
  const a = (W / 2 - 4) * SLOPE;
  const drop = 0.34 * H;
  const T: XY = [cx, sy + 26];
  const L: XY = [sx + 4, sy + 26 + a];
  const R: XY = [sx + W - 4, sy + 26 + a];
  const B: XY = [cx, sy + 26 + 2 * a];
  // Both walls share the front corner: it is the end of the left one and the start of the right
  // one, so they meet without a gap.
  const left = wallUnder(L, B, drop);
  const right = wallUnder(B, R, drop);

  // The outline of the whole block, moved right and down. It is painted first, so that walls and
  // roof leave only a strip of it showing.
  const shadow = [left(0, 1), left(1, 1), right(1, 1), R, T, L].map(([x, y]): XY => [x + 7, y + 6]);
  gfxPoly(ctx, shadow, 'rgba(0,0,0,0.2)');
  fillPanel(ctx, left, 0, 0, 1, 1, C.mid);
  fillPanel(ctx, right, 0, 0, 1, 1, C.dark);
  for (const wall of [left, right]) drawCourses(ctx, wall);
  gfxPoly(ctx, [T, R, B, L], C.lite);
  drawRoofPanels(ctx, T, R, B, L);
  const top = drawTower(ctx, cx, (T[1] + B[1]) / 2, C);
  drawFlag(ctx, top, C);
  drawWindows(ctx, left, right, C);
  drawBlastDoor(ctx, left);
  ctx.font = 'bold 8px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillStyle = C.acc;
  // The sign sits between the door, which ends at 0.7 of the wall, and the front corner.
  ctx.fillText(P ? '★' : '☠', ...left(0.85, 0.75));
  seg(ctx, 'rgba(255,255,255,0.2)', 0.8, ...L, ...B);
  line(ctx, 'rgba(0,0,0,0.2)', 0.8, ...left(0, 1), ...left(1, 1), ...right(1, 1));
}

/**
 * Only y depends on v, so upright lines stay upright while level ones follow the slope. From (4,
 * 40) to (44, 54.56) with a drop of 30, the point (0.5, 0.5) is (24, 62.28).
 */
function wallUnder([x0, y0]: XY, [x1, y1]: XY, drop: number): Face {
  return (u, v) => [x0 + (x1 - x0) * u, y0 + (y1 - y0) * u + drop * v];
}

/** The joints between armour plates: four across and one down the middle. */
function drawCourses(ctx: Surface2D, wall: Face): void {
  for (let i = 1; i <= 4; i++) seg(ctx, 'rgba(0,0,0,0.12)', 0.5, ...wall(0, i / 5), ...wall(1, i / 5));
  seg(ctx, 'rgba(0,0,0,0.12)', 0.5, ...wall(0.5, 0), ...wall(0.5, 1));
}

function drawRoofPanels(ctx: Surface2D, T: XY, R: XY, B: XY, L: XY): void {
  seg(ctx, 'rgba(0,0,0,0.08)', 0.5, ...T, ...B);
  seg(ctx, 'rgba(0,0,0,0.08)', 0.5, ...L, ...R);
  // Points at equal shares of opposite edges are joined, so the lines run parallel to the other
  // two edges and divide the roof into three by three panels.
  for (const k of [1 / 3, 2 / 3]) {
    seg(ctx, 'rgba(0,0,0,0.14)', 0.6, ...rigLerp(T, R, k), ...rigLerp(L, B, k));
    seg(ctx, 'rgba(0,0,0,0.14)', 0.6, ...rigLerp(T, L, k), ...rigLerp(R, B, k));
  }
}

/** The command tower in the middle of the roof; returns the middle of its top. */
function drawTower(ctx: Surface2D, cx: number, gy: number, C: BuildingPalette): XY {
  const depth = TOWER_HALF * SLOPE;
  // The top lies one tower height above the given ground point; walls of the same height bring the
  // foot back down to it.
  const y = gy - TOWER_HEIGHT;
  const L: XY = [cx - TOWER_HALF, y];
  const B: XY = [cx, y + depth];
  const R: XY = [cx + TOWER_HALF, y];
  const T: XY = [cx, y - depth];
  const left = wallUnder(L, B, TOWER_HEIGHT);
  const right = wallUnder(B, R, TOWER_HEIGHT);
  fillPanel(ctx, left, 0, 0, 1, 1, C.mid);
  fillPanel(ctx, right, 0, 0, 1, 1, C.dark);
  gfxPoly(ctx, [T, R, B, L], C.base);
  seg(ctx, 'rgba(255,255,255,0.08)', 0.5, ...T, ...B);
  seg(ctx, 'rgba(255,255,255,0.08)', 0.5, ...L, ...R);
  fillPanel(ctx, left, 0.08, 0.18, 0.45, 0.6, C.win);
  fillPanel(ctx, left, 0.55, 0.18, 0.92, 0.6, C.win);
  seg(ctx, C.mid, 0.8, ...left(0.5, 0.18), ...left(0.5, 0.6));
  seg(ctx, C.mid, 0.5, ...left(0.08, 0.39), ...left(0.92, 0.39));
  fillPanel(ctx, right, 0.08, 0.18, 0.92, 0.6, 'rgba(170,221,255,0.45)');
  // A dark veil over the same glass puts this side in shade.
  fillPanel(ctx, right, 0.08, 0.18, 0.92, 0.6, 'rgba(0,0,0,0.12)');
  line(ctx, 'rgba(255,255,255,0.2)', 0.6, ...L, ...T, ...R);
  return [cx, y];
}

function drawWindows(ctx: Surface2D, left: Face, right: Face, C: BuildingPalette): void {
  for (const u of [0.08, 0.36, 0.64]) {
    fillPanel(ctx, left, u, 0.15, u + 0.22, 0.5, C.win);
    tracePolygon(ctx, [left(u, 0.15), left(u + 0.22, 0.15), left(u + 0.22, 0.5), left(u, 0.5)]);
    ctx.strokeStyle = 'rgba(0,0,0,0.2)';
    ctx.lineWidth = 0.5;
    ctx.stroke();
    seg(ctx, 'rgba(0,0,0,0.2)', 0.5, ...left(u, 0.33), ...left(u + 0.22, 0.33));
  }
  for (const [u0, u1] of [
    [0.08, 0.45],
    [0.55, 0.92],
  ] as const) {
    fillPanel(ctx, right, u0, 0.15, u1, 0.5, 'rgba(170,221,255,0.35)');
    fillPanel(ctx, right, u0, 0.15, u1, 0.5, 'rgba(0,0,0,0.1)');
  }
}

/**
 * The frame goes first and the two leaves are set into it, leaving a narrow gap that the seam runs
 * through. The sill comes last and covers the frame's lower edge.
 */
function drawBlastDoor(ctx: Surface2D, wall: Face): void {
  fillPanel(ctx, wall, 0.3, 0.58, 0.7, 0.97, '#2a2a2a');
  fillPanel(ctx, wall, 0.32, 0.6, 0.49, 0.95, '#3a3a3a');
  fillPanel(ctx, wall, 0.51, 0.6, 0.68, 0.95, '#353535');
  seg(ctx, '#222', 0.8, ...wall(0.5, 0.6), ...wall(0.5, 0.95));
  for (const v of [0.7, 0.84]) seg(ctx, '#4a4a4a', 0.8, ...wall(0.33, v), ...wall(0.67, v));
  fillPanel(ctx, wall, 0.3, 0.95, 0.7, 1, '#4a4a4a');
}

// ---------------------------------------------------------------- the flag

const POLE = 14;
/**
 * Each segment is 1 px wide, so this is also the cloth's length. The arrays hold one more point
 * than there are segments.
 */
const SEGMENTS = 12;
const CLOTH_HEIGHT = 7;
/** The light stripe's share of the cloth's height. */
const STRIPE = 0.42;

/** The cloth's upper edge, filled anew by every flag. */
const flagBufX = new Float32Array(SEGMENTS + 1);
const flagBufTopY = new Float32Array(SEGMENTS + 1);

function drawFlag(ctx: Surface2D, [x, y]: XY, C: BuildingPalette): void {
  const top = y - POLE;
  seg(ctx, '#999', 0.8, x, y, x, top);
  disc(ctx, '#ccc', x, top, 0.9);
  for (let i = 0; i <= SEGMENTS; i++) {
    flagBufX[i] = x + 1 + i;
    flagBufTopY[i] = top + 1 + wave(i / SEGMENTS);
  }
  traceCloth(ctx, 0, SEGMENTS, CLOTH_HEIGHT);
  ctx.fillStyle = C.base;
  ctx.fill();
  // The stripe reuses the same upper edge with less height, 0.42 * 7 = 2.94 px, and so waves along
  // with the cloth.
  traceCloth(ctx, 0, SEGMENTS, STRIPE * CLOTH_HEIGHT);
  ctx.fillStyle = C.lite;
  ctx.fill();
  shadeFolds(ctx);
  // The path still holds the last strip of the folds, so the whole cloth has to be traced again
  // for its outline.
  traceCloth(ctx, 0, SEGMENTS, CLOTH_HEIGHT);
  ctx.strokeStyle = 'rgba(0,0,0,0.25)';
  ctx.lineWidth = 0.3;
  ctx.stroke();
}

/** The cloth is still at the pole and swings more toward its free end, in waves that run outward. */
function wave(x: number): number {
  const t = clock.gameTime;
  // The swing grows with the square of the distance: 0 at the pole, 0.7 px halfway, 2.8 px at the
  // free end. The three weights add up to 1, so the sum never exceeds that.
  const reach = 2.8 * x * x;
  return (
    0.6 * reach * Math.sin(2.5 * t - 4 * x) +
    0.25 * reach * Math.sin(4.2 * t - 6.5 * x + 1.2) +
    0.15 * reach * x * Math.sin(7 * t - 9 * x + 0.7)
  );
}

/**
 * Runs along the upper edge and back along the lower one, which is the same edge shifted down by
 * the height. Both end points are included, so i to i + 1 gives a single strip.
 */
function traceCloth(ctx: Surface2D, from: number, to: number, height: number): void {
  ctx.beginPath();
  for (let i = from; i <= to; i++) ctx.lineTo(flagBufX[i], flagBufTopY[i]);
  for (let i = to; i >= from; i--) ctx.lineTo(flagBufX[i], flagBufTopY[i] + height);
  ctx.closePath();
}

function shadeFolds(ctx: Surface2D): void {
  for (let i = 0; i < SEGMENTS; i++) {
    const middle = (i + 0.5) / SEGMENTS;
    // The slope of the cloth, measured across 0.1 of its length. Where it falls toward the free
    // end it is darkened, where it rises it is lightened: a difference of 0.1 px gives black at
    // 0.12, one of -0.2 px gives white capped at 0.12.
    const shade = (0.12 * (wave(middle + 0.05) - wave(middle - 0.05))) / 0.1;
    traceCloth(ctx, i, i + 1, CLOTH_HEIGHT);
    ctx.fillStyle = shade > 0 ? `rgba(0,0,0,${Math.min(shade, 0.2)})` : `rgba(255,255,255,${Math.min(-shade, 0.12)})`;
    ctx.fill();
  }
}
