import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { clock } from '../../../match/world/state';
import { box, oval, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { _tankLugs, aimOnHull, DUST, enterHull, lightFlanks, mountTurret, treadPhase } from './hull';
import { _drawTurret_HEAVY_TANK, _drawTurret_TANK } from './turrets';

/** How far a shot rocks the whole tank back from where its gun points, in px. */
const ROCK = { TANK: 0.8, HEAVY_TANK: 1.2 };

/** The main battle tank. */
export function _drawUnit_TANK(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const recoil = recoilOf(e);
  ctx.save();
  enterRockedHull(ctx, e, s, recoil * ROCK.TANK);
  box(ctx, 'rgba(0,0,0,0.35)', -13, -15, 26, 30);
  drawTracks(ctx, e, -12, 7, 5, 14, 2, '#222', '#111');
  drawTankHull(ctx, look);
  if (look.moving) oval(ctx, DUST, 6.7, 16.5, 2.6, 5);
  mountTurret(ctx, _drawTurret_TANK, look, 0, 0, aimOnHull(e), { recoil });
  ctx.restore();
}

/** The heavy tank. */
export function _drawUnit_HEAVY_TANK(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const recoil = recoilOf(e);
  ctx.save();
  enterRockedHull(ctx, e, s, recoil * ROCK.HEAVY_TANK);
  box(ctx, 'rgba(0,0,0,0.35)', -16, -18, 32, 36);
  drawTracks(ctx, e, -15, 9, 6, 17, 1.6, '#1a1a1a', '#0d0d0d');
  drawHeavyHull(ctx, look);
  if (look.moving) oval(ctx, 'rgba(100,80,50,0.35)', 0, 19.5, 3.2, 7);
  mountTurret(ctx, _drawTurret_HEAVY_TANK, look, 0, -2, aimOnHull(e), { recoil, tick: clock.animTick });
  ctx.restore();
}

function recoilOf(e: Unit): number {
  return Math.max(0, Math.min(1, e._tankRecoil || 0));
}

function enterRockedHull(ctx: Surface2D, e: Unit, s: Point, rock: number): void {
  const aim = e.turretAngle ?? e.facingAngle;
  enterHull(ctx, e, s.x - Math.cos(aim) * rock, s.y - Math.sin(aim) * rock);
}

/** Both runs with their lugs: left edges, width and half the length. */
function drawTracks(
  ctx: Surface2D,
  e: Unit,
  xl: number,
  xr: number,
  w: number,
  half: number,
  lug: number,
  run: string,
  tread: string,
): void {
  ctx.fillStyle = run;
  ctx.fillRect(xl, -half, w, 2 * half);
  ctx.fillRect(xr, -half, w, 2 * half);
  ctx.fillStyle = tread;
  _tankLugs(ctx, xl, xr, w, half, treadPhase(e, clock.gameTime), 4, lug);
  box(ctx, 'rgba(255,255,255,0.10)', xl, -half, 1.2, 2 * half);
  box(ctx, 'rgba(0,0,0,0.30)', xr + w - 1.2, -half, 1.2, 2 * half);
}

function drawTankHull(ctx: Surface2D, { col, lcol, _sc }: UnitLook): void {
  for (const x of [-12.4, 7.4]) {
    box(ctx, _sc.dcol, x, -9, 5, 17);
    for (const y of [-3.6, 2]) box(ctx, 'rgba(0,0,0,0.35)', x, y, 5, 0.6);
    box(ctx, 'rgba(255,255,255,0.10)', x, -9, 5, 0.6);
  }
  shape(ctx, col, -8, -11, -5.5, -14, 5.5, -14, 8, -11, 8, 13, -8, 13);
  shape(ctx, lcol, -8, -11, -5.5, -14, 5.5, -14, 8, -11, 8, -5, -8, -5);
  box(ctx, 'rgba(0,0,0,0.25)', -8, -5.4, 16, 0.8);
  lightFlanks(ctx, -8, -11, 16, 24, 0.17);
  box(ctx, _sc.dcol, -2.6, -10.5, 5.2, 3.6);
  box(ctx, 'rgba(140,200,255,0.75)', -2, -10.5, 4, 0.8);
  for (const x of [-6, 1.5]) {
    box(ctx, '#1b1e22', x, 7.6, 4.5, 4);
    for (const y of [8.4, 9.6, 10.8]) box(ctx, 'rgba(255,255,255,0.12)', x, y, 4.5, 0.4);
  }
  box(ctx, '#2c2f33', 5.6, 11.6, 2.4, 2.2);
  box(ctx, '#6b7078', -7.4, -3, 0.6, 13);
  box(ctx, '#ffe9a8', -6.2, -13.2, 1.4, 1);
  box(ctx, '#ffe9a8', 4.8, -13.2, 1.4, 1);
}

function drawHeavyHull(ctx: Surface2D, { col, lcol, acol, _sc }: UnitLook): void {
  for (const x of [-15.6, 9.6]) {
    for (const [i, y] of [-13, -4.2, 4.6].entries()) {
      box(ctx, i === 1 ? col : _sc.dcol, x, y, 6, 8.2);
      box(ctx, 'rgba(255,255,255,0.14)', x, y, 6, 0.7);
    }
  }
  shape(ctx, col, -10, -12, -6, -17, 6, -17, 10, -12, 10, 12, 7, 16, -7, 16, -10, 12);
  box(ctx, lcol, -8.4, -14, 16.8, 6);
  for (const x of [-4.5, -0.3, 3.9]) box(ctx, 'rgba(0,0,0,0.35)', x, -14, 0.6, 6);
  for (const y of [-12, -10]) box(ctx, 'rgba(0,0,0,0.20)', -8.4, y, 16.8, 0.5);
  lightFlanks(ctx, -10, -12, 20, 24, 0.14);
  box(ctx, acol, -1.2, 5, 2.4, 10);
  box(ctx, 'rgba(0,0,0,0.35)', -1.2, 9, 2.4, 0.8);
  for (const side of [-1, 1]) {
    const x = 5 * side;
    shape(ctx, '#1b1e22', x - 2.6, 9, x - 1.4, 6.8, x + 1.4, 6.8, x + 2.6, 9, x + 1.4, 11.2, x - 1.4, 11.2);
    for (const y of [7.8, 9, 10.2]) box(ctx, 'rgba(255,255,255,0.14)', x - 1.8, y, 3.6, 0.4);
  }
  box(ctx, '#14171a', -3, -16.4, 6, 1.8);
  box(ctx, 'rgba(110,230,255,0.85)', -2.4, -16, 4.8, 0.7);
  box(ctx, '#ff5a4a', -6.4, 14.6, 1.6, 0.9);
  box(ctx, '#ff5a4a', 4.8, 14.6, 1.6, 0.9);
}
