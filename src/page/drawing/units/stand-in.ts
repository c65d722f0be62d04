import type { Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import { _FOOT_SOLDIERS, _selRings } from '../../../match/world/type-sets';
import { UDEF } from '../../../match/world/units';
import { surface } from '../surface';
import type { UnitLook } from '../types';

/** Ring radius of the types that have none of their own. */
const PLAIN_RADIUS = 12;

/** A plain silhouette in the side's colour for a unit whose art isn't drawn yet: its size, heading and element. */
export function drawUnitStandIn(e: Unit, s: Point, look: UnitLook): void {
  const { ctx } = surface;
  const r = Math.min(70, (_selRings[e.type] ?? PLAIN_RADIUS) * 0.8);
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle);
  ctx.beginPath();
  if (_FOOT_SOLDIERS.has(e.type)) ctx.arc(0, 0, 4, 0, Math.PI * 2);
  else if (UDEF[e.type].moveType === 'air') traceArrow(ctx, r);
  else if (UDEF[e.type].moveType === 'sea') traceHull(ctx, r);
  else ctx.rect(-r, -r * 0.6, r * 2, r * 1.2);
  ctx.fillStyle = look.col;
  ctx.fill();
  ctx.strokeStyle = look.lcol;
  ctx.lineWidth = 1;
  ctx.stroke();
  if (!surface._noTurret && !_FOOT_SOLDIERS.has(e.type)) {
    ctx.rotate(e.turretAngle - e.facingAngle);
    ctx.fillStyle = look.acol;
    ctx.fillRect(0, -1.5, r, 3);
  }
  ctx.restore();
}

function traceArrow(ctx: CanvasRenderingContext2D, r: number): void {
  ctx.moveTo(r, 0);
  ctx.lineTo(-r * 0.7, r * 0.8);
  ctx.lineTo(-r * 0.35, 0);
  ctx.lineTo(-r * 0.7, -r * 0.8);
  ctx.closePath();
}

function traceHull(ctx: CanvasRenderingContext2D, r: number): void {
  ctx.moveTo(r * 1.1, 0);
  ctx.lineTo(r * 0.5, r * 0.35);
  ctx.lineTo(-r, r * 0.3);
  ctx.lineTo(-r, -r * 0.3);
  ctx.lineTo(r * 0.5, -r * 0.35);
  ctx.closePath();
}
