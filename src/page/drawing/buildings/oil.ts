/*
 * Paints the offshore platform and the land derrick from shapes, with no pictures. Each painter
 * moves the origin to the middle of the footprint inside a save and restore, then draws from the
 * ground up, so the order of calls decides what covers what. Motion comes from the game clock plus
 * a phase taken from the building's tile, so nothing is stored between frames. Flames, smoke and
 * the flare's glow are left out while the building is under construction.
 */
import type { Building } from '../../../match/world/entity';
import { TAU } from '../../../match/world/numbers';
import { clock } from '../../../match/world/state';
import { box, disc, fillDisc, fillOval, oval } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, BuildingPalette, Surface2D } from '../types';
import {
  rigBox,
  rigCabin,
  rigCrane,
  rigDerrick,
  rigFlame,
  rigGravel,
  rigHelideck,
  rigLine,
  rigMast,
  rigNav,
  rigPipe,
  rigPuffs,
  rigQuarters,
  rigTank,
  rigWash,
} from './rig';
import { lodTileOf } from './seed-tile';

/* Places are pixels from the middle of the footprint. */

/** Shifts the clock of everything that moves, so that neighbours don't move in step. */
function phaseOf(e: Building): number {
  const { tx, ty } = lodTileOf(e);
  // Tile (3, 2) gives 2.1 + 2.2 = 4.3 radians, and its neighbour at (4, 2) runs 0.7 ahead.
  return 0.7 * tx + 1.1 * ty;
}

// ---------------------------------------------------------------- the platform at sea

/** The concrete legs. */
const SHAFTS = [
  [-5.5, -4.5],
  [5.5, -4.5],
  [5.5, 4.5],
  [-5.5, 4.5],
] as const;

/** The offshore rig. */
export function drawBuilding_OIL_PLATFORM(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const t = clock.gameTime;
  const sd = phaseOf(e);
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawCaisson(ctx, t, alpha);
  if (!e.constructing) {
    // The flare's light on the water flickers between 0.021 and 0.056 of the building's opacity.
    // The factor alpha keeps it faint on a faded building, and the full value must be put back
    // before the legs are drawn.
    ctx.globalAlpha = 0.07 * (0.55 + 0.25 * Math.sin(7 * t + sd)) * alpha;
    oval(ctx, '#ff9a3a', 14, -5, 9, 4);
    ctx.globalAlpha = alpha;
  }
  drawShafts(ctx, t, sd, alpha);
  drawTopsides(ctx, t, C);
  rigDerrick(8.5, -2, 3.3, 13);
  // The third argument swings from -0.2 to 1.2 here and from 1.2 to 2.6 for the second crane. The
  // different speeds keep the two from moving as a pair.
  rigCrane(11, 5.5, 0.7 * Math.sin(0.28 * t + sd) + 0.5, 7.5);
  rigCrane(3, 7, 0.7 * Math.sin(0.22 * t + sd + 2) + 1.9, 6);
  drawFlareBoom(ctx);
  if (!e.constructing) rigFlame(14.5, -16.5, t, sd, -1, alpha);
  rigNav(-12.5, -11, t, 0, '#ffffff', alpha);
  rigNav(12.5, 8.5, t, 1.1, '#ff5544', alpha);
  rigNav(12.5, -11, t, 2.2, '#ffffff', alpha);
  rigNav(-12.5, 8.5, t, 3.1, '#ff5544', alpha);
  ctx.restore();
}

/** The foundation's concrete cells under the water, and the swell that breaks on their rim. */
function drawCaisson(ctx: Surface2D, t: number, alpha: number): void {
  ctx.globalAlpha = 0.38 * alpha;
  ctx.fillStyle = '#4a5450';
  ctx.strokeStyle = 'rgba(150,160,150,0.5)';
  ctx.lineWidth = 0.35;
  for (let i = 0; i < 19; i++) {
    const isInner = i > 0 && i <= 6;
    const angle = isInner ? ((i - 1) * TAU) / 6 : ((i - 7) * TAU) / 12;
    // Cell 0 is the middle, 1 to 6 the inner ring and 7 to 18 the outer one. Outer cells alternate
    // between the corners of a hexagon at 8.8 and the middles of its sides at 8.8 * cos 30° =
    // 7.621, so neighbours sit 4.4 apart and discs of radius 2.15 nearly touch.
    const reach = i === 0 ? 0 : isInner ? 4.4 : i % 2 === 1 ? 8.8 : 7.621;
    fillDisc(ctx, Math.cos(angle) * reach, Math.sin(angle) * reach, 2.15);
    // Outlines the circle that fillDisc has just left as the current path.
    ctx.stroke();
  }
  ctx.fillStyle = '#dfeef7';
  for (let i = 0; i < 5; i++) {
    const angle = 1.26 * i + 0.05 * t;
    const p = (0.3 * t + 0.2 * i) % 1;
    // The opacity is zero at both ends of p, which hides the jump when a wave starts again at the
    // rim. The five waves are a fifth of a cycle apart.
    ctx.globalAlpha = alpha * Math.sin(Math.PI * p) * 0.35;
    fillOval(ctx, Math.cos(angle) * (11 + 2 * p), Math.sin(angle) * (9 + 2 * p), 2.5, 1.2, angle);
  }
  ctx.globalAlpha = alpha;
}

function drawShafts(ctx: Surface2D, t: number, sd: number, alpha: number): void {
  for (const [x, y] of SHAFTS) {
    rigWash(x, y, 4, 2.6, t, sd + x, 0.25, alpha);
    disc(ctx, '#8d8a80', x, y, 3.3);
    disc(ctx, '#b9b4a8', x - 0.5, y - 0.5, 2.6);
    disc(ctx, '#d4cfc3', x - 1, y - 1, 1.3);
  }
  // The deck's shadow has to fall on the finished legs, yet lie beneath the topsides.
  oval(ctx, 'rgba(0,8,16,0.30)', 2.5, 2.5, 14, 10);
}

function drawTopsides(ctx: Surface2D, t: number, C: BuildingPalette): void {
  rigBox(-13, -10, 26, 20, C.base);
  rigBox(-12.5, -11, 25, 19.5, C.mid);
  ctx.strokeStyle = 'rgba(0,0,0,0.18)';
  ctx.lineWidth = 0.4;
  // Five seams fit: a sixth would land at 8.5, on the deck's lower edge.
  for (let i = 1; i <= 5; i++) rigLine(-12.5, -11 + 3.25 * i, 12.5, -11 + 3.25 * i);
  rigQuarters(-12, -10.5, 7.5, 9, 4);
  rigHelideck(-8.2, -6, 3.7, t);
  rigBox(-4, -10.5, 6, 5, '#8a939b');
  rigBox(2.5, -10.5, 5, 5, '#7b848c');
  rigBox(-4, -4.5, 5, 6, '#98a1a8');
  rigBox(1.5, -4.5, 6, 3, '#6f7880');
  rigPipe(-12, 2.5, 12, 2.5);
  rigPipe(-3.5, -11, -3.5, 8);
  for (const x of [-9.5, -5.5, -1.5]) {
    disc(ctx, '#c5c9cc', x, 5.8, 1.9);
    disc(ctx, '#e6e9eb', x - 0.5, 5.3, 1);
  }
}

function drawFlareBoom(ctx: Surface2D): void {
  ctx.strokeStyle = '#aab2b8';
  ctx.lineWidth = 1.2;
  rigLine(11.5, -10.5, 14, -16);
  ctx.lineWidth = 0.45;
  rigLine(9.5, -10.5, 13.5, -15);
  rigLine(12.5, -9, 14.4, -15);
}

// ---------------------------------------------------------------- the derrick on land

/** The derrick on land. */
export function drawBuilding_OIL_DERRICK(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { C, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const t = clock.gameTime;
  const sd = phaseOf(e);
  // A missing or zero level counts as level 1.
  const level = e.upgradeLevel || 1;
  const tile = lodTileOf(e);
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  rigGravel(-15, -14, 30, 30, 131 * tile.tx + 7 * tile.ty);
  drawYard(ctx, level, C);
  if (!e.constructing) rigPuffs(13.2, -11.4, t, sd, '#6a6a6a', 3, 6, 1.5, 0.5, 0.28, alpha);
  rigTank(11, -4.5, 2.4, '#c9c3b5', '#e6e1d4');
  rigBox(-3.5, -2.5, 11, 8, '#4f5960');
  rigBox(-3, -2, 4, 3, C.mid);
  rigBox(3, 2, 4, 3, '#5e6870');
  // The mast returns the height of its crown, from which the travelling block and the lamp are
  // placed.
  const crown = rigMast(1.5, 1.5, 3.6, 16, C.base, C.lite, C.acc, 0.42);
  // Runs from 0 to 1, so the block hangs 2.5 to 10.5 px below the crown. The pace is 0.9 at level
  // 1 and 1.4 at level 3; during construction the block rests at 5.7 px.
  const travel = e.constructing ? 0.4 : 0.5 + 0.5 * Math.sin((0.9 + 0.25 * (level - 1)) * t + sd);
  drawTravellingBlock(ctx, crown, crown + 2.5 + 8 * travel);
  oval(ctx, '#1c1a17', 12, 10, 3, 1.8);
  if (!e.constructing) rigFlame(12, 9.5, t, sd, 0.6, alpha, 0.9);
  rigCabin(9, 6, 5, 3.2);
  rigNav(1.5, crown - 1.6, t, sd, '#ff5544', alpha);
  ctx.restore();
}

/** Mud tanks, a rack of drill pipes and the generator; a higher level has more tanks and pipes. */
function drawYard(ctx: Surface2D, level: number, C: BuildingPalette): void {
  for (let i = 0; i < Math.min(2, level); i++) {
    rigBox(-14, 3 + 4 * i, 7, 3, C.mid);
    box(ctx, C.lite, -13.5, 3.5 + 4 * i, 6, 0.8);
  }
  box(ctx, '#2a2f33', -14, -11, 10, 4.5);
  ctx.strokeStyle = '#9aa2a8';
  ctx.lineWidth = 0.55;
  // Levels 1, 2 and 3 give three, four and five pipes. The cap keeps them on the rack, which ends
  // at -6.5: the fifth lies at -7.2.
  for (let i = 0; i < Math.min(5, 2 + level); i++) rigLine(-13.5, -10.4 + 0.8 * i, -4.5, -10.4 + 0.8 * i);
  box(ctx, '#8d959a', -4, -9, 4, 1.2);
  rigBox(8, -11, 6, 3.2, '#7b7f83');
  box(ctx, '#3c3c3c', 12.6, -10.4, 1, 1.2);
}

function drawTravellingBlock(ctx: Surface2D, crown: number, y: number): void {
  ctx.strokeStyle = '#e8e8e2';
  ctx.lineWidth = 0.5;
  rigLine(1.5, crown - 0.5, 1.5, y);
  box(ctx, '#2a2a2a', 0.4, y, 2.2, 2.2);
  box(ctx, '#e9c23a', 0.7, y + 0.4, 1.6, 0.6);
  ctx.lineWidth = 0.7;
  rigLine(1.5, y + 2.2, 1.5, -1);
}
