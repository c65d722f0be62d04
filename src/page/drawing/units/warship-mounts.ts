import type { SlotColor } from '../../../match/world/match-setup';
import { box, disc, outline, seg, shape } from '../brush';
import type { Surface2D, TurretArtOptions } from '../types';

/*
 * Main gun mounts in their own space: the origin is the centre of the barbette, which is the ring under the mount, and
 * the barrels point toward +x. Mounts are grey for every owner, both on the ship and when thrown off.
 */

const HOUSE = '#98a1ab';
const HOUSE_EDGE = '#474e57';
const ROOF = 'rgba(255,255,255,0.16)';
const LIT_SIDE = 'rgba(255,255,255,0.20)';
const SHADED_SIDE = 'rgba(0,0,0,0.24)';
const TUBE = '#3d434b';
const TUBE_LIGHT = 'rgba(255,255,255,0.34)';
const MUZZLE = '#1d2126';
const MANTLET = '#59616b';

/** The hole that a lost mount leaves, in the ship's own space. */
export function drawShearedRing(ctx: Surface2D, x: number, y: number, r: number, burning: boolean): void {
  ctx.save();
  disc(ctx, '#0c0a09', x, y, r);
  ctx.strokeStyle = 'rgba(150,110,70,0.5)';
  ctx.lineWidth = 1.4;
  ctx.beginPath();
  ctx.arc(x, y, r - 0.7, 0, Math.PI * 2);
  ctx.stroke();
  if (burning) {
    disc(ctx, 'rgba(196,86,20,0.38)', x, y, 0.48 * r);
    disc(ctx, 'rgba(255,190,90,0.42)', x, y, 0.2 * r);
  }
  ctx.restore();
}

// ---------------------------------------------------------------- the battleship's twins

/** The gunhouse from its back to its face, half its breadth, and the pair of barrels. */
interface TwinMount {
  barbette: number;
  back: number;
  face: number;
  half: number;
  from: number;
  to: number;
  width: number;
  gap: number;
}

const FORE: TwinMount = { barbette: 8, back: -7, face: 10, half: 7, from: 8, to: 20, width: 2.8, gap: 3 };
const AFT: TwinMount = { barbette: 7, back: -6, face: 9, half: 6, from: 7, to: 18, width: 2.5, gap: 2.5 };

/** The battleship's fore mount. */
export function drawTurret_BATTLESHIP(ctx: Surface2D): void {
  drawTwinMount(ctx, FORE);
}

/** The battleship's aft mount, one size smaller. */
export function drawTurret_BATTLESHIP_2(ctx: Surface2D): void {
  drawTwinMount(ctx, AFT);
}

function drawTwinMount(ctx: Surface2D, { barbette, back, face, half, from, to, width, gap }: TwinMount): void {
  const cheek = face - 5;
  const nose = 0.66 * half;
  disc(ctx, 'rgba(0,0,0,0.12)', 0, 0, barbette);
  shape(ctx, HOUSE, face, -nose, cheek, -half, back, -0.86 * half, back, 0.86 * half, cheek, half, face, nose);
  outline(ctx, HOUSE_EDGE, 0.8);
  shape(ctx, LIT_SIDE, face, -nose, cheek, -half, back, -0.86 * half, back + 2, -0.5 * half, cheek, -0.6 * half);
  shape(ctx, SHADED_SIDE, face, nose, cheek, half, back, 0.86 * half, back + 2, 0.5 * half, cheek, 0.6 * half);
  box(ctx, ROOF, back + 2, -0.5 * half, cheek - back - 2, half);
  seg(ctx, 'rgba(0,0,0,0.28)', 0.6, back + 1, 0, face, 0);
  for (const y of [-gap, gap]) {
    drawBarrel(ctx, from, to, y, width);
    box(ctx, MANTLET, from - 0.6, y - 0.7 * width, 2.6, 1.4 * width);
  }
  box(ctx, MUZZLE, back + 0.6, -0.75 * half, 1.6, 0.5 * half);
}

/** A tube with a highlight along its left side and a collar at the muzzle. */
function drawBarrel(ctx: Surface2D, from: number, to: number, y: number, width: number): void {
  box(ctx, TUBE, from, y - width / 2, to - from, width);
  box(ctx, TUBE_LIGHT, from, y - 0.32 * width, to - from, 0.24 * width);
  box(ctx, MUZZLE, to - 2.2, y - 0.62 * width, 2.2, 1.24 * width);
}

// ---------------------------------------------------------------- the dreadnought's quadruples

/** Where the tubes lie side by side. In the match, shells start at their muzzles. */
const TUBES = [-5.4, -1.8, 1.8, 5.4] as const;
const TUBE_FROM = 10;
const TUBE_LENGTH = 24;
const TUBE_WIDTH = 2.4;

/** How far a shot pushes back the gunhouse, and how far the tube that fired. */
const SHOVE = 1.4;
const RUN_BACK = 4;

/** The dreadnought's mount: each tube recoils on its own. */
export function drawTurret_DREADNOUGHT(
  ctx: Surface2D,
  _col: string,
  _lcol: string,
  _acol: string,
  sc: SlotColor,
  opts?: TurretArtOptions,
): void {
  const recoil = opts?.recoil ?? 0;
  disc(ctx, 'rgba(0,0,0,0.14)', 0, 0, 12);
  disc(ctx, 'rgba(0,0,0,0.25)', 0, 0, 11.4);
  if (recoil) ctx.translate(-SHOVE * recoil, 0);
  drawGunhouse(ctx);
  for (let i = 0; i < TUBES.length; i++) {
    const y = TUBES[i];
    const from = TUBE_FROM - RUN_BACK * (opts?.barrels?.[i] ?? 0);
    drawBarrel(ctx, from, from + TUBE_LENGTH, y, TUBE_WIDTH);
    box(ctx, MANTLET, 8.6, y - 1.55, 4.4, 3.1);
    box(ctx, 'rgba(255,255,255,0.18)', 8.6, y - 1.55, 4.4, 0.8);
  }
}

/** Both mounts are alike. */
export const drawTurret_DREADNOUGHT_2 = drawTurret_DREADNOUGHT;

function drawGunhouse(ctx: Surface2D): void {
  shape(ctx, HOUSE, 12, -7.6, 6, -10, -10, -8.4, -10, 8.4, 6, 10, 12, 7.6);
  outline(ctx, HOUSE_EDGE, 0.9);
  shape(ctx, LIT_SIDE, 12, -7.6, 6, -10, -10, -8.4, -7.6, -5.6, 5, -6.6);
  shape(ctx, SHADED_SIDE, 12, 7.6, 6, 10, -10, 8.4, -7.6, 5.6, 5, 6.6);
  shape(ctx, ROOF, 5, -6.6, -7.6, -5.6, -7.6, 5.6, 5, 6.6);
  seg(ctx, 'rgba(0,0,0,0.22)', 0.5, -1.4, -6, -1.4, 6);
  box(ctx, '#6b747e', -7.2, -2.2, 3.6, 4.4);
  box(ctx, 'rgba(0,0,0,0.35)', -7.2, 1.6, 3.6, 0.6);
  disc(ctx, MUZZLE, 2.4, -4, 1.7);
  disc(ctx, 'rgba(150,220,255,0.85)', 2.6, -4.1, 0.9);
  // Rangefinder ears stick out on both sides of the house.
  for (const side of [-1, 1]) box(ctx, HOUSE_EDGE, -5, side < 0 ? -10.6 : 9, 2.4, 1.6);
}
