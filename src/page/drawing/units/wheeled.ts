import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { box, oval, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D, UnitLook } from '../types';
import { aimOnHull, enterHull, LIT, mountTurret, SHADED } from './hull';
import { castTurretShadow, TURRET_SHADOWS } from './turret-shadows';
import { drawTurret_ANTIAIR, drawTurret_APC, drawTurret_SCOUT } from './turrets';

const DUST = 'rgba(80,65,40,0.4)';

/** Where the hull and the three pairs of wheels of a light vehicle lie along its length. */
interface Chassis {
  top: number;
  length: number;
  glacis: number;
  wheels: readonly number[];
}

/** The shade where a tyre meets the ground. */
const WHEEL_SHADE = 'rgba(0,0,0,0.28)';

const APC: Chassis = { top: -13, length: 28, glacis: 7, wheels: [-11, -3, 7] };
const ANTIAIR: Chassis = { top: -11, length: 24, glacis: 6, wheels: [-10, -2, 6] };

/** The troop carrier. */
export function drawUnit_APC(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  box(ctx, 'rgba(0,0,0,0.35)', -16, -14, 32, 30);
  drawChassis(ctx, APC, look);
  box(ctx, look.acol, -4, 1, 8, 8);
  box(ctx, 'rgba(0,0,0,0.45)', -3, 2, 6, 6);
  box(ctx, '#666', -4, 1, 8, 1);
  castTurretShadow(ctx, TURRET_SHADOWS.APC, -5, aimOnHull(e));
  mountTurret(ctx, drawTurret_APC, look, 0, -5, aimOnHull(e));
  box(ctx, 'rgba(120,180,255,0.6)', -7, -12, 4, 2);
  box(ctx, 'rgba(120,180,255,0.6)', 3, -12, 4, 2);
  box(ctx, '#333', 5, 13, 3, 3);
  if (look.moving) oval(ctx, DUST, 6, 18, 2, 4);
  seg(ctx, look.acol, 1, 4, -11, 4, -20);
  ctx.restore();
}

/** The anti-air vehicle. */
export function drawUnit_ANTIAIR(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  oval(ctx, 'rgba(0,0,0,0.18)', 0, 2, 12, 8);
  drawChassis(ctx, ANTIAIR, look);
  box(ctx, '#333', 5, 11, 3, 3);
  if (look.moving) oval(ctx, DUST, 6, 16, 2, 4);
  castTurretShadow(ctx, TURRET_SHADOWS.ANTIAIR, 0, aimOnHull(e));
  mountTurret(ctx, drawTurret_ANTIAIR, look, 0, 0, aimOnHull(e));
  ctx.restore();
}

function drawChassis(ctx: Surface2D, { top, length, glacis, wheels }: Chassis, { col, lcol }: UnitLook): void {
  for (const y of wheels) {
    for (const x of [-15, 10]) {
      box(ctx, WHEEL_SHADE, x - 0.4, y - 0.4, 6.4, 6.6);
      box(ctx, '#1a1a1a', x, y - 1, 5, 6);
      ctx.fillStyle = '#0d0d0d';
      for (let groove = 0; groove < 3; groove++) ctx.fillRect(x, y - 1 + 2 * groove, 5, 1);
    }
  }
  // The frame with the axles fills the gap between the wheels and the hull.
  box(ctx, '#1f2226', -10, top + 2, 20, length - 5);
  box(ctx, col, -9, top, 18, length);
  box(ctx, lcol, -8, top, 16, glacis);
  const side = top + glacis;
  box(ctx, lcol, -9, side, 3, length - glacis - 4);
  box(ctx, lcol, 6, side, 3, length - glacis - 4);
  box(ctx, LIT, -9, top, 3, length);
  box(ctx, SHADED, 6, top, 3, length);
  box(ctx, 'rgba(255,255,255,0.22)', -8, top, 16, 0.7);
  box(ctx, 'rgba(0,0,0,0.28)', -9, side - 0.4, 18, 0.8);
  for (const y of wheels) {
    box(ctx, 'rgba(255,255,255,0.10)', -15, y - 1, 1.2, 6);
    box(ctx, 'rgba(0,0,0,0.30)', 13.8, y - 1, 1.2, 6);
  }
  box(ctx, col, -7, top + length - 4, 14, 4);
  box(ctx, 'rgba(0,0,0,0.28)', -7, top + length - 4.4, 14, 0.7);
}

/** The scout car, an open frame between its wheels. */
export function drawUnit_SCOUT(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  ctx.save();
  enterHull(ctx, e, s.x, s.y);
  oval(ctx, 'rgba(0,0,0,0.22)', 1.5, 2, 9, 6);
  for (const y of [-8, 7]) {
    drawTyre(ctx, -9, y, true);
    drawTyre(ctx, 3, y, false);
  }
  for (const y of [-8, 7]) seg(ctx, '#2e2e2e', 1.8, -6, y, 6, y);
  for (const x of [-4, 4]) seg(ctx, '#3a3a3a', 1.4, x, -8, x, 7);
  drawTub(ctx, look);
  drawCage(ctx);
  seg(ctx, '#b9bec4', 0.7, 4.4, -5, 6.4, -13);
  mountTurret(ctx, drawTurret_SCOUT, look, 0, 0, aimOnHull(e));
  ctx.restore();
}

function drawTyre(ctx: Surface2D, x: number, y: number, isLeft: boolean): void {
  box(ctx, WHEEL_SHADE, x - 0.4, y - 3.2, 7.4, 8);
  box(ctx, '#1b1b1b', x, y - 3.8, 6, 7.6);
  ctx.fillStyle = '#0d0d0d';
  for (let groove = 0; groove < 4; groove++) ctx.fillRect(x, y - 2.9 + 1.9 * groove, 6, 0.9);
  if (isLeft) box(ctx, 'rgba(255,255,255,0.10)', x, y - 3.8, 1, 7.6);
  else box(ctx, 'rgba(0,0,0,0.28)', x + 5, y - 3.8, 1, 7.6);
  box(ctx, '#3a3a3a', x + 1.9, y - 0.9, 2.2, 1.8);
  box(ctx, '#525252', x + 1.9, y - 0.9, 2.2, 0.6);
}

function drawTub(ctx: Surface2D, { col, sc }: UnitLook): void {
  shape(ctx, sc.dcol, 0, -11, 4.6, -7.6, 5.4, 5.2, -5.4, 5.2, -4.6, -7.6);
  shape(ctx, col, 0, -9.8, 3.7, -7, 4.4, 4.2, -4.4, 4.2, -3.7, -7);
  ctx.save();
  ctx.clip();
  box(ctx, LIT, -4.4, -10, 1.7, 15);
  box(ctx, SHADED, 2.8, -10, 1.7, 15);
  ctx.restore();
  seg(ctx, 'rgba(0,0,0,0.14)', 0.5, -4, -3.4, 4, -3.4);
  shape(ctx, 'rgba(150,200,220,0.35)', -3.4, -6.4, 3.4, -6.4, 2.8, -3.6, -2.8, -3.6);
  ctx.strokeStyle = '#2a2a2a';
  ctx.lineWidth = 0.5;
  ctx.stroke();
  box(ctx, '#1d2026', -3.2, -2.6, 2.6, 3.4);
  box(ctx, '#1d2026', 0.6, -2.6, 2.6, 3.4);
}

/** A frame of four bars, and the spare wheel behind it. */
function drawCage(ctx: Surface2D): void {
  for (const x of [-4, 4]) seg(ctx, '#8e949c', 1.1, x, -3, x, 1.4);
  for (const y of [-3, 1.4]) seg(ctx, '#8e949c', 1.1, -4, y, 4, y);
  seg(ctx, 'rgba(255,255,255,0.28)', 0.5, -3.6, -3, -3.6, 1.4);
  box(ctx, '#1b1b1b', -3.4, 4.4, 6.8, 2.8);
  ctx.fillStyle = '#0d0d0d';
  for (let groove = 0; groove < 3; groove++) ctx.fillRect(-3.4, 4.7 + 0.9 * groove, 6.8, 0.45);
  box(ctx, 'rgba(255,255,255,0.10)', -3.4, 4.4, 6.8, 0.6);
}
