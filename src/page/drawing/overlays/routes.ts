import { isFixedWing } from '../../../match/air/bases';
import { isBoxInView } from '../../../match/world/camera';
import { getById, type Unit } from '../../../match/world/entity';
import type { Point } from '../../../match/world/records/geometry';
import type { WaypointLeg } from '../../../match/world/records/orders';
import { clock, selection, view } from '../../../match/world/state';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { wpSeenById, wpSeenPos, wpSeenTrack } from './seen-targets';

/** A route isn't drawn when all of it lies this far outside the view, in world pixels. */
const ROUTE_PAD = 64;

const NO_DASH: number[] = [];
const routeDash = [0, 0];
const legDash = [0, 0];
const homeDash = [0, 0];

/** Where the selected units are going; widths, dashes and numbers have the same size at every zoom. */
export function drawSelectedRoutes(): void {
  wpSeenTrack();
  if (selection.selectedIds.size === 0) return;
  const { ctx } = surface;
  const k = 1 / view.camZoom;
  ctx.globalAlpha = 1;
  setDash(routeDash, 3 * k, 3 * k);
  setDash(legDash, 4 * k, 4 * k);
  setDash(homeDash, 3 * k, 4 * k);
  for (const id of selection.selectedIds) {
    const unit = getById(id);
    if (!unit || unit.isBuilding || unit.dead) continue;
    if (unit.pathIdx < unit.path.length && unit.state !== 'idle') drawRoute(ctx, unit, k);
    // While a unit fights without an order, its waypoints are in `interrupted`.
    const legs = unit.order.waypoints ?? unit.interrupted?.waypoints;
    if (legs?.length) drawLegs(ctx, unit, legs, k);
    if (unit.returningToBase && unit.homeBaseId !== null && isFixedWing(unit)) drawWayHome(ctx, unit, k);
  }
  ctx.setLineDash(NO_DASH);
  ctx.lineDashOffset = 0;
  ctx.globalAlpha = 1;
}

function setDash(dash: number[], on: number, off: number): void {
  dash[0] = on;
  dash[1] = off;
}

function drawRoute(ctx: Surface2D, unit: Unit, k: number): void {
  if (isRouteOffView(unit)) return;
  ctx.strokeStyle = 'rgba(68,170,255,0.3)';
  ctx.lineWidth = k;
  ctx.setLineDash(routeDash);
  ctx.lineDashOffset = 0;
  ctx.beginPath();
  ctx.moveTo(unit.x - view.camX, unit.y - view.camY);
  for (let i = unit.pathIdx; i < unit.path.length; i++) {
    const point = unit.path[i];
    ctx.lineTo(point.x - view.camX, point.y - view.camY);
  }
  ctx.stroke();
}

function isRouteOffView(unit: Unit): boolean {
  let left = unit.x;
  let right = unit.x;
  let top = unit.y;
  let bottom = unit.y;
  for (let i = unit.pathIdx; i < unit.path.length; i++) {
    const point = unit.path[i];
    if (point.x < left) left = point.x;
    else if (point.x > right) right = point.x;
    if (point.y < top) top = point.y;
    else if (point.y > bottom) bottom = point.y;
  }
  return !isBoxInView(left, top, right, bottom, ROUTE_PAD);
}

/** Draws the orders that are queued after the present one, with their numbers. */
function drawLegs(ctx: Surface2D, unit: Unit, legs: WaypointLeg[], k: number): void {
  let from = startOfLegs(unit);
  ctx.lineWidth = 1.2 * k;
  ctx.font = `${8 * k}px monospace`;
  ctx.textAlign = 'left';
  ctx.textBaseline = 'alphabetic';
  for (let i = 0; i < legs.length; i++) {
    const leg = legs[i];
    const to = leg.type === 'move' ? leg : shownTarget(leg.targetId);
    if (!to) continue;
    const attack = leg.type === 'attack' || leg.atk === true;
    drawLeg(ctx, from, to, attack ? 'rgb(255,100,68)' : 'rgb(68,255,170)', k);
    ctx.globalAlpha = 1;
    ctx.fillStyle = '#fff';
    ctx.fillText(String(i + 1), to.x - view.camX + 5 * k, to.y - view.camY - 3 * k);
    from = to;
  }
}

function startOfLegs(unit: Unit): Point {
  if (unit.pathIdx < unit.path.length) return unit.path[unit.path.length - 1];
  return (unit.targetId !== null && shownTarget(unit.targetId)) || unit;
}

/** Where the player last knew a target to be; null when it was never seen. */
function shownTarget(id: number): Point | null {
  const target = getById(id);
  return target ? wpSeenPos(target) : wpSeenById(id);
}

function drawLeg(ctx: Surface2D, from: Point, to: Point, colour: string, k: number): void {
  const x = to.x - view.camX;
  const y = to.y - view.camY;
  ctx.globalAlpha = 0.5;
  ctx.strokeStyle = colour;
  ctx.setLineDash(legDash);
  ctx.lineDashOffset = -((4 * clock.animTick) % 8) * k;
  ctx.beginPath();
  ctx.moveTo(from.x - view.camX, from.y - view.camY);
  ctx.lineTo(x, y);
  ctx.stroke();
  ctx.globalAlpha = 0.7;
  ctx.fillStyle = colour;
  ctx.beginPath();
  ctx.arc(x, y, 3 * k, 0, Math.PI * 2);
  ctx.fill();
}

function drawWayHome(ctx: Surface2D, unit: Unit, k: number): void {
  const base = getById(unit.homeBaseId);
  if (!base) return;
  ctx.globalAlpha = 1;
  ctx.strokeStyle = 'rgba(224,163,46,0.6)';
  ctx.lineWidth = 1.2 * k;
  ctx.setLineDash(homeDash);
  ctx.lineDashOffset = 0;
  ctx.beginPath();
  ctx.moveTo(unit.x - view.camX, unit.y - view.camY);
  ctx.lineTo(base.x - view.camX, base.y - view.camY);
  ctx.stroke();
}
