import { getAttackRate } from '../../../match/combat/reload';
import type { Building } from '../../../match/world/entity';
import { disc } from '../brush';
import type { Surface2D } from '../types';

const TURRET_FLASH_DUR = 0.12;

/** Strength of a turret's muzzle flash, 0 to 1, computed from its reload timer. */
export function turretFlashAlpha(e: Building): number {
  if (!(e.attackTimer > 0)) return 0;
  const since = 1 / getAttackRate(e) - e.attackTimer;
  return since >= 0 && since < TURRET_FLASH_DUR ? 1 - since / TURRET_FLASH_DUR : 0;
}

/** The muzzle flash at (x, y) in the turret's own coordinates, where x runs along the barrel. */
export function drawTurretFlash(ctx: Surface2D, e: Building, x: number, y: number, r: number): void {
  const strength = turretFlashAlpha(e);
  if (strength <= 0) return;
  ctx.save();
  ctx.globalAlpha = 0.9 * strength;
  const glow = ctx.createRadialGradient(x, y, 0, x, y, r);
  glow.addColorStop(0, '#ffffff');
  glow.addColorStop(0.4, '#ffd66a');
  glow.addColorStop(1, 'rgba(255,140,20,0)');
  disc(ctx, glow, x, y, r);
  ctx.restore();
}
