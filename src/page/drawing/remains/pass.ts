import { WRECK_LINGER } from '../../../match/destruction/vehicles';
import { CORPSE_HANDOVER, REMAINS_FADE } from '../../../match/effects/remains';
import { isOutOfSight } from '../../../match/vision/queries';
import { isInView } from '../../../match/world/camera';
import { getById } from '../../../match/world/entity';
import type { BodyRemains, Remains, WreckRemains } from '../../../match/world/records/effects';
import type { Point } from '../../../match/world/records/geometry';
import { field, view } from '../../../match/world/state';
import { surface } from '../surface';
import { isOnBridge } from '../terrain/bridges';
import { type RemainsBakes, remainsBlit, remainsCacheBegin, remainsCacheLive } from './cache';
import { drawRemain } from './painters';

/** How far outside the view a wreck or a body can still be seen, in world pixels. */
const CULL_PAD = 60;

/**
 * Draws what lies on the ground after a fight, or on the bridges, the oldest first. Pieces lie under bodies and wrecks,
 * as they did while those were still drawn as units: otherwise the pieces would suddenly be on top.
 */
export function drawRemains(onBridges: boolean): void {
  const cache = remainsCacheBegin();
  if (field.remains.length === 0) return;
  for (const r of field.remains) if (!('e' in r) && isOnBridge(r) === onBridges) drawInPlace(r, r, cache);
  for (const r of field.remains) {
    if ('e' in r && !isDrawnAsUnit(r) && isOnBridge(r.e) === onBridges) drawInPlace(r, r.e, cache);
  }
  remainsCacheLive(cache);
  surface.ctx.globalAlpha = 1;
}

/**
 * For its first seconds, a body or a wreck is still drawn as a unit; so is a unit that was revived. A guest learns of a
 * death a little late, so the unit may be removed before those seconds are over: then this pass draws its remains at
 * once.
 */
function isDrawnAsUnit({ kind, age, e }: BodyRemains | WreckRemains): boolean {
  return !e.dead || (getById(e.id) === e && age < (kind === 'wreck' ? WRECK_LINGER : CORPSE_HANDOVER));
}

function drawInPlace(r: Remains, place: Readonly<Point>, cache: RemainsBakes): void {
  if (!isInView(place.x, place.y, CULL_PAD) || isOutOfSight(place.x, place.y)) return;
  const x = place.x - view.camX;
  const y = place.y - view.camY;
  const { ctx } = surface;
  const alpha = Math.max(0, Math.min(1, (r.life - r.age) / REMAINS_FADE));
  ctx.globalAlpha = alpha;
  if (cache.on) {
    if (alpha === 1 && (r.kind === 'wreck' || r.kind === 'corpse') && remainsBlit(cache, r, x, y)) return;
    remainsCacheLive(cache);
  }
  drawRemain(ctx, r, x, y);
}
