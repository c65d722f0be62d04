import { icLinked } from '../../../match/strikes/interceptor-networks';
import { interceptorOnline, interceptorSpec } from '../../../match/strikes/interceptor-specs';
import { isBoxInView, isInView } from '../../../match/world/camera';
import type { Unit } from '../../../match/world/entity';
import { clock, frame, match, selection, view } from '../../../match/world/state';
import { surface } from '../surface';
import type { Surface2D } from '../types';

/*
 * The networks of linked launchers. Each player's machine works them out here, from what all machines know: where the
 * launchers stand and what their batteries can do.
 */

const SLINK_COLOR = 'rgb(110,235,255)';
const SLINK_DASH = [4, 4];
const SLINK_SOLID: number[] = [];
/** Radius of the mark around a launcher, just outside its selection ring, px. */
const SLINK_MARK_R = 24;
const MARGIN = SLINK_MARK_R + 4;

/** The members of the networks drawn in this frame, and their linked pairs: a0, b0, a1, b1 … */
const slinkNet: Unit[] = [];
const slinkEdges: Unit[] = [];
/** The units visited in this frame, and their places in `slinkNet`. */
const slinkPlace = new Map<Unit, number>();

/** The networks of selected interceptor launchers. */
export function drawSentinelLinks(): void {
  const batteries = frame.frameInterceptorUnits;
  if (selection.selectedIds.size === 0 || batteries.length < 2) return;
  for (const root of batteries) if (isRoot(root)) gatherNetwork(root, batteries);
  if (slinkNet.length > 0) drawNetworks(surface.ctx);
  slinkNet.length = 0;
  slinkEdges.length = 0;
  slinkPlace.clear();
}

function isRoot(unit: Unit): boolean {
  if (slinkPlace.has(unit) || unit.side !== match.localSide) return false;
  if (!selection.selectedIds.has(unit.id)) return false;
  return (interceptorSpec(unit)?.linkRange ?? 0) > 0 && interceptorOnline(unit);
}

/** Adds all launchers that are linked to `root`, directly or through others. A single launcher is no network. */
function gatherNetwork(root: Unit, batteries: readonly Unit[]): void {
  const first = slinkNet.length;
  const firstEdge = slinkEdges.length;
  join(root);
  for (let k = first; k < slinkNet.length; k++) {
    const a = slinkNet[k];
    const ownSpec = interceptorSpec(a)!;
    for (const b of batteries) {
      const place = slinkPlace.get(b);
      if ((place !== undefined && place <= k) || !interceptorOnline(b)) continue;
      const spec = interceptorSpec(b);
      if (!spec || !icLinked(a, ownSpec, b, spec)) continue;
      if (place === undefined) join(b);
      slinkEdges.push(a, b);
    }
  }
  if (slinkNet.length - first >= 2) return;
  slinkNet.length = first;
  slinkEdges.length = firstEdge;
}

function join(unit: Unit): void {
  slinkPlace.set(unit, slinkNet.length);
  slinkNet.push(unit);
}

function drawNetworks(ctx: Surface2D): void {
  ctx.strokeStyle = SLINK_COLOR;
  ctx.fillStyle = SLINK_COLOR;
  strokeLinks(ctx);
  strokeMembers(ctx);
  fillPulses(ctx);
  ctx.globalAlpha = 1;
}

function strokeLinks(ctx: Surface2D): void {
  ctx.beginPath();
  for (let i = 0; i < slinkEdges.length; i += 2) {
    const a = slinkEdges[i];
    const b = slinkEdges[i + 1];
    if (!isBoxInView(a.x, a.y, b.x, b.y, MARGIN)) continue;
    ctx.moveTo(a.x - view.camX, a.y - view.camY);
    ctx.lineTo(b.x - view.camX, b.y - view.camY);
  }
  ctx.globalAlpha = 0.45;
  ctx.lineWidth = 1.2;
  ctx.setLineDash(SLINK_DASH);
  ctx.lineDashOffset = -((clock.animTick * 16) % 8);
  ctx.stroke();
  ctx.setLineDash(SLINK_SOLID);
}

function strokeMembers(ctx: Surface2D): void {
  ctx.beginPath();
  for (const unit of slinkNet) {
    if (!isInView(unit.x, unit.y, MARGIN)) continue;
    const x = unit.x - view.camX;
    const y = unit.y - view.camY;
    ctx.moveTo(x + SLINK_MARK_R, y);
    ctx.arc(x, y, SLINK_MARK_R, 0, 2 * Math.PI);
  }
  ctx.globalAlpha = 0.6;
  ctx.lineWidth = 1;
  ctx.stroke();
}

/** A small light moves along each link. */
function fillPulses(ctx: Surface2D): void {
  ctx.beginPath();
  for (let i = 0; i < slinkEdges.length; i += 2) {
    const a = slinkEdges[i];
    const b = slinkEdges[i + 1];
    const along = (clock.animTick * 0.6 + i * 0.137) % 1;
    const x = a.x + (b.x - a.x) * along;
    const y = a.y + (b.y - a.y) * along;
    if (!isInView(x, y, 4)) continue;
    ctx.moveTo(x - view.camX + 1.8, y - view.camY);
    ctx.arc(x - view.camX, y - view.camY, 1.8, 0, 2 * Math.PI);
  }
  ctx.globalAlpha = 0.9;
  ctx.fill();
}
