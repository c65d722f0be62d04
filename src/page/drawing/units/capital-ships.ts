/*
 * Paints the battleship in layers, each covering part of the one before: the hull with its open
 * deck, gun mount 1, the tower, then gun mount 2. The hull and the tower go to `drawStill` as
 * paint functions that take just a surface and the colours, so they can't depend on the unit's own
 * state; the mounts get the unit and the turn of the guns. The bow points toward +x, and y = 0 is
 * the middle line.
 */
import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { box, disc, line } from '../brush';
import type { Surface2D, UnitLook } from '../types';
import { block, DECK_SHADE, drawDeckSeams } from './escorts';
import { drawBoats, drawBridge, drawDeck, drawForecastleGear, drawHull, type HullPlan, lightHull } from './great-hulls';
import { drawMainMount } from './main-mounts';
import { drawStill } from './ship-pictures';

const HULL: HullPlan = { side: [-48, 8, -38, 16, 10, 17], bow: [22, 16, 36, 10, 46] };
/**
 * Lies inside `HULL`, so that a rim of the hull stays visible: it starts at x = -46 against -48
 * and ends at 42.5 against 46.
 */
const MAIN_DECK: HullPlan = { side: [-46, 7, -37.4, 14, 10, 14.8], bow: [21, 14, 34, 8.4, 42.5] };
const FORECASTLE: HullPlan = { side: [12, 13], bow: [20, 12, 32, 8, 44] };

/** The battleship. Both gun mounts turn together. */
export function drawUnit_BATTLESHIP(e: Unit, s: Point, look: UnitLook): void {
  // Relative to the hull: a turret at 2.0 on a hull facing 1.5 gives 0.5. Without a `turretAngle`
  // the result is 0.
  const turn = (e.turretAngle ?? e.facingAngle) - e.facingAngle;
  drawStill(e, s, look, paintBattleshipHull);
  drawMainMount(e, s, look, 1, turn);
  drawStill(e, s, look, paintTower);
  drawMainMount(e, s, look, 2, turn);
}

function paintBattleshipHull(ctx: Surface2D, { col, lcol }: UnitLook): void {
  drawHull(ctx, HULL, col, lcol, 1.2);
  drawDeck(ctx, MAIN_DECK, 'rgba(0,0,0,0.16)');
  drawDeckSeams(ctx, [-38, -28, -18, -8, 2], 13);
  box(ctx, 'rgba(0,0,0,0.14)', -46, -2, 80, 4);
  drawBoats(ctx, -18, 11.6);
  drawVents(ctx);
  drawDeck(ctx, FORECASTLE, lcol);
  lightHull(ctx, FORECASTLE);
  drawForecastleGear(ctx, 12, 43, 26, 7);
  line(ctx, 'rgba(225,236,246,0.6)', 1.3, 22, -8, 34, 0, 22, 8);
  for (const y of [-8.6, 7]) box(ctx, '#667', 18, y, 1.6, 1.6);
}

/** Ventilators and lockers along the open deck. */
function drawVents(ctx: Surface2D): void {
  for (const side of [-1, 1]) {
    for (const x of [-4, 0, 6]) disc(ctx, '#8a929c', x, 12 * side, 1.1);
    // The y given is an edge, not the centre, so half the height comes off: the lockers span -11.8
    // to -9.4 and 9.4 to 11.8.
    block(ctx, '#59626d', -34, 10.6 * side - 1.2, 4, 2.4);
  }
}

/** The tower with the launch cells behind it. */
function paintTower(ctx: Surface2D, { lcol, acol }: UnitLook): void {
  block(ctx, acol, -13, -9, 18, 18);
  box(ctx, 'rgba(255,255,255,0.13)', -13, -9, 18, 3);
  box(ctx, 'rgba(0,0,0,0.22)', -13, 6, 18, 3);
  ctx.strokeStyle = 'rgba(0,0,0,0.25)';
  ctx.lineWidth = 0.6;
  ctx.strokeRect(-13, -9, 18, 18);
  box(ctx, DECK_SHADE, -8.8, -6, 8, 14);
  box(ctx, lcol, -8, -7, 8, 14);
  for (const y of [-8, 6.5]) box(ctx, '#4a5a6a', -7, y, 6, 1.5);
  for (const [x, y] of [
    [-12, -6],
    [-12, 3],
    [1, -6],
    [1, 3],
  ] as const) {
    box(ctx, '#556677', x, y, 3, 3);
    box(ctx, 'rgba(255,255,255,0.2)', x, y, 3, 0.8);
  }
  drawBridge(ctx, -2, 5.5, 3, 1.5);
  box(ctx, '#5580aa', -6, -3.5, 4, 7);
  box(ctx, 'rgba(255,255,255,0.2)', -6, -3.5, 4, 1.2);
  disc(ctx, '#778899', -4, 0, 1.5);
  disc(ctx, 'rgba(255,255,255,0.5)', -4.3, -0.4, 0.6);
  drawLaunchCells(ctx);
}

/** These missiles are only for show: the cells never empty. */
function drawLaunchCells(ctx: Surface2D): void {
  block(ctx, '#505050', -26, -8, 14, 16);
  ctx.strokeStyle = '#666';
  ctx.lineWidth = 0.8;
  ctx.strokeRect(-26, -8, 14, 16);
  for (const x of [-25, -18.5]) {
    // Three rows in each of two columns. The second column ends at -18.5 + 5.5 = -13, inside the
    // base, which ends at -12.
    for (const y of [-7, -2.2, 2.6]) {
      box(ctx, '#161616', x, y, 5.5, 4);
      box(ctx, '#6b7b5a', x + 0.9, y + 1, 3, 2);
      disc(ctx, '#8a9a7a', x + 4, y + 2, 1);
      disc(ctx, '#4a4a4a', x + 0.9, y + 2, 0.8);
    }
  }
}
