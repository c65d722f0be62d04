import type { Building } from '../../../match/world/entity';
import { T_BRIDGE, T_WATER } from '../../../match/world/match-setup';
import { clock } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';
import { box, disc, fillOval, seg } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import { gfxPoly, type XY } from './primitives';

/*
 * A shipyard at the water's edge. Places are given in design units: x runs to the screen's lower right, y to its lower
 * left, z straight up.
 */

/** On the screen: the slope of the x and y axes, px per unit, and the drawing's bounds in units. */
const ND = { iso: 0.364, s: 1.45, x0: -18, x1: 46, y0: -18.36, y1: 22.384 };

/** The colours of a wreck, the same for every side. */
const ASH = { base: '#3b3b39', mid: '#2f2f2d', dark: '#232322' };
type DockPalette = Pick<BuildingPalette, 'base' | 'mid' | 'dark'>;

interface NavalDockArtOptions {
  anim: boolean;
  wrecked: boolean;
  /** Share of the hit points lost, 0 while the dock looks whole. */
  damage: number;
  seed: number;
}

/** The drawn ship points to the lower right, or to the upper left if `isAway`; `isMirrored` swaps left and right. */
const yard = { isAway: false, isMirrored: false };

/** The corner toward the water, which the ship faces: 0 lower right, 1 lower left, 2 upper right, 3 upper left. */
export function dockCorner({ def, tx, ty }: Building): number {
  const { w, h } = def;
  let toTheRight = 0;
  let below = 0;
  for (let y = ty; y < ty + h; y++) toTheRight += waterAt(tx + w, y) - waterAt(tx - 1, y);
  for (let x = tx; x < tx + w; x++) below += waterAt(x, ty + h) - waterAt(x, ty - 1);
  return (toTheRight < 0 ? 1 : 0) + (below < 0 ? 2 : 0);
}

function waterAt(tx: number, ty: number): number {
  const tile = getTile(tx, ty);
  return tile === T_WATER || tile === T_BRIDGE ? 1 : 0;
}

/** The dock in its place on the map. */
export function drawBuilding_NAVAL_DOCK(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C }: BuildingLook,
): void {
  const { ctx } = surface;
  const { s, x0, x1, y0, y1 } = ND;
  const corner = dockCorner(e);
  yard.isAway = corner >= 2;
  // With `isAway`, the ship is on the left even without mirroring.
  yard.isMirrored = (corner % 2 === 1) !== yard.isAway;
  const cx = sx + (W - (x1 - x0) * s) / 2 - x0 * s;
  const cy = sy + (H - (y1 - y0) * s) / 2 - y0 * s;
  const isHurt = !e.constructing && !e.dead && e.hp < 0.6 * e.maxHp;
  ctx.save();
  if (yard.isMirrored) ctx.transform(-1, 0, 0, 1, 2 * sx + W, 0);
  drawNavalDock(ctx, cx, cy, s, C, clock.gameTime, {
    anim: e.powered && !e.constructing && !e.dead,
    wrecked: e.dead,
    damage: isHurt ? 1 - e.hp / e.maxHp : 0,
    seed: (Math.imul(e.id, 2654435761) ^ Math.imul(Math.floor(e.x), 40503)) >>> 0,
  });
  ctx.restore();
}

/** Draws the whole yard. Its design origin lies at (cx, cy), `s` is the px for each unit, `t` the clock in seconds. */
function drawNavalDock(
  ctx: Surface2D,
  cx: number,
  cy: number,
  s: number,
  C: BuildingPalette,
  t: number,
  { anim, wrecked, damage, seed }: NavalDockArtOptions,
): void {
  const moves = anim && !wrecked;
  const palette = wrecked ? ASH : C;
  ctx.save();
  ctx.translate(cx, cy);
  ctx.scale(s, s);
  ctx.lineCap = 'butt';
  drawQuay(ctx);
  drawSlipway(ctx);
  // What lies farther up on the screen is drawn first.
  if (!yard.isAway) drawOffice(ctx, wrecked ? 7 : 13, palette);
  drawHull(ctx, palette, t, !wrecked, moves);
  if (wrecked) drawFallenCrane(ctx);
  else drawCrane(ctx, C, t, moves);
  if (yard.isAway) drawOffice(ctx, wrecked ? 7 : 13, palette);
  drawBollards(ctx);
  if (wrecked) drawScorch(ctx, seed, 7, 0.5);
  else if (damage > 0) drawScorch(ctx, seed, 2 + Math.floor(4 * damage), 0.18 + 0.22 * damage);
  ctx.restore();
}

function iso(x: number, y: number, z = 0): XY {
  const along = yard.isAway ? QUAY_ENDS - x : x;
  return [along - y, (along + y) * ND.iso - z];
}

/** The quay reaches from x = −4 to x = 42. Subtracting x from the sum of both turns the dock around. */
const QUAY_ENDS = 42 - 4;

function drawQuay(ctx: Surface2D): void {
  gfxPoly(ctx, [iso(-4, -4), iso(42, -4), iso(42, 14), iso(-4, 14)], '#575754');
  gfxPoly(ctx, [iso(-4, 14), iso(42, 14), iso(42, 14, -2), iso(-4, 14, -2)], '#3e3e3c');
  for (let i = 0; i <= 5; i++) seg(ctx, 'rgba(0,0,0,0.10)', 0.4, ...iso(-4 + 9.2 * i, -4), ...iso(-4 + 9.2 * i, 14));
  for (let f = 0; f <= 5; f++) {
    const [x, y] = iso(2 + 7 * f, 14);
    box(ctx, '#22262b', x - 1.6, y - 1.2, 3.2, 2.6);
    box(ctx, '#33383e', x - 1.6, y - 1.2, 3.2, 0.9);
  }
}

/** The slipway runs a little way into the water. */
function drawSlipway(ctx: Surface2D): void {
  gfxPoly(ctx, [iso(10, -2), iso(34, -2), iso(34, 15), iso(10, 15)], '#4a4a47');
  for (const y of [1, 11]) seg(ctx, 'rgba(0,0,0,0.22)', 0.6, ...iso(10, y), ...iso(34, y));
}

function drawOffice(ctx: Surface2D, h: number, C: DockPalette): void {
  const [y0, y1] = [-2, 12];
  const [x0, x1] = yard.isAway ? [9, -2] : [-2, 9];
  const [frontColour, sideColour] = yard.isMirrored ? [C.dark, C.mid] : [C.mid, C.dark];
  const [back, right, front, left] = [iso(x0, y0, h), iso(x1, y0, h), iso(x1, y1, h), iso(x0, y1, h)];
  gfxPoly(ctx, [left, front, iso(x1, y1), iso(x0, y1)], frontColour);
  gfxPoly(ctx, [front, right, iso(x1, y0), iso(x1, y1)], sideColour);
  gfxPoly(ctx, [back, right, front, left], C.base);
  seg(ctx, 'rgba(0,0,0,0.10)', 0.4, ...back, ...front);
  seg(ctx, 'rgba(255,255,255,0.06)', 0.4, ...left, ...right);
}

/** The ship being built: its start and length along x, the y of its middle, its deck's height, and its segments. */
const HULL = { x0: 13, length: 20, y: 6, deck: 5.5, stations: 8 };

/** Half the hull's width at `u`, 0 to 1 along the ship; both ends are narrow. */
function beamAt(u: number): number {
  return 5.2 * Math.sin(Math.PI * u) + 1.2;
}

function drawHull(ctx: Surface2D, C: DockPalette, t: number, frames: boolean, moves: boolean): void {
  const { x0, length, y, deck, stations } = HULL;
  const edge = (side: -1 | 1, z: number): XY[] =>
    Array.from({ length: stations + 1 }, (_, i) => {
      const u = i / stations;
      return iso(x0 + length * u, y + side * beamAt(u), z);
    });
  const port = edge(-1, deck);
  const starboard = edge(1, deck);
  gfxPoly(ctx, [...port, ...edge(-1, 0).reverse()], '#4b5259');
  gfxPoly(ctx, [...starboard, ...edge(1, 0).reverse()], '#3a4046');
  gfxPoly(ctx, [...port, ...starboard.reverse()], C.mid);
  if (frames) {
    for (let n = 0; n <= 4; n++) {
      const u = 0.06 + 0.09 * n;
      const x = x0 + length * u;
      seg(ctx, 'rgba(0,0,0,0.35)', 0.6, ...iso(x, y - beamAt(u), deck), ...iso(x, y + beamAt(u), deck));
    }
  }
  // Sparks of welding.
  if (!moves || Math.sin(9 * t) <= 0.72) return;
  const spark = iso(x0 + 0.3 * length, y - 3, 6);
  disc(ctx, 'rgba(255,240,190,0.95)', ...spark, 1.5);
  disc(ctx, 'rgba(255,200,90,0.35)', ...spark, 3.6);
}

/** The crane over the ship: its ends along x, the y of its middle, near legs and far legs, and its height. */
const CRANE = { x0: 11, x1: 35, y: 6, near: 13, far: -1, height: 20 };

function drawCrane(ctx: Surface2D, C: BuildingPalette, t: number, moves: boolean): void {
  const { x0, x1, y, near, far, height } = CRANE;
  for (const x of [x0, x1]) {
    for (const side of [far, near]) {
      const foot = iso(x, side);
      const top = iso(x, side, height);
      seg(ctx, '#6d747c', 2.2, ...foot, ...top);
      seg(ctx, '#3c4147', 0.8, foot[0] + 1, foot[1], top[0] + 1, top[1]);
    }
  }
  for (const side of [far, near]) {
    seg(ctx, '#7d848c', 2.6, ...iso(x0, side, height), ...iso(x1, side, height));
    for (let u = 0.1; u < 0.95; u += 0.14) {
      const from = iso(x0 + (x1 - x0) * u, side, height);
      const to = iso(x0 + (x1 - x0) * (u + 0.07), side, height - 2.4);
      seg(ctx, 'rgba(0,0,0,0.28)', 0.5, ...from, ...to);
    }
  }
  const beam = height + 2;
  gfxPoly(ctx, [iso(x0, far, beam), iso(x1, far, beam), iso(x1, near, beam), iso(x0, near, beam)], C.base);
  seg(ctx, 'rgba(255,255,255,0.14)', 0.5, ...iso(x0, far, beam), ...iso(x1, far, beam));
  const along = moves ? 0.5 + 0.34 * Math.sin(0.7 * t) : 0.42;
  const hang = moves ? 8 + 4 * Math.sin(0.55 * t + 1) : 10;
  drawCarriage(ctx, iso(x0 + (x1 - x0) * along, y, height + 1), hang);
}

function drawCarriage(ctx: Surface2D, [x, y]: XY, hang: number): void {
  box(ctx, '#4a5058', x - 3, y - 2.4, 6, 3.2);
  box(ctx, '#5d646d', x - 3, y - 2.4, 6, 1.1);
  seg(ctx, '#9aa2ab', 0.6, x, y + 0.8, x, y + hang);
  box(ctx, '#8b939c', x - 1.4, y + hang - 0.6, 2.8, 2.2);
}

/** What is left of the crane's legs: x and y, the share of their height that still stands, and how far they lean. */
const STUMPS = [
  [11, -1, 0.58, 1.6],
  [11, 13, 0.3, -1.1],
  [35, -1, 0.16, 0.6],
  [35, 13, 0.44, -1.8],
] as const;

function drawFallenCrane(ctx: Surface2D): void {
  const { height } = CRANE;
  for (const [x, y, share, lean] of STUMPS) seg(ctx, '#4c5157', 2.2, ...iso(x, y), ...iso(x + lean, y, share * height));
  seg(ctx, '#585f66', 2.6, ...iso(12, 0, 0.58 * height), ...iso(31, 11, 1.2));
  seg(ctx, '#454b51', 2.2, ...iso(14, 15, 0.6), ...iso(28, 16, 0.6));
}

function drawBollards(ctx: Surface2D): void {
  for (let b = 0; b < 3; b++) {
    const [x, y] = iso(4 + 6 * b, 12);
    box(ctx, '#6a6a66', x - 1, y - 2.4, 2, 2.4);
    box(ctx, '#8a8a85', x - 1.4, y - 2.9, 2.8, 0.8);
  }
}

/** Burn marks; `seed` keeps them in the same places in every frame. */
function drawScorch(ctx: Surface2D, seed: number, count: number, strength: number): void {
  ctx.fillStyle = `rgba(20,16,12,${strength.toFixed(2)})`;
  for (let i = 0; i < count; i++) {
    const h = Math.imul(Math.imul(seed || 1, i + 1), 2654435761) >>> 0;
    const [x, y] = iso(2 + (h & 31), -2 + ((h >>> 5) & 15), 0.05);
    const r = 1.6 + 0.7 * ((h >>> 9) & 3);
    fillOval(ctx, x, y, 1.7 * r, 0.62 * r);
  }
}
