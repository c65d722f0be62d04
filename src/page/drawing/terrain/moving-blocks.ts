import { TILE } from '../../../match/world/match-setup';
import { clock, ground, view } from '../../../match/world/state';
import { grid } from '../impostors/pixel-grid';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Picture, Surface2D } from '../types';
import { drawAnimatedTiles, hasAnimatedTiles } from './animated-tiles';

/** A square of the ground with what moves on its water and oil, as the screen shows it. */
export interface MovingBlock {
  ctx: Surface2D;
  /** Its corner and its side in world pixels. */
  x: number;
  y: number;
  side: number;
  /** Its steps begin so much earlier than those of others, or all would be painted in the same frame. */
  lead: number;
  /** The step that it shows. */
  step: number;
}

/** Game seconds of a step where the screen has a pixel for each of the world's: nothing moves by half of one. */
const STEP = 0.2;

/** Shares of a step, by column and row, that spread the blocks evenly. */
const LEAD_X = 0.755;
const LEAD_Y = 0.57;

/** The square in a column and row of such squares, `pixels` of the screen wide; null when nothing moves there. */
export function makeMovingBlock(column: number, row: number, pixels: number): MovingBlock | null {
  const side = pixels / grid.scale;
  const x = column * side;
  const y = row * side;
  findTiles(x, y, side);
  if (!hasAnimatedTiles(tiles)) return null;
  const lead = (column * LEAD_X + row * LEAD_Y) % 1;
  const { ctx } = makePicture(pixels, pixels, { alpha: false });
  return { ctx, x, y, side, lead, step: Number.NaN };
}

/** The block as it looks now, on top of the ground. */
export function moveOn(block: MovingBlock, still: ImageBitmap): Picture {
  const { ctx } = block;
  const step = Math.floor((clock.gameTime * grid.scale) / STEP + block.lead);
  if (block.step !== step) {
    block.step = step;
    ctx.setTransform(1, 0, 0, 1, 0, 0);
    ctx.drawImage(still, 0, 0);
    ctx.scale(grid.scale, grid.scale);
    paintTiles(block);
  }
  return ctx.canvas;
}

/** The painters draw on the surface what the camera sees, so both are turned to the block for a moment. */
function paintTiles({ ctx, x, y, side }: MovingBlock): void {
  const screen = surface.ctx;
  const { camX, camY, viewW, viewH } = view;
  surface.ctx = ctx;
  view.camX = x;
  view.camY = y;
  view.viewW = view.viewH = side * view.camZoom;
  findTiles(x, y, side);
  try {
    drawAnimatedTiles(tiles, 'block');
  } finally {
    surface.ctx = screen;
    view.camX = camX;
    view.camY = camY;
    view.viewW = viewW;
    view.viewH = viewH;
  }
}

const tiles = { startX: 0, startY: 0, endX: 0, endY: 0 };

/** Those beside the block reach into it. */
function findTiles(x: number, y: number, side: number): void {
  tiles.startX = Math.max(0, Math.floor(x / TILE) - 1);
  tiles.startY = Math.max(0, Math.floor(y / TILE) - 1);
  tiles.endX = Math.min(ground.MAP_W, Math.ceil((x + side) / TILE) + 1);
  tiles.endY = Math.min(ground.MAP_H, Math.ceil((y + side) / TILE) + 1);
}
