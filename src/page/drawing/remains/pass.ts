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

/** Remains up to this many world pixels outside the view are still drawn, because part of them can reach into it. */
const CULL_PAD = 60;

/**
 * Draws the remains that lie on the ground or, with `onBridges`, those on bridges; the oldest first. Loose pieces
 * always lie below bodies and wrecks, as they do while a body or a wreck is still drawn as a unit. Otherwise the pieces
 * would suddenly jump to the top.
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
 * For its first seconds, a body or a wreck is still drawn as a unit; so is a unit that was revived. On a guest's
 * computer, the unit may be removed earlier, because news of a death arrives a little late. Then its remains are drawn
 * at once.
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
