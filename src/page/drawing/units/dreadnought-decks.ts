/*
 * Draws the fixed parts of the dreadnought in three steps: the hull, the deck with each cell
 * loaded, and then the spent cells over the full ones. Just the last step reads the unit's
 * ammunition, so the first two depend on nothing but the colours and can be reused while it
 * changes. Full and empty cells take their places from the same small functions of the cell's
 * index, which keeps the covers exactly over what they hide. The first two steps scale the surface
 * themselves and leave it scaled; the third expects that scale to be in force.
 */
import { DREAD_CIWS, DREAD_SCALE } from '../../../match/combat/mounts';
import type { Dreadnought } from '../../../match/world/entity';
import { UDEF } from '../../../match/world/units';
import { box, disc, line, seg } from '../brush';
import type { Surface2D, UnitLook } from '../types';
import { block, DECK_SHADE, drawDeckSeams } from './escorts';
import { drawBoats, drawBridge, drawDeck, drawForecastleGear, drawHull, type HullPlan, lightHull } from './great-hulls';
import { drawSpentInterceptors, paintInterceptorCells } from './interceptor-cells';

/*
 * What doesn't move on the dreadnought: the hull, and the deck, which is drawn after the aft gun mount. All lengths are
 * in the hull's own units, which `DREAD_SCALE` enlarges.
 */

const HULL: HullPlan = { side: [-76, 10, -70, 19, 0, 22], bow: [30, 22, 62, 14, 80] };
/**
 * Inset from `HULL` so that the hull shows as a rim: -73.6 against -76 at the stern, 75.5 against
 * 80 at the bow.
 */
const MAIN_DECK: HullPlan = { side: [-73.6, 9, -68.6, 16.8, 0, 19.6], bow: [29, 19.4, 59, 12, 75.5] };
const FORECASTLE: HullPlan = { side: [52, 14.6], bow: [61, 11.6, 71, 6, 76.5] };

/**
 * In the hull's units. The disc at the end of `drawSuperstructure` is centred here, so moving the
 * hub moves its base too.
 */
export const RADAR_HUB = { x: 6, y: 0 } as const;

export function paintDreadHull(ctx: Surface2D, { col, lcol }: UnitLook): void {
  // Not undone here. `paintDreadDeck` applies the same scale, so running both on one surface needs
  // a restore in between, or the deck would be enlarged twice.
  ctx.scale(DREAD_SCALE, DREAD_SCALE);
  drawHull(ctx, HULL, col, lcol, 1.4);
  drawDeck(ctx, MAIN_DECK, 'rgba(0,0,0,0.16)');
  drawDeckSeams(ctx, [-68, -58, -48, -38, -28, -18, -8, 2, 12, 22], 17);
  // The seams farther forward are shorter because the hull narrows toward the bow.
  drawDeckSeams(ctx, [32, 42], 14.5);
  for (const side of [-1, 1]) seg(ctx, 'rgba(255,255,255,0.14)', 0.6, -70, 18.4 * side, 0, 21 * side);
  box(ctx, 'rgba(0,0,0,0.14)', -74, -2.5, 134, 5);
  drawBoats(ctx, -16, 15.4);
  drawBoats(ctx, 20, 14.6);
  for (const side of [-1, 1]) {
    for (const x of [-46, -50, -54]) disc(ctx, '#8a929c', x, 13.6 * side, 1.1);
    block(ctx, '#59626d', -64, 13 * side - 1.4, 5, 2.8);
  }
  drawDeck(ctx, FORECASTLE, lcol);
  lightHull(ctx, FORECASTLE);
  drawForecastleGear(ctx, 52, 75, 62, 7);
  line(ctx, 'rgba(225,236,246,0.6)', 1.4, 58, -9, 70, 0, 58, 9);
  for (const y of [-8, 6.4]) box(ctx, '#667', 56, y, 1.6, 1.6);
}

/** The deck with all its missile cells full. */
export function paintDreadDeck(ctx: Surface2D, { lcol, acol }: UnitLook): void {
  ctx.scale(DREAD_SCALE, DREAD_SCALE);
  drawSuperstructure(ctx, lcol, acol);
  drawMagazine(ctx);
  drawSamBattery(ctx, acol);
  drawInterceptorLauncher(ctx, lcol);
  for (const { x, y } of DREAD_CIWS) {
    disc(ctx, DECK_SHADE, x - 0.8, y + 0.9, 3.7);
    disc(ctx, '#2c3138', x, y, 3.6);
    ctx.strokeStyle = 'rgba(0,0,0,0.3)';
    ctx.lineWidth = 0.4;
    // Outlines the circle left as the current path by the last `disc`, so no other shape may be
    // drawn between the two.
    ctx.stroke();
  }
}

function drawSuperstructure(ctx: Surface2D, lcol: string, acol: string): void {
  block(ctx, acol, -6, -10, 26, 20);
  box(ctx, 'rgba(255,255,255,0.14)', -6, -10, 26, 4);
  box(ctx, 'rgba(0,0,0,0.22)', -6, 6, 26, 4);
  ctx.strokeStyle = 'rgba(0,0,0,0.25)';
  ctx.lineWidth = 0.6;
  ctx.strokeRect(-6, -10, 26, 20);
  box(ctx, DECK_SHADE, 3.2, -7, 12, 16);
  box(ctx, lcol, 4, -8, 12, 16);
  box(ctx, 'rgba(255,255,255,0.12)', 4, -8, 12, 3);
  drawBridge(ctx, 10, 6, 3.5, 1.6);
  box(ctx, '#4a5a6a', -4.5, -4.5, 7, 9);
  box(ctx, 'rgba(255,255,255,0.16)', -4.5, -4.5, 7, 1);
  box(ctx, '#2b3138', -3.5, -3.5, 5, 7);
  for (const y of [-1.4, 0.7]) box(ctx, '#4a5a6a', -3.5, y, 5, 0.7);
  for (const y of [-7, 4.5]) box(ctx, '#556677', 17, y, 2.5, 2.5);
  disc(ctx, '#667788', RADAR_HUB.x, RADAR_HUB.y, 2.3);
}

// ---------------------------------------------------------------- what is loaded

/** Draws the empty cells over the full ones. The surface is already scaled to the hull's own units. */
export function drawSpentCells(ctx: Surface2D, e: Dreadnought, lcol: string): void {
  const { dtAmmo, dtReload, samAmmo } = e.armament;
  // Cells below `dtAmmo` are full and stay untouched. With 1 loaded of 4, cells 1 to 3 are
  // covered, and just cell 1, the next to be filled, shows progress.
  for (let i = dtAmmo; i < TACTICAL.max; i++) drawSpentTactical(ctx, i, i === dtAmmo ? dtReload / TACTICAL.reload : 0);
  // The cover has the radius of the full cell, so it hides the red mark too. With `samAmmo` at 6
  // or more the loop doesn't run and the battery looks full.
  for (let i = samAmmo; i < SAM_CELLS; i++) disc(ctx, '#07090b', samX(i), samY(i), 0.95);
  ctx.save();
  // The scale and the cell size must match those in `drawInterceptorLauncher`, or the empty cells
  // would miss the full ones.
  enterInterceptors(ctx);
  drawSpentInterceptors(ctx, e, INTERCEPTORS, lcol, CELL_SCALE * DREAD_SCALE);
  ctx.restore();
}

const TACTICAL = UDEF.DREADNOUGHT.tactical!;

/** The last cell fires first. */
const tacticalX = (i: number) => -14 - 6.5 * (i % 2);
/**
 * Two cells to a row: cell 0 lies at (-14, -3.25), cell 1 at (-20.5, -3.25) and cell 2 at (-14,
 * 3.25). The base has room for two rows; a fifth cell would land at y = 9.75, beyond its edge at
 * 7.
 */
const tacticalY = (i: number) => -3.25 + 6.5 * Math.floor(i / 2);

function drawMagazine(ctx: Surface2D): void {
  block(ctx, '#4a4f56', -24.5, -7, 14, 14);
  box(ctx, 'rgba(255,255,255,0.07)', -24.5, -7, 14, 1.2);
  box(ctx, 'rgba(0,0,0,0.2)', -24.5, 5.8, 14, 1.2);
  ctx.strokeStyle = 'rgba(230,196,70,0.5)';
  ctx.lineWidth = 0.7;
  ctx.strokeRect(-24.5, -7, 14, 14);
  for (let i = 0; i < TACTICAL.max; i++) {
    const x = tacticalX(i);
    const y = tacticalY(i);
    box(ctx, '#23272c', x - 2.7, y - 2.7, 5.4, 5.4);
    box(ctx, '#5f6d4e', x - 2, y - 2, 4, 4);
    disc(ctx, '#c9d2c0', x, y, 1.2);
    disc(ctx, '#3a4232', x, y, 0.45);
  }
}

/** Draws an empty cell. A coloured bar grows in it while the cell is being filled. */
function drawSpentTactical(ctx: Surface2D, i: number, loaded: number): void {
  const x = tacticalX(i);
  const y = tacticalY(i);
  // Slightly larger than the 4 by 4 missile it hides, but smaller than the 5.4 frame, which stays
  // visible.
  box(ctx, '#0c0e10', x - 2.2, y - 2.2, 4.4, 4.4);
  // Clamped, so that the bar can't leave the cell. It grows from the bottom edge upward: at 0.5 it
  // is 2.2 high and reaches the middle.
  const filled = 4.4 * Math.max(0, Math.min(1, loaded));
  if (filled > 0) box(ctx, 'rgba(255,180,80,0.75)', x - 2.2, y + 2.2 - filled, 4.4, filled);
}

const SAM_CELLS = 6;
const samX = (i: number) => 6 - 4 * (i % 3);
/**
 * Three to a row, at x = 6, 2 and -2; cell 4 lies at (2, 17.2).
 */
const samY = (i: number) => 15 + 2.2 * Math.floor(i / 3);

function drawSamBattery(ctx: Surface2D, acol: string): void {
  block(ctx, '#20242a', -4.5, 12.6, 13, 6.8);
  box(ctx, acol, -4.5, 12.6, 13, 0.7);
  ctx.strokeStyle = 'rgba(0,0,0,0.3)';
  ctx.lineWidth = 0.4;
  ctx.strokeRect(-4.5, 12.6, 13, 6.8);
  for (let i = 0; i < SAM_CELLS; i++) {
    disc(ctx, '#8a9199', samX(i), samY(i), 0.95);
    box(ctx, '#d23a2a', samX(i) - 0.4, samY(i) - 0.4, 0.8, 0.8);
  }
}

const INTERCEPTORS = UDEF.DREADNOUGHT.interceptors!;

/** Interceptor cells are drawn smaller here than on the air-defence cruiser. */
const CELL_SCALE = 0.76;

/**
 * Its base mirrors that of the SAM battery across the middle line: y runs from -19.4 to -12.6 here
 * and from 12.6 to 19.4 there.
 */
function drawInterceptorLauncher(ctx: Surface2D, lcol: string): void {
  block(ctx, '#454b53', -4.5, -19.4, 13, 6.8);
  box(ctx, 'rgba(255,255,255,0.07)', -4.5, -19.4, 13, 0.9);
  ctx.strokeStyle = 'rgba(230,196,70,0.55)';
  ctx.lineWidth = 0.5;
  ctx.strokeRect(-4.5, -19.4, 13, 6.8);
  ctx.save();
  enterInterceptors(ctx);
  paintInterceptorCells(ctx, INTERCEPTORS, lcol, CELL_SCALE * DREAD_SCALE);
  ctx.restore();
}

/** Interceptor cells are laid out in px, not in the hull's units. */
function enterInterceptors(ctx: Surface2D): void {
  // Cancels the scale of the hull, which is why `CELL_SCALE` is multiplied by `DREAD_SCALE` where
  // the cells are drawn. Callers wrap this in save and restore to get the hull's units back.
  ctx.scale(1 / DREAD_SCALE, 1 / DREAD_SCALE);
}
