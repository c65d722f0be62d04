import { interceptorCellOffset } from '../../../match/strikes/interceptor-batteries';
import { interceptInterval } from '../../../match/strikes/interceptor-specs';
import type { Unit } from '../../../match/world/entity';
import type { InterceptorBattery } from '../../../match/world/units';
import { box, disc } from '../brush';
import type { Surface2D } from '../types';

/** A ship's launcher with all its cells ready. */
export function paintInterceptorCells(
  ctx: Surface2D,
  battery: Readonly<InterceptorBattery>,
  lcol: string,
  scale = 1,
): void {
  for (let i = 0; i < battery.max; i++) {
    ctx.save();
    enterCell(ctx, battery, i, scale);
    box(ctx, lcol, -1.6, -1.6, 3.2, 3.2);
    disc(ctx, '#eef3f8', 0, 0, 1.15);
    disc(ctx, '#2f7fd8', 0, 0, 0.5);
    ctx.restore();
  }
}

/**
 * Draws the cells that aren't ready over the ready ones: the one that has just fired, the one being filled, empty ones.
 */
export function drawSpentInterceptors(
  ctx: Surface2D,
  e: Unit,
  battery: Readonly<InterceptorBattery>,
  lcol: string,
  scale = 1,
): void {
  const stock = e.ammo ?? battery.max;
  const heat = e.interceptCooldown > 0 ? Math.min(1, e.interceptCooldown / interceptInterval(e, battery)) : 0;
  for (let i = stock; i < battery.max; i++) {
    ctx.save();
    enterCell(ctx, battery, i, scale);
    if (i === stock && heat > 0) {
      box(ctx, `rgba(255,${Math.round(150 + 70 * heat)},70,${0.35 + 0.55 * heat})`, -1.6, -1.6, 3.2, 3.2);
      // Small cells stand too close together for a lid to slide aside.
      if (scale === 1) box(ctx, lcol, -1.6 - 2.6 * heat, -1.6, 1.2, 3.2);
    } else {
      box(ctx, '#0c0e10', -1.6, -1.6, 3.2, 3.2);
      if (i === stock) {
        const filled = Math.max(0, Math.min(1, e.ammoReloadTimer / (battery.reload / battery.max)));
        box(ctx, 'rgba(110,200,255,0.75)', -1.6, 1.6 - 3.2 * filled, 3.2, 3.2 * filled);
      }
    }
    ctx.restore();
  }
}

/** Moves to a cell, and paints its frame over whatever was drawn there. */
function enterCell(ctx: Surface2D, battery: Readonly<InterceptorBattery>, i: number, scale: number): void {
  const { x, y } = interceptorCellOffset(battery, i);
  ctx.translate(x, y);
  ctx.scale(scale, scale);
  box(ctx, '#23272c', -2.1, -2.1, 4.2, 4.2);
}
