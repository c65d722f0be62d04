import type { Order } from '../../../match/order';
import type { Entity } from '../../../match/world/entity';
import { clock, view } from '../../../match/world/state';
import { following } from '../../../multiplayer/net';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { drawSite } from './build-ghost';

/*
 * Only the host can put up a building, fire a missile or blow something up, so a guest sees the result of such an order
 * late. Until then, marks show that the order is on its way.
 */

const WAITING: ReadonlySet<string> = new Set<Order['action']>([
  'SELL',
  'EJECT',
  'THAWK_UNLOAD',
  'SELF_DESTRUCT',
  'KILL_UNITS',
  'MISSILE',
  'SHADOW_DRONE',
]);

const COLOUR = '#ffdd44';
const DASH = [4, 4];
const SOLID: number[] = [];
/** Speed of the marching dashes, px/s. */
const MARCH = 40;

export function drawOrdersUnderWay(): void {
  const { ctx } = surface;
  for (const { message, addressees } of following.mpOrders.values()) {
    if (message.action === 'BUILD') drawSite(ctx, message.btype, message.tx, message.ty, COLOUR);
    if (!WAITING.has(message.action)) continue;
    ctx.strokeStyle = COLOUR;
    ctx.lineWidth = 2;
    ctx.setLineDash(DASH);
    ctx.lineDashOffset = -MARCH * clock.animTick;
    for (const one of addressees) strokeRingAround(ctx, one);
    ctx.setLineDash(SOLID);
  }
}

const UNIT_RING = 16;
/** Radius of a building's ring, as a share of the building's longer side. */
const BUILDING_RING = 0.6;

/** A circle around a unit or a building, in the current stroke style. */
export function strokeRingAround(ctx: Surface2D, { isBuilding, x, y, w, h }: Entity): void {
  ctx.beginPath();
  ctx.arc(x - view.camX, y - view.camY, isBuilding ? BUILDING_RING * Math.max(w, h) : UNIT_RING, 0, 2 * Math.PI);
  ctx.stroke();
}
