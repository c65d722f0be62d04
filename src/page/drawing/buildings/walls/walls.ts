/*
 * Draws a wall tile by its neighbours and by the material level of its side. The neighbours,
 * looked up in the frame's set of wall tiles, become a sum of bits. At level 0 this sum picks a
 * row of the shape table, which is painted as plain concrete with razor wire; at higher levels it
 * is only split into joints for the drawing of upgraded walls. A scaffold goes on top of either
 * kind. The set must hold the walls before the first one is drawn, or they all look like lone
 * pillars.
 */
import type { Building } from '../../../../match/world/entity';
import { wallMaterialLevel } from '../../../../match/world/research';
import { frame } from '../../../../match/world/state';
import { disc, fillDisc, line } from '../../brush';
import { surface } from '../../surface';
import type { BuildingLook, Surface2D } from '../../types';
import { traceCracks, wallHash } from './cracks';
import { drawWallTier, type WallJoints } from './materials';
import { type Rect, WALL_SHAPES, type WallShape } from './shapes';

const BASE = '#6b6b6b';
const LIGHT = '#7e7e7e';
const DARK = '#4a4a4a';
const DEEP = '#3a3a3a';
const STEEL = '#555555';
const STEEL_BRIGHT = '#6e6e6e';
const SEAM = 'rgba(0,0,0,0.15)';
const EDGE = 'rgba(255,255,255,0.08)';
const SHADOW = 'rgba(0,0,0,0.3)';
const CRACK = 'rgba(0,0,0,0.12)';

/**
 * For the accent of walls that are no crossing; multiplied by the building's own opacity.
 */
const ACCENT_ALPHA = 0.4;

/** A wall tile. It joins all neighbouring walls, even those of an enemy. */
export function drawBuilding_WALL(e: Building, sx: number, sy: number, W: number, H: number, look: BuildingLook): void {
  const { ctx } = surface;
  const mask = wallMask(e);
  const joints = jointsOf(mask);
  const tier = wallMaterialLevel(e.side);
  if (tier > 0) {
    const { n, s, w, ea } = joints;
    drawWallTier(ctx, e, sx, sy, W, H, look.C, look.alpha, tier, n, s, w, ea);
  } else {
    ctx.save();
    // The shape table counts from the tile's corner. `W` and `H` play no part here, as its shapes
    // are made for 32 px.
    ctx.translate(sx, sy);
    drawConcrete(ctx, e, mask, joints, look);
    ctx.restore();
  }
  // Runs after the restore, so the scaffold adds `sx` and `sy` itself and isn't cut by the clip
  // for damage.
  if (e.constructing) drawScaffold(ctx, e, sx, sy);
}

function isWall(tx: number, ty: number): boolean {
  // One number for each tile: (12, 34) becomes 120034. Whatever fills the set must use the same
  // formula, and keys are distinct only while `ty` is from 0 to 9999.
  return frame.wallTileSet.has(tx * 10000 + ty);
}

/** Which neighbours are walls, as a sum: 1 for the north, 2 for the south, 4 for the west and 8 for the east. */
export function wallMask({ tx, ty }: Building): number {
  // Walls to the west and east give 4 + 8 = 12. The order of bits is also that of the shape table
  // and of `jointsOf`.
  const [north, south] = [isWall(tx, ty - 1), isWall(tx, ty + 1)];
  const [west, east] = [isWall(tx - 1, ty), isWall(tx + 1, ty)];
  return (north ? 1 : 0) | (south ? 2 : 0) | (west ? 4 : 0) | (east ? 8 : 0);
}

function jointsOf(mask: number): WallJoints {
  return { n: (mask & 1) > 0, s: (mask & 2) > 0, w: (mask & 4) > 0, ea: (mask & 8) > 0 };
}

function drawConcrete(ctx: Surface2D, e: Building, mask: number, joints: WallJoints, look: BuildingLook): void {
  // Undefined for a sum of 0, which leads to the pillar here and in `clipTo`.
  const shape = WALL_SHAPES[mask];
  if (shape) {
    castShadow(ctx, joints);
    drawShape(ctx, shape, look);
    // 3 and 12 are the straight runs, which get extra details in place of a plate.
    if (mask === 3) drawDownRun(ctx, wallHash(e));
    if (mask === 12) drawAcrossRun(ctx, wallHash(e));
    drawRazorWire(ctx, e, joints);
  } else drawPillar(ctx, look);
  if (e.hp < e.maxHp * 0.6 && !e.constructing) {
    // Must come last: the clip holds until the caller's restore and would cut off wire and
    // outline.
    clipTo(ctx, shape);
    drawDamage(ctx, e);
  }
}

/** Restricts all later drawing to the wall's own shape. */
function clipTo(ctx: Surface2D, shape: WallShape | undefined): void {
  ctx.beginPath();
  for (const [x0, y0, x1, y1] of shape?.body ?? [PILLAR]) ctx.rect(x0, y0, x1 - x0, y1 - y0);
  // The radius of the painted cap, not of its outline, so that damage stays off the dark border.
  if (shape?.cap) addCap(ctx, shape.cap, 5.5);
  ctx.clip();
}

/** The shadow goes past open ends only: elsewhere it would lie on the neighbour's wall. */
function castShadow(ctx: Surface2D, { n, s, w, ea }: WallJoints): void {
  ctx.fillStyle = SHADOW;
  ctx.beginPath();
  // The wall's own edges, 10.5 and 21.5, moved by 3. With only a western neighbour this covers 0
  // to 24.5 across and 13.5 to 24.5 down. Both directions share one path, so their overlap isn't
  // darker.
  if (w || ea) ctx.rect(w ? 0 : 13.5, 13.5, (ea ? 32 : w ? 24.5 : 19) - (w ? 0 : 13.5), 11);
  if (n || s) ctx.rect(13.5, n ? 0 : 13.5, 11, (s ? 32 : 24.5) - (n ? 0 : 13.5));
  ctx.fill();
}

function drawShape(ctx: Surface2D, shape: WallShape, look: BuildingLook): void {
  ctx.fillStyle = DEEP;
  ctx.beginPath();
  for (const [x0, y0, x1, y1] of shape.body) {
    // The outline grows by 1 px except at the tile's edges, where it would draw a dark line
    // through the joint. `[10.5, 10.5, 32, 21.5]` becomes 9.5 to 32 across and 9.5 to 22.5 down.
    const left = x0 > 0 ? x0 - 1 : x0;
    const top = y0 > 0 ? y0 - 1 : y0;
    ctx.rect(left, top, (x1 < 32 ? x1 + 1 : x1) - left, (y1 < 32 ? y1 + 1 : y1) - top);
  }
  if (shape.cap) addCap(ctx, shape.cap, 6.5);
  ctx.fill();
  fillAll(ctx, shape.body, BASE);
  // Painted before the strips and the plate, which cover the flat half of the joint between cap
  // and body.
  if (shape.cap) {
    ctx.fillStyle = shape.cap.isLit ? LIGHT : DARK;
    ctx.beginPath();
    addCap(ctx, shape.cap, 5.5);
    ctx.fill();
  }
  fillAll(ctx, shape.lit, LIGHT);
  fillAll(ctx, shape.dark, DARK);
  if (shape.plate) fillAll(ctx, [shape.plate], STEEL);
  if (shape.plateLine) fillAll(ctx, [shape.plateLine], STEEL_BRIGHT);
  strokeSeams(ctx, shape.seams ?? []);
  drawAccent(ctx, shape, look);
}

function addCap(ctx: Surface2D, { x, y, bulge }: NonNullable<WallShape['cap']>, r: number): void {
  // Moves to the start of the arc first; otherwise `arc` would draw a line to it from the end of
  // the previous part.
  ctx.moveTo(x + r * Math.cos(bulge - Math.PI / 2), y + r * Math.sin(bulge - Math.PI / 2));
  ctx.arc(x, y, r, bulge - Math.PI / 2, bulge + Math.PI / 2);
}

function fillAll(ctx: Surface2D, rects: readonly Rect[], colour: string): void {
  ctx.fillStyle = colour;
  for (const [x0, y0, x1, y1] of rects) ctx.fillRect(x0, y0, x1 - x0, y1 - y0);
}

function strokeSeams(ctx: Surface2D, seams: readonly Rect[]): void {
  ctx.strokeStyle = SEAM;
  ctx.lineWidth = 0.7;
  ctx.beginPath();
  for (const [x0, y0, x1, y1] of seams) {
    ctx.moveTo(x0, y0);
    ctx.lineTo(x1, y1);
  }
  // Seams have no area, so a fill would show nothing.
  ctx.stroke();
}

function drawAccent(ctx: Surface2D, shape: WallShape, look: BuildingLook): void {
  if (shape.rivets) {
    ctx.fillStyle = '#888';
    for (const [x, y] of shape.rivets) fillDisc(ctx, x, y, 0.8);
  }
  const isCrossing = shape.accent?.length === 2;
  // A straight run at a building opacity of 0.5 is drawn at 0.2, a crossing at 0.5. Corners have
  // no accent and show a disc at a share of 0.35.
  ctx.globalAlpha = look.alpha * (isCrossing ? 1 : shape.accent ? ACCENT_ALPHA : 0.35);
  if (shape.accent) fillAll(ctx, shape.accent, look.C.acc);
  else disc(ctx, look.C.acc, 16, 16, 2);
  ctx.globalAlpha = look.alpha;
}

const PILLAR: Rect = [10.5, 10.5, 21.5, 21.5];

function drawPillar(ctx: Surface2D, look: BuildingLook): void {
  // Squares from large to small, each leaving a border of the one below. The shadow ends at 26 and
  // the dark square at 23, so 3 px of it show.
  fillAll(ctx, [[13, 13, 26, 26]], SHADOW);
  fillAll(ctx, [[9, 9, 23, 23]], DEEP);
  fillAll(ctx, [PILLAR], BASE);
  fillAll(ctx, [[11.5, 11.5, 20.5, 20.5]], LIGHT);
  fillAll(ctx, [[13, 13, 19, 19]], STEEL);
  fillAll(ctx, [[14, 14, 18, 15]], STEEL_BRIGHT);
  ctx.strokeStyle = EDGE;
  ctx.lineWidth = 1;
  ctx.strokeRect(11, 11, 10, 10);
  disc(ctx, look.C.acc, 16, 16, 1.5);
}

function drawDownRun(ctx: Surface2D, hash: number): void {
  fillAll(ctx, [[10.5, 0, 11.5, 32]], EDGE);
  fillAll(
    ctx,
    [
      [15, 8, 17, 10],
      [15, 22, 17, 24],
    ],
    STEEL,
  );
  // The hash's low byte decides: 192 to 255 give a crack, so a quarter of its values. The choice
  // is the same in each frame.
  if ((hash & 255) / 255 > 0.75) line(ctx, CRACK, 0.5, 14, 12, 17, 15, 15, 19);
}

function drawAcrossRun(ctx: Surface2D, hash: number): void {
  fillAll(ctx, [[0, 10.5, 32, 11.5]], EDGE);
  fillAll(
    ctx,
    [
      [8, 15, 10, 17],
      [22, 15, 24, 17],
    ],
    STEEL,
  );
  if ((hash & 255) / 255 > 0.7) line(ctx, CRACK, 0.5, 13, 14, 16, 17, 20, 15);
}

/** Wire on the north side of walls from west to east, and on the west side of walls from north to south. */
function drawRazorWire(ctx: Surface2D, e: Building, { n, s, w, ea }: WallJoints): void {
  ctx.strokeStyle = 'rgba(140,140,140,0.5)';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  if (w || ea) {
    // Spikes start 3 px after the wall's beginning and come every 5 px: at 3, 8, 13 and so on if a
    // western wall joins, else at 13.5 and 18.5.
    for (let p = (w ? 0 : 10.5) + 3; p < (ea ? 32 : 21.5); p += 5) {
      ctx.moveTo(p, 9.5);
      ctx.lineTo(p + 1, 9.5 - spikeHeight(e.tx, p));
      ctx.lineTo(p + 2, 9.5);
    }
  }
  if (n || s) {
    for (let p = (n ? 0 : 10.5) + 3; p < (s ? 32 : 21.5); p += 5) {
      ctx.moveTo(9.5, p);
      ctx.lineTo(9.5 - spikeHeight(e.ty, p), p + 1);
      ctx.lineTo(9.5, p + 2);
    }
  }
  ctx.stroke();
}

function spikeHeight(tile: number, p: number): number {
  // Gives 1.5, 2 or 2.5 px: tile 4 at place 8 has 260 % 3 = 2, so 2.5. It depends on place alone,
  // which keeps the wire from flickering.
  return 1.5 + 0.5 * ((31 * tile + 17 * Math.floor(p)) % 3);
}

function drawDamage(ctx: Surface2D, e: Building): void {
  const lost = 1 - e.hp / e.maxHp;
  const hash = wallHash(e);
  ctx.strokeStyle = `rgba(40,30,20,${0.15 + 0.3 * lost})`;
  ctx.lineWidth = 0.8;
  ctx.beginPath();
  traceCracks(ctx, hash, 2 + Math.floor(3 * lost));
  ctx.stroke();
  ctx.fillStyle = `rgba(90,80,60,${0.4 * lost})`;
  // No specks are added to a wall that is whole; half the health lost gives 2.
  for (let i = 0; i < Math.floor(4 * lost); i++) {
    const c = Math.imul(hash, Math.imul(i + 3, 4391)) >>> 0;
    // Five bits each for x and y reach over the whole tile, 0 to 31, so the clip set before is
    // what keeps specks on the wall. The next bit picks the width.
    ctx.fillRect(c & 31, (c >>> 5) & 31, c & 1024 ? 2 : 1, 1);
  }
}

function drawScaffold(ctx: Surface2D, e: Building, sx: number, sy: number): void {
  // Relies on a `constructTime` above zero; the share drives both the ground's opacity, from 0.3
  // to 0.6, and the end of the poles.
  const done = e.constructProgress / e.constructTime;
  ctx.fillStyle = `rgba(100,90,70,${0.3 + 0.3 * done})`;
  ctx.fillRect(sx + 9.5, sy + 9.5, 13, 13);
  // The poles are gone for the last 30% of the work, while the ground stays.
  if (done >= 0.7) return;
  ctx.strokeStyle = 'rgba(160,130,60,0.6)';
  ctx.lineWidth = 1;
  ctx.beginPath();
  for (const x of [12, 20]) {
    ctx.moveTo(sx + x, sy + 10);
    ctx.lineTo(sx + x, sy + 22);
  }
  ctx.moveTo(sx + 12, sy + 14);
  ctx.lineTo(sx + 20, sy + 18);
  ctx.stroke();
}
