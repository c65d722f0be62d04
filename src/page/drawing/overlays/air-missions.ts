/*
 * Draws the operation points of selected air bases and the route of a mission that is still being
 * planned. `drawAirOpOverlay` subtracts the camera from each position itself, while `drawAirPlan`
 * shifts the whole context once and lets its helpers work in map coordinates. Line widths, dashes
 * and markers are multiplied by the result of `screenPixel`, but the leash and loiter circles are
 * not, because they show real distances on the map. Both paths wrap their context changes in
 * `save` and `restore`.
 */
import { airBaseLocalToWorld, CARRIER_DECK } from '../../../match/air/base-frames';
import { AIRBASE_GEO } from '../../../match/air/field-layout';
import { AIR_LOITER_R } from '../../../match/air/flight';
import { AIR_MISSION_MAX_WPS, AIR_OP_LEASH } from '../../../match/air/missions';
import { type Entity, getById } from '../../../match/world/entity';
import { TAU } from '../../../match/world/numbers';
import type { Point } from '../../../match/world/records/geometry';
import { clock, pointer, selection, view } from '../../../match/world/state';
import type { Armed } from '../../input/armed';
import { newMission } from '../../input/mission-planner';
import { disc } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { screenPixel, writeOnMap } from './screen-size';

// ---------------------------------------------------------------- Air Operations

const OPERATION = '#78c8ff';
/**
 * How far the dashes move, in map px, while `clock.animTick` grows by 1.
 */
const MARCH = 8;

/** Draws the operation point of every selected air base. */
export function drawAirOpOverlay(): void {
  if (selection.selectedIds.size === 0) return;
  for (const id of selection.selectedIds) {
    const base = getById(id);
    // A selected id may belong to a dead unit, to none at all, or to one without a deck or an
    // operation point; such ids are passed over.
    if (base && !base.dead && base.deck?.airOp) drawOperation(surface.ctx, base, base.deck.airOp, screenPixel());
  }
}

function drawOperation(ctx: Surface2D, base: Entity, point: Point, k: number): void {
  const x = point.x - view.camX;
  const y = point.y - view.camY;
  const r = 9 * k;
  ctx.save();
  ctx.strokeStyle = 'rgba(120,200,255,0.8)';
  ctx.lineWidth = 1.4 * k;
  ctx.setLineDash([7 * k, 5 * k]);
  // One dash and one gap are 7k + 5k = 12k long, so wrapping the offset at 12k causes no visible
  // jump. The minus sign makes the dashes run from the base to the point: with k = 1 and
  // `animTick` = 2, 16 % 12 gives an offset of -4.
  ctx.lineDashOffset = -((clock.animTick * MARCH) % (12 * k));
  ctx.beginPath();
  ctx.moveTo(base.x - view.camX, base.y - view.camY);
  ctx.lineTo(x, y);
  ctx.stroke();
  ctx.setLineDash([3 * k, 4 * k]);
  ctx.beginPath();
  ctx.arc(x, y, AIR_OP_LEASH, 0, TAU);
  ctx.stroke();

  ctx.setLineDash([]);
  ctx.strokeStyle = OPERATION;
  ctx.lineWidth = 2 * k;
  ctx.beginPath();
  ctx.arc(x, y, r, 0, TAU);
  // Each tick crosses the circle, from 0.5r to 1.7r, which is 4.5k to 15.3k from the centre.
  // `moveTo` keeps the ticks apart from the circle and each other within the one path.
  for (const [dx, dy] of AXES) {
    ctx.moveTo(x + 0.5 * r * dx, y + 0.5 * r * dy);
    ctx.lineTo(x + 1.7 * r * dx, y + 1.7 * r * dy);
  }
  ctx.stroke();
  // At 1.9r, or 17.1k, the label stands just above the tip of the upper tick.
  writeOnMap(ctx, 'AIR OP', x, y - 1.9 * r, OPERATION);
  ctx.restore();
}

const AXES = [
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
] as const;

// ---------------------------------------------------------------- the mission being planned

/** The route of the air mission being planned. It goes on to the cursor as long as more waypoints can be added. */
export function drawAirPlan({ baseId, waypoints, patrol }: Armed<'mission'>): void {
  const base = getById(baseId);
  // A plan holds only the id of its base, so nothing is drawn once that id finds no entity.
  if (!base) return;
  const { ctx } = surface;
  const k = screenPixel();
  ctx.save();
  ctx.translate(-view.camX, -view.camY);
  drawRoute(ctx, base, waypoints, k);
  drawWaypoints(ctx, waypoints, k);
  const last = waypoints.at(-1);
  if (last) drawEnd(ctx, last, patrol, k);
  ctx.restore();
}

/** Draws the route from the base to the cursor, where the next click sets the operation point. */
export function drawOperationPlan({ baseId }: Armed<'airOperation'>): void {
  drawAirPlan(newMission(baseId));
}

function drawRoute(ctx: Surface2D, base: Entity, route: readonly Point[], k: number): void {
  const { rw1, rwY } = AIRBASE_GEO;
  const { cat1 } = CARRIER_DECK;
  // Both starting points are given relative to the base, so they must be converted to map
  // coordinates before they can join the route.
  const start = base.isBuilding ? airBaseLocalToWorld(base, rw1, rwY) : airBaseLocalToWorld(base, cat1.x, cat1.y);
  ctx.strokeStyle = 'rgba(255,255,255,0.85)';
  ctx.lineWidth = 1.2 * k;
  ctx.setLineDash([5 * k, 3 * k]);
  ctx.beginPath();
  ctx.moveTo(start.x, start.y);
  for (const { x, y } of route) ctx.lineTo(x, y);
  if (route.length < AIR_MISSION_MAX_WPS) ctx.lineTo(pointer.mouseWorld.x, pointer.mouseWorld.y);
  ctx.stroke();
}

function drawWaypoints(ctx: Surface2D, route: readonly Point[], k: number): void {
  for (const [i, { x, y }] of route.entries()) {
    disc(ctx, '#fff', x, y, 4 * k);
    // Waypoints are numbered from 1, although the index starts at 0.
    writeOnMap(ctx, String(i + 1), x + 7 * k, y - 4 * k, '#fff', { align: 'left' });
  }
}

/** Where the aircraft will circle, or turn back on patrol. */
function drawEnd(ctx: Surface2D, { x, y }: Point, patrol: boolean, k: number): void {
  ctx.strokeStyle = 'rgba(255,255,255,0.55)';
  ctx.setLineDash([2 * k, 3 * k]);
  ctx.beginPath();
  ctx.arc(x, y, AIR_LOITER_R, 0, TAU);
  ctx.stroke();
  if (!patrol) return;
  writeOnMap(ctx, 'PATROL', x, y - AIR_LOITER_R - 4 * k, '#fff');
}
