import type { Building } from '../../../match/world/entity';
import { surface } from '../surface';
import type { BuildingLook } from '../types';

/** A plain block in the side's colour with its initials for a building whose art isn't drawn yet. */
export function drawBuildingStandIn(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  look: BuildingLook,
): void {
  const { ctx } = surface;
  ctx.fillStyle = look.C.mid;
  ctx.fillRect(sx + 1, sy + 1, W - 2, H - 2);
  ctx.fillStyle = look.C.roof;
  ctx.fillRect(sx + 4, sy + 4, W - 8, H - 8);
  ctx.strokeStyle = look.C.lite;
  ctx.lineWidth = 1;
  ctx.strokeRect(sx + 1.5, sy + 1.5, W - 3, H - 3);
  ctx.fillStyle = look.C.acc;
  ctx.font = 'bold 11px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillText(initials(e.type), sx + W / 2, sy + H / 2);
}

/** "OIL_DERRICK" reads "OD". */
function initials(type: string): string {
  const gap = type.indexOf('_');
  return gap < 0 ? type.slice(0, 2) : type.charAt(0) + type.charAt(gap + 1);
}
