import type { Building } from '../../../match/world/entity';
import type { SlotColor } from '../../../match/world/match-setup';
import { box, disc, fillDisc, seg } from '../brush';
import { surface } from '../surface';
import type { BuildingLook, Surface2D } from '../types';

/** How far a shot throws the gun back, in px. */
const KICK = 5;

/** The artillery tower; its barrel reaches past the base. */
export function drawBuilding_ARTILLERY_TOWER(
  e: Building,
  sx: number,
  sy: number,
  W: number,
  H: number,
  { bSC, alpha }: BuildingLook,
): void {
  const { ctx } = surface;
  const level = e.upgradeLevel || 1;
  ctx.save();
  ctx.translate(sx + W / 2, sy + H / 2);
  drawBase(ctx, W / 2);
  ctx.save();
  ctx.rotate(e.lastAttackAngle ?? 0);
  ctx.translate(-KICK * Math.max(0, e.recoil), 0);
  drawHousing(ctx, bSC, alpha);
  drawGun(ctx, level >= 2 ? 24 : 20);
  if (level >= 2) {
    ctx.globalAlpha = 0.25 * alpha;
    box(ctx, bSC.glow, -5, -5, 10, 10);
    ctx.globalAlpha = alpha;
    box(ctx, '#999', 12, -3, 1.5, 6);
    ctx.fillRect(16, -3, 1.5, 6);
  }
  ctx.restore();
  seg(ctx, '#888', 0.5, W / 2 - 3, -H / 2 + 3, W / 2 - 1, -H / 2 - 2);
  disc(ctx, '#f44', W / 2 - 1, -H / 2 - 2, 0.8);
  ctx.restore();
}

function drawBase(ctx: Surface2D, half: number): void {
  disc(ctx, '#4a4a3e', 0, 0, half - 1);
  disc(ctx, '#3a3a32', 0, 0, half - 3);
  ctx.fillStyle = '#555';
  for (let k = 0; k < 4; k++) {
    const angle = Math.PI / 4 + (k * Math.PI) / 2;
    fillDisc(ctx, Math.cos(angle) * (half - 2), Math.sin(angle) * (half - 2), 1.5);
  }
  ctx.strokeStyle = '#555548';
  ctx.lineWidth = 1;
  ctx.beginPath();
  ctx.arc(0, 0, half - 2, 0, Math.PI * 2);
  ctx.stroke();
  disc(ctx, '#4a4a44', 0, 0, 8);
  ctx.strokeStyle = '#333';
  ctx.lineWidth = 0.7;
  ctx.stroke();
  disc(ctx, '#555550', 0, 0, 6);
}

function drawHousing(ctx: Surface2D, colours: SlotColor, alpha: number): void {
  box(ctx, '#505048', -5, -5, 10, 10);
  ctx.globalAlpha = 0.5 * alpha;
  box(ctx, colours.col, -5, -2, 10, 4);
  ctx.globalAlpha = alpha;
  ctx.strokeStyle = '#3a3a34';
  ctx.lineWidth = 0.5;
  ctx.beginPath();
  for (const y of [-2.5, 2.5]) {
    ctx.moveTo(-5, y);
    ctx.lineTo(5, y);
  }
  ctx.stroke();
  box(ctx, '#444', -7, -2.5, 3, 5);
}

function drawGun(ctx: Surface2D, length: number): void {
  box(ctx, '#666660', 4, -3.5, 5, 7);
  box(ctx, '#777770', 8, -2.5, length - 8, 5);
  box(ctx, '#6a6a62', 8, -2, length - 10, 4);
  box(ctx, '#888880', length - 2, -4, 4, 8);
  box(ctx, '#555', length - 1, -3, 1, 6);
  ctx.fillRect(length + 1, -3, 1, 6);
  box(ctx, '#222', length + 1, -1.2, 2, 2.4);
  box(ctx, 'rgba(80,60,30,0.3)', length - 5, -1.5, 4, 3);
}
