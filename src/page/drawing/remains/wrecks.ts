import { _WRECK_GEO } from '../../../match/destruction/wreck-geometry';
import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';
import type { Point } from '../../../match/world/records/geometry';
import type { Surface2D } from '../types';

export { _WRECK_GEO };

/** A burnt-out vehicle at its ground point. */
export function _drawVehicleWreck(ctx: Surface2D, e: Unit, s: Point): void {
  pending('_drawVehicleWreck');
  const geo = _WRECK_GEO[e.type] ?? _WRECK_GEO.TANK;
  ctx.save();
  ctx.translate(s.x, s.y);
  ctx.rotate(e.facingAngle);
  ctx.fillStyle = '#2a2622';
  ctx.fillRect(-geo.hh, -geo.hw, geo.hh * 2, geo.hw * 2);
  ctx.restore();
}
