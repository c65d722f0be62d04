/*
 * Draws three independent overlays on the map: the selection box being dragged, the radar and
 * station of selected early-warning aircraft, and the border during peace time. Each reads the
 * shared game state, returns early when it has nothing to show, and subtracts the camera position
 * from world places. They all draw on the same surface, so they put its opacity and line dashes
 * back for whatever is drawn next. Sizes multiplied by `k` are meant for the screen, while radii
 * in tiles or world pixels grow with the zoom.
 */
import { awacsOrbitR, awacsRadarTiles, isAwacs } from '../../../match/air/early-warning';
import { isEntityKnown } from '../../../match/vision/known';
import { isBoxInView } from '../../../match/world/camera';
import { getById, type Unit } from '../../../match/world/entity';
import { TILE } from '../../../match/world/match-setup';
import { peaceActive, peaceRemaining } from '../../../match/world/peace';
import type { Point } from '../../../match/world/records/geometry';
import { clock, ground, match, pointer, selection, view } from '../../../match/world/state';
import { areAllies } from '../../../match/world/teams';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { screenPixel, writeOnMap } from './screen-size';

const SOLID: number[] = [];
const DRAG_DASH = [4, 4];

/** The selection box that the player drags. Its corners are in screen pixels, so they are divided by the zoom. */
export function drawDragRect(): void {
  const { isDragging, dragStart, dragEnd } = pointer;
  if (!isDragging || !dragStart || !dragEnd) return;
  const { ctx } = surface;
  const k = 1 / view.camZoom;
  // The player may drag in any direction, so the smaller coordinate becomes the corner. At zoom 2,
  // a drag from 300 to 100 gives x = 50 and a width of 100. The camera isn't subtracted, because
  // these are places on the screen already.
  const x = Math.min(dragStart.sx, dragEnd.sx) * k;
  const y = Math.min(dragStart.sy, dragEnd.sy) * k;
  const w = Math.abs(dragEnd.sx - dragStart.sx) * k;
  const h = Math.abs(dragEnd.sy - dragStart.sy) * k;
  ctx.strokeStyle = '#44aaff';
  ctx.lineWidth = k;
  ctx.setLineDash(DRAG_DASH);
  ctx.lineDashOffset = 0;
  ctx.strokeRect(x, y, w, h);
  ctx.setLineDash(SOLID);
  ctx.globalAlpha = 0.06;
  ctx.fillStyle = '#44aaff';
  ctx.fillRect(x, y, w, h);
  ctx.globalAlpha = 1;
}

// ---------------------------------------------------------------- early-warning aircraft

/** Radar disc and station of selected early-warning aircraft. */
export function drawAwacsOverlay(): void {
  if (selection.selectedIds.size === 0) return;
  const k = screenPixel();
  for (const id of selection.selectedIds) {
    const unit = getById(id);
    if (!unit || unit.dead || unit.isBuilding || !isAwacs(unit)) continue;
    // Aircraft of allies are shown as well as the player's own, but only while they are known to
    // the player.
    if (!isEntityKnown(unit) || !areAllies(unit.side, match.localSide)) continue;
    // A docked aircraft gets no radar disc, but its station is still marked.
    if (unit.state !== 'docked') drawRadar(surface.ctx, unit, k);
    if (unit.flight?.awacsStation) drawStation(surface.ctx, unit, unit.flight.awacsStation, k);
  }
}

function drawRadar(ctx: Surface2D, unit: Unit, k: number): void {
  const tiles = awacsRadarTiles(unit);
  const r = tiles * TILE;
  // Written this way round so that NaN is turned away, too, and not only zero and negative radii.
  if (!(r > 0)) return;
  const x = unit.x - view.camX;
  const y = unit.y - view.camY;
  ctx.beginPath();
  ctx.arc(x, y, r, 0, 2 * Math.PI);
  // The disc is filled very faintly, because it can cover a large part of the map; the outline and
  // the text that follow are much stronger.
  ctx.globalAlpha = 0.09;
  ctx.fillStyle = '#5acdff';
  ctx.fill();
  ctx.globalAlpha = 0.75;
  ctx.strokeStyle = '#78e1ff';
  ctx.lineWidth = 1.3 * k;
  ctx.setLineDash([8 * k, 5 * k]);
  ctx.lineDashOffset = 0;
  ctx.stroke();
  ctx.setLineDash(SOLID);
  ctx.globalAlpha = 0.9;
  writeOnMap(ctx, `RADAR ${tiles} TILES`, x, y - r - 3 * k, '#b4f0ff', { baseline: 'bottom' });
  // Written a second time near the aircraft, because the ring's top is often off the screen.
  writeOnMap(ctx, `RADAR ${tiles}`, x, y + 30 * k, '#b4f0ff', { baseline: 'top' });
  ctx.globalAlpha = 1;
}

function drawStation(ctx: Surface2D, unit: Unit, station: Point, k: number): void {
  const x = station.x - view.camX;
  const y = station.y - view.camY;
  // `drawRadar` may not have run before, so the offset is set here again and not taken from it.
  ctx.lineDashOffset = 0;
  ctx.globalAlpha = 0.55;
  ctx.strokeStyle = '#ffffff';
  ctx.lineWidth = k;
  ctx.setLineDash([3 * k, 4 * k]);
  ctx.beginPath();
  ctx.moveTo(unit.x - view.camX, unit.y - view.camY);
  ctx.lineTo(x, y);
  ctx.stroke();
  ctx.globalAlpha = 0.7;
  ctx.strokeStyle = '#ffe68c';
  ctx.lineWidth = 1.2 * k;
  ctx.setLineDash([5 * k, 4 * k]);
  ctx.beginPath();
  ctx.arc(x, y, awacsOrbitR(unit), 0, 2 * Math.PI);
  ctx.stroke();
  ctx.setLineDash(SOLID);
  // The opacity is still 0.7 at this point; `markStation` sets its own values and ends at 1, which
  // also cleans up for this function.
  markStation(ctx, x, y, k, unit.flight?.awacsResume ? 'STATION · RESUMING' : 'STATION');
}

function markStation(ctx: Surface2D, x: number, y: number, k: number, label: string): void {
  const r = 6 * k;
  ctx.beginPath();
  ctx.moveTo(x, y - r);
  ctx.lineTo(x + r, y);
  ctx.lineTo(x, y + r);
  ctx.lineTo(x - r, y);
  ctx.closePath();
  ctx.globalAlpha = 1;
  ctx.fillStyle = '#ffe28c';
  ctx.fill();
  ctx.globalAlpha = 0.6;
  ctx.strokeStyle = '#000';
  ctx.lineWidth = k;
  ctx.stroke();
  ctx.globalAlpha = 1;
  // The opacity must be back at 1 before this, or the label would be as faint as the outline of
  // the diamond.
  writeOnMap(ctx, label, x, y + r + 2 * k, '#ffe68c', { baseline: 'top' });
}

// ---------------------------------------------------------------- peace time

/** The border fades out during this many seconds before peace time ends. */
const PEACE_FADE = 10;

/**
 * The border's three strokes, drawn over each other: a glow, a body and a bright core. A dashed line this long would
 * take far longer to draw.
 */
const PEACE_STROKES = [
  { colour: '#ffcc55', width: 9, alpha: 0.16, pulses: true },
  { colour: '#ffdd88', width: 3.5, alpha: 0.34, pulses: true },
  { colour: '#fff3d0', width: 1.1, alpha: 0.85, pulses: false },
] as const;

/** The border between the sides' territories during peace time. */
export function drawPeaceBoundary(): void {
  const borders = ground.peaceBorders;
  if (!borders || borders.length === 0 || !peaceActive()) return;
  const { ctx } = surface;
  // The path stays on the surface and is stroked three times below. Saving and restoring don't
  // touch it, but a `beginPath` in between would lose it.
  if (!traceBorders(ctx, borders)) return;
  // Stays at 1 until the last ten seconds: with 4 seconds left it is 0.4.
  const fade = Math.min(1, peaceRemaining() / PEACE_FADE);
  // Swings between 0.3 and 0.8, so the glow and the body never vanish while the core stays steady.
  // It follows the game time and stands still when that does.
  const pulse = 0.55 + 0.25 * Math.sin(clock.gameTime * 2.2);
  ctx.save();
  // Round ends fill the corners where separate pieces of the border meet.
  ctx.lineCap = 'round';
  for (const { colour, width, alpha, pulses } of PEACE_STROKES) {
    // At the brightest point of the pulse and before the fade, the glow has an opacity of 0.16 *
    // 0.8 = 0.128.
    ctx.globalAlpha = alpha * fade * (pulses ? pulse : 1);
    ctx.strokeStyle = colour;
    ctx.lineWidth = width;
    ctx.stroke();
  }
  ctx.restore();
  ctx.globalAlpha = 1;
}

/** Traces the borders in view; false when there are none. */
function traceBorders(ctx: Surface2D, borders: readonly (readonly [number, number, number, number])[]): boolean {
  const { camX, camY } = view;
  let any = false;
  ctx.beginPath();
  for (const [x0, y0, x1, y1] of borders) {
    if (!isBoxInView(x0, y0, x1, y1, TILE)) continue;
    // Each piece starts with its own move, so pieces that were skipped leave a gap and not a line
    // across the map.
    ctx.moveTo(x0 - camX, y0 - camY);
    ctx.lineTo(x1 - camX, y1 - camY);
    any = true;
  }
  return any;
}
