import { isBuildingType, type SpawnType } from '../../../match/sandbox/tools/catalogue';
import { sbRoom, sbSpotAt } from '../../../match/sandbox/tools/spawning';
import { SB_STRIKES } from '../../../match/sandbox/tools/strikes';
import { sbPick } from '../../../match/sandbox/tools/touch';
import { BDEF } from '../../../match/world/buildings';
import { TILE } from '../../../match/world/match-setup';
import type { Point } from '../../../match/world/records/geometry';
import { pointer, view } from '../../../match/world/state';
import { UDEF } from '../../../match/world/units';
import type { Armed } from '../../input/armed';
import { owner, toolbox } from '../../sandbox/toolbox';
import { seg } from '../brush';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { screenPixel } from './screen-size';

/* What the sandbox's tools would do, worked out by the functions that the tools themselves use. */

const FITS = '80,255,120';
const REFUSED = '255,70,50';

/** The least radius of a ring in world pixels, for small units. */
const LEAST_RING = 10;

// ---------------------------------------------------------------- placing

/** Marks each place that a click would fill, or the place under the mouse in red when nothing fits. */
export function drawSpawnPreview({ entityType }: Armed<'spawn'>): void {
  const { x, y } = pointer.mouseWorld;
  let hasRoom = false;
  for (const spot of sbRoom(entityType, owner.side, x, y, toolbox.count)) {
    drawSpot(surface.ctx, entityType, spot, FITS);
    hasRoom = true;
  }
  if (!hasRoom) drawSpot(surface.ctx, entityType, sbSpotAt(entityType, x, y), REFUSED);
}

function drawSpot(ctx: Surface2D, type: SpawnType, spot: Readonly<Point>, colour: string): void {
  if (isBuildingType(type)) {
    const { w, h } = BDEF[type];
    drawBox(ctx, spot, { x: spot.x + w * TILE, y: spot.y + h * TILE }, colour);
  } else {
    drawRing(ctx, spot, UDEF[type].ring, colour);
  }
}

// ---------------------------------------------------------------- striking

const DASH = [6, 4];
const CROSS = 6;

/** The blast's circle: red, or blue when damage is off. */
export function drawStrikePreview({ strike }: Armed<'strike'>): void {
  const { ctx } = surface;
  const x = pointer.mouseWorld.x - view.camX;
  const y = pointer.mouseWorld.y - view.camY;
  const colour = toolbox.damage ? 'rgba(255,90,60,0.85)' : 'rgba(170,200,255,0.8)';
  const width = 1.5 * screenPixel();
  ctx.strokeStyle = colour;
  ctx.lineWidth = width;
  ctx.setLineDash(DASH);
  ctx.beginPath();
  ctx.arc(x, y, SB_STRIKES[strike].radius, 0, 2 * Math.PI);
  ctx.stroke();
  ctx.setLineDash([]);
  seg(ctx, colour, width, x - CROSS, y, x + CROSS, y);
  seg(ctx, colour, width, x, y - CROSS, x, y + CROSS);
}

// ---------------------------------------------------------------- picking somebody

const PICKED = { grab: '170,200,255', delete: REFUSED, heal: FITS, kill: REFUSED };

/**
 * Draws the box that the player drags to delete things, or marks what a click would hit. An entity that is being
 * carried needs no mark.
 */
export function drawPickPreview(armed: Armed<keyof typeof PICKED>): void {
  const colour = PICKED[armed.kind];
  if (armed.kind === 'delete' && armed.drag) drawBox(surface.ctx, armed.drag, pointer.mouseWorld, colour);
  else if (armed.kind !== 'grab' || !armed.drag) markTarget(colour);
}

function markTarget(colour: string): void {
  const target = sbPick(pointer.mouseWorld.x, pointer.mouseWorld.y);
  if (!target) return;
  if (target.isBuilding) {
    const { x, y, w, h } = target;
    drawBox(surface.ctx, { x: x - w / 2, y: y - h / 2 }, { x: x + w / 2, y: y + h / 2 }, colour);
  } else {
    drawRing(surface.ctx, target, target.def.ring, colour);
  }
}

// ---------------------------------------------------------------- marks

function drawBox(ctx: Surface2D, from: Readonly<Point>, to: Readonly<Point>, colour: string): void {
  const x = from.x - view.camX;
  const y = from.y - view.camY;
  ctx.fillStyle = `rgba(${colour},0.2)`;
  ctx.fillRect(x, y, to.x - from.x, to.y - from.y);
  ctx.strokeStyle = `rgba(${colour},0.9)`;
  ctx.lineWidth = 1.5 * screenPixel();
  ctx.strokeRect(x, y, to.x - from.x, to.y - from.y);
}

function drawRing(ctx: Surface2D, { x, y }: Readonly<Point>, radius: number, colour: string): void {
  ctx.strokeStyle = `rgba(${colour},0.9)`;
  ctx.lineWidth = 2 * screenPixel();
  ctx.beginPath();
  ctx.arc(x - view.camX, y - view.camY, Math.max(LEAST_RING, radius), 0, 2 * Math.PI);
  ctx.stroke();
}
