import { getById } from '../../../match/world/entity';
import { SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { view } from '../../../match/world/state';
import { net } from '../../../multiplayer/net';
import type { CoPresence } from '../../../multiplayer/records/session';
import { coPresLive } from '../../../multiplayer/session/co-presence';
import { box, seg, shape } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { strokeRingAround } from './orders-under-way';

/*
 * Shows where the other player of a shared side is looking and what they order, in the colour of their own seat. Lines
 * and the pointer have the same size at every zoom.
 */

const SOLID: number[] = [];

/** Draws rings around what the partner has selected, under the units. */
export function drawCoPresence(): void {
  const partner = coPresLive();
  if (!partner) return;
  const { ctx } = surface;
  const k = 1 / view.camZoom;
  ctx.strokeStyle = slotOf(partner).colour;
  ctx.lineWidth = 1.5 * k;
  ctx.setLineDash([5 * k, 4 * k]);
  for (const id of partner.s) {
    const one = getById(id);
    if (one && !one.dead) strokeRingAround(ctx, one);
  }
  ctx.setLineDash(SOLID);
}

function slotOf({ side }: CoPresence): { colour: string; name: string } {
  const { colorIdx, name } = getSlot(side)!;
  return { colour: SLOT_COLORS[colorIdx].hud, name: name || side };
}

/** The partner's order lines and pointer, above everything in the world. */
export function drawCoPresenceTop(): void {
  const partner = coPresLive();
  if (!partner) return;
  drawOrder(surface.ctx, partner);
  if (partner.c) drawPointer(surface.ctx, partner, partner.c);
}

/** Seconds for which an order's lines fade. */
const ORDER_SHOWN_S = 2;

/** The lines follow the units on their way. */
function drawOrder(ctx: Surface2D, { o: order, oAt }: CoPresence): void {
  const left = 1 - (net.coPresClock - oAt) / ORDER_SHOWN_S;
  if (!order || left <= 0) return;
  const { k: kind, x, y, u, p } = order;
  const colour = kind === 'attack' ? '#ff4444' : '#44ff66';
  const { camX, camY, camZoom } = view;
  ctx.globalAlpha = left;
  for (const [i, id] of u.entries()) {
    const unit = getById(id);
    if (!unit || unit.dead) continue;
    const [toX, toY] = p ? [p[2 * i], p[2 * i + 1]] : [x, y];
    seg(ctx, colour, 1.5 / camZoom, unit.x - camX, unit.y - camY, toX - camX, toY - camY);
  }
  ctx.globalAlpha = 1;
}

function drawPointer(ctx: Surface2D, partner: CoPresence, [wx, wy]: [number, number]): void {
  const { colour, name } = slotOf(partner);
  ctx.save();
  ctx.translate(wx - view.camX, wy - view.camY);
  ctx.scale(1 / view.camZoom, 1 / view.camZoom);
  ctx.lineJoin = 'round';
  shape(ctx, colour, 0, 0, 0, 14, 4.5, 10, 10, 10);
  ctx.strokeStyle = '#000';
  ctx.lineWidth = 1.5;
  ctx.stroke();
  ctx.fillStyle = colour;
  ctx.font = '11px monospace';
  ctx.textAlign = 'left';
  ctx.textBaseline = 'top';
  ctx.fillText(name, 11, 8);
  ctx.restore();
}

/** The partner's camera and pointer. Scales are minimap pixels per world pixel, `unit` is the width of a thin line. */
export function drawCoPresenceMinimap(pen: Surface2D, scaleX: number, scaleY: number, unit: number): void {
  const partner = coPresLive();
  if (!partner) return;
  const { v: camera, c: pointer } = partner;
  const { colour } = slotOf(partner);
  pen.strokeStyle = colour;
  pen.lineWidth = unit;
  if (camera) pen.strokeRect(camera[0] * scaleX, camera[1] * scaleY, camera[2] * scaleX, camera[3] * scaleY);
  if (pointer) box(pen, colour, pointer[0] * scaleX - 1.5 * unit, pointer[1] * scaleY - 1.5 * unit, 3 * unit, 3 * unit);
}
