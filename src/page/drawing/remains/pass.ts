import { WRECK_LINGER } from '../../../match/destruction/vehicles';
import { CORPSE_HANDOVER, REMAINS_FADE } from '../../../match/effects/remains';
import { isOutOfSight } from '../../../match/vision/queries';
import { getById } from '../../../match/world/entity';
import { T_BRIDGE } from '../../../match/world/match-setup';
import type { BodyRemains, Remains, WreckRemains } from '../../../match/world/records/effects';
import type { Point } from '../../../match/world/records/geometry';
import { field, view } from '../../../match/world/state';
import { getTile, tileOf } from '../../../match/world/tiles';
import { surface } from '../surface';
import { isInView } from '../terrain/marks';
import { type RemainsBakes, remainsBlit, remainsCacheBegin, remainsCacheLive } from './cache';
import { drawRemain } from './painters';

/** World pixels outside the view within which a wreck or a body still reaches into it. */
const CULL_PAD = 60;

/** Everything that lies on the ground after a fight. */
export function drawRemains(): void {
  drawLying(false);
}

/** The decks of the bridges are drawn over the ground, so what lies on them follows. */
export function drawRemainsOnBridges(): void {
  if (surface.bridgeTiles.length > 0) drawLying(true);
}

/**
 * The oldest undermost. Pieces lie under bodies and wrecks, as they did while those were still drawn as units: none may
 * jump to the top when this pass takes them over.
 */
function drawLying(onBridges: boolean): void {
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
 * At first a body or a wreck is still a unit on the field; one that was revived is so again. A guest sees the death a
 * little late but loses the unit when its host does, so there it is younger at the hand-over.
 */
function isDrawnAsUnit({ kind, age, e }: BodyRemains | WreckRemains): boolean {
  return !e.dead || (getById(e.id) === e && age < (kind === 'wreck' ? WRECK_LINGER : CORPSE_HANDOVER));
}

/** So near to a deck, in world pixels, a wreck or a body beside it reaches onto it. */
const REACH = 16;

function isOnBridge({ x, y }: Readonly<Point>): boolean {
  if (surface.bridgeTiles.length === 0) return false;
  for (let ty = tileOf(y - REACH); ty <= tileOf(y + REACH); ty++) {
    for (let tx = tileOf(x - REACH); tx <= tileOf(x + REACH); tx++) if (getTile(tx, ty) === T_BRIDGE) return true;
  }
  return false;
}

function drawInPlace(r: Remains, place: Readonly<Point>, cache: RemainsBakes): void {
  const x = place.x - view.camX;
  const y = place.y - view.camY;
  if (!isInView(x, y, CULL_PAD) || isOutOfSight(place.x, place.y)) return;
  const { ctx } = surface;
  const alpha = Math.max(0, Math.min(1, (r.life - r.age) / REMAINS_FADE));
  ctx.globalAlpha = alpha;
  if (cache.on) {
    if (alpha === 1 && (r.kind === 'wreck' || r.kind === 'corpse') && remainsBlit(cache, r, x, y)) return;
    remainsCacheLive(cache);
  }
  drawRemain(ctx, r, x, y);
}
