import { isMapView } from '../../../match/world/camera';
import type { Building, Entity, Unit } from '../../../match/world/entity';
import { FOG_SEEN, SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { debug, selection, view } from '../../../match/world/state';
import { disc } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';

/** The smallest radius of a unit's mark, and half the smallest side of a building's, in screen pixels. */
export const BLIP_MIN_PX = 2.2;

/** Screen pixels between an aircraft and its shadow. */
const BLIP_AIR_LIFT_PX = 3;

const NOBODYS_COLOUR = '#888';
const REMEMBERED_ALPHA = 0.55;

/**
 * In the map view, draws an entity as a mark in its side's minimap colour, large enough to be seen. The dead, animals
 * and civilians get no mark. Returns false when the entity's art must be drawn instead. `cx` and `cy` are its middle,
 * relative to the camera.
 */
export function drawBlip(e: Entity, cx: number, cy: number, fog?: number): boolean {
  if (!isMapView() || !debug.lodEnabled) return false;
  if (e.dead || (!e.isBuilding && isCreature(e))) return true;
  const { ctx } = surface;
  ctx.globalAlpha = fog === FOG_SEEN ? REMEMBERED_ALPHA : 1;
  if (e.isBuilding) drawFootprint(ctx, e, cx, cy);
  else drawDisc(ctx, e, cx, cy);
  ctx.globalAlpha = 1;
  return true;
}

function isCreature(e: Unit): boolean {
  const { def } = e;
  return Boolean(def.critter || def.civilian);
}

function drawFootprint(ctx: Surface2D, e: Building, cx: number, cy: number): void {
  const px = 1 / view.camZoom;
  const rx = Math.max(BLIP_MIN_PX * px, e.w * 0.5);
  const ry = Math.max(BLIP_MIN_PX * px, e.h * 0.5);
  const slot = getSlot(e.side);
  ctx.fillStyle = slot ? SLOT_COLORS[slot.colorIdx].minimap : NOBODYS_COLOUR;
  ctx.fillRect(cx - rx, cy - ry, 2 * rx, 2 * ry);
  if (!selection.selectedIds.has(e.id)) return;
  const gap = 1.5 * px;
  ctx.strokeStyle = '#fff';
  ctx.lineWidth = px;
  ctx.strokeRect(cx - rx - gap, cy - ry - gap, 2 * (rx + gap), 2 * (ry + gap));
}

function drawDisc(ctx: Surface2D, e: Unit, cx: number, cy: number): void {
  const px = 1 / view.camZoom;
  const r = Math.max(BLIP_MIN_PX * px, e.def.ring * 0.5);
  // Only the shadow shows that the unit flies.
  if (e.def.moveType === 'air') disc(ctx, 'rgba(0,0,0,0.35)', cx, cy + BLIP_AIR_LIFT_PX * px, 0.8 * r);
  const slot = getSlot(e.side);
  disc(ctx, slot ? SLOT_COLORS[slot.colorIdx].minimapUnit : NOBODYS_COLOUR, cx, cy, r);
  if (!selection.selectedIds.has(e.id)) return;
  ctx.strokeStyle = '#fff';
  ctx.lineWidth = px;
  ctx.beginPath();
  ctx.arc(cx, cy, r + 1.5 * px, 0, Math.PI * 2);
  ctx.stroke();
}
