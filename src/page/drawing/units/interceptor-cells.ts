import { interceptorCellOffset } from '../../../match/strikes/interceptor-batteries';
import { interceptInterval } from '../../../match/strikes/interceptor-specs';
import type { Unit } from '../../../match/world/entity';
import type { InterceptorBattery } from '../../../match/world/units';
import { box, disc } from '../brush';
import type { Surface2D } from '../types';

/** A ship's launcher, cell by cell: ready ones, the one that has just fired, and the one being filled again. */
export function drawInterceptorCells(
  ctx: Surface2D,
  e: Unit,
  battery: Readonly<InterceptorBattery>,
  lcol: string,
  scale = 1,
): void {
  const stock = e.ammo ?? battery.max;
  const heat = e.interceptCooldown > 0 ? Math.min(1, e.interceptCooldown / interceptInterval(e, battery)) : 0;
  for (let i = 0; i < battery.max; i++) {
    const { x, y } = interceptorCellOffset(battery, i);
    ctx.save();
    ctx.translate(x, y);
    ctx.scale(scale, scale);
    box(ctx, '#23272c', -2.1, -2.1, 4.2, 4.2);
    if (i < stock) {
      box(ctx, lcol, -1.6, -1.6, 3.2, 3.2);
      disc(ctx, '#eef3f8', 0, 0, 1.15);
      disc(ctx, '#2f7fd8', 0, 0, 0.5);
    } else if (i === stock && heat > 0) {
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
