/*
 * Shows at the pointer what the player is about to build, and whether it fits. A single building,
 * or a wall before its drag, goes through `drawFootprint`, which colours the site by the result of
 * `canPlaceBuilding`. A dragged wall is instead drawn tile by tile from the result of `wallLine`,
 * with one label for the total cost. There is no `save` or `restore` here, so alpha and dashes are
 * put back by hand.
 */
import { canPlaceBuilding } from '../../../match/economy/placement';
import { BDEF, type BuildingType } from '../../../match/world/buildings';
import { TILE } from '../../../match/world/match-setup';
import { getOil } from '../../../match/world/oil';
import { match, pointer, view } from '../../../match/world/state';
import type { Armed } from '../../input/armed';
import { tileAt, wallLine } from '../../input/building-clicks';
import type { WallTile } from '../../input/picking';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { drawBuildRadiusRings } from './build-area';
import { writeOnMap } from './screen-size';

const DASH = [4, 4];
/**
 * An empty pattern makes lines solid again.
 */
const SOLID: number[] = [];

/** The building about to be placed. */
export function drawBuildGhost({ type }: Armed<'building' | 'wall'>): void {
  drawFootprint(surface.ctx, type);
}

/** Draws the line of walls that the player is dragging, or a single wall before the drag. */
export function drawWallGhost(walls: Armed<'wall'>): void {
  if (walls.drag) drawWallLine(surface.ctx, wallLine(walls.drag), BDEF[walls.type].cost);
  else drawBuildGhost(walls);
}

function drawFootprint(ctx: Surface2D, type: BuildingType): void {
  const { name, w, h } = BDEF[type];
  const { tx, ty } = tileAt(pointer.mouseWorld);
  const fits = canPlaceBuilding(type, tx, ty, match.localSide, true);
  const colour = fits ? '#44ff44' : '#ff4444';
  // Drawn first, so that the site and the name lie on top of the area.
  drawBuildRadiusRings(type);
  drawSite(ctx, type, tx, ty, colour);
  // The middle of the footprint: a building 3 tiles wide at `tx` = 10 has its name centred at 11.5
  // tiles.
  const x = (tx + w / 2) * TILE - view.camX;
  writeOnMap(ctx, name, x, (ty + h / 2) * TILE - view.camY, colour, { baseline: 'middle' });
}

/** Marks the ground that a building would occupy; `tx` and `ty` are its top-left tile. */
export function drawSite(ctx: Surface2D, type: BuildingType, tx: number, ty: number, colour: string): void {
  const x = tx * TILE - view.camX;
  const y = ty * TILE - view.camY;
  const w = BDEF[type].w * TILE;
  const h = BDEF[type].h * TILE;
  ctx.globalAlpha = 0.25;
  ctx.fillStyle = colour;
  ctx.fillRect(x, y, w, h);
  ctx.globalAlpha = 1;
  ctx.strokeStyle = colour;
  ctx.lineWidth = 2;
  ctx.setLineDash(DASH);
  // Other overlays, such as the moving links between launchers, leave their dash offset behind;
  // without this reset the outline would begin at a shifted place in its pattern.
  ctx.lineDashOffset = 0;
  ctx.strokeRect(x, y, w, h);
  ctx.setLineDash(SOLID);
}

/** Each tile shows whether a wall fits there; the label shows the cost of those that fit. */
function drawWallLine(ctx: Surface2D, tiles: readonly WallTile[], price: number): void {
  let count = 0;
  ctx.lineWidth = 1.5;
  ctx.globalAlpha = 0.5;
  for (const { tx, ty, valid } of tiles) {
    if (valid) count++;
    const x = tx * TILE - view.camX;
    const y = ty * TILE - view.camY;
    ctx.fillStyle = valid ? 'rgba(0,255,100,0.25)' : 'rgba(255,50,50,0.25)';
    ctx.fillRect(x, y, TILE, TILE);
    ctx.strokeStyle = valid ? '#44ff88' : '#ff4444';
    // The outline lies half a pixel inside the tile, so neighbours don't draw over the same line
    // and each keeps its own colour.
    ctx.strokeRect(x + 0.5, y + 0.5, TILE - 1, TILE - 1);
  }
  // Needs at least one tile, since the label is placed above the last one, even if no wall fits
  // there.
  const last = tiles[tiles.length - 1];
  writeCost(ctx, count, count * price, (last.tx + 0.5) * TILE - view.camX, last.ty * TILE - view.camY - 8);
  ctx.globalAlpha = 1;
}

function writeCost(ctx: Surface2D, count: number, cost: number, x: number, bottom: number): void {
  const text = `WALL x${count} = $${cost}`;
  ctx.font = 'bold 11px monospace';
  ctx.textAlign = 'center';
  ctx.textBaseline = 'bottom';
  // The width depends on the font, which must therefore be set before measuring.
  const width = ctx.measureText(text).width;
  ctx.globalAlpha = 0.7;
  ctx.fillStyle = '#000';
  // The box leaves 4 px on both sides of the text and reaches from 14 px above `bottom` to 2 px
  // below it.
  ctx.fillRect(x - width / 2 - 4, bottom - 14, width + 8, 16);
  ctx.globalAlpha = 0.9;
  // Green as long as the player's oil covers the whole cost, an exact match included.
  ctx.fillStyle = cost <= getOil(match.localSide) ? '#44ff88' : '#ff4444';
  ctx.fillText(text, x, bottom);
}
