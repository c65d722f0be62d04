import { TILE } from '../../../match/world/match-setup';
import { clock, ground, view } from '../../../match/world/state';
import { grid } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { drawAnimatedTiles, hasAnimatedTiles } from './animated-tiles';

/** A square of the ground with its moving water and oil, at the screen's resolution. */
export interface MovingBlock {
  ctx: Surface2D;
  /** Its corner and its side in world pixels. */
  x: number;
  y: number;
  side: number;
  /**
   * The block is painted again at each step, see `STEP`. Its steps begin earlier by this share of a step, so that not
   * all blocks are painted in the same frame.
   */
  lead: number;
  /** The step that it shows; NaN when it has to be painted in any case. */
  step: number;
  /** The swell has been painted on it. */
  hasSwell: boolean;
}

/** Game seconds per step at one screen pixel per world pixel. In this time, nothing moves by more than half a pixel. */
const STEP = 0.2;

/** How much each column and each row adds to `lead`. These values spread the blocks' steps evenly over time. */
const LEAD_X = 0.755;
const LEAD_Y = 0.57;

/**
 * The swell of a whole screen of new blocks would hold up the frame. So it is painted on about this many tiles per
 * frame; the other blocks get it in the next frames.
 */
const TILES_PER_FRAME = 5000;

const budget = { tiles: 0 };

/** Call this at the beginning of each frame, before any block is painted. */
export function beginMoving(): void {
  budget.tiles = TILES_PER_FRAME;
}

/** Whether anything moves in the square at a column and row, when all squares are `pixels` screen pixels wide. */
export function hasMovingTiles(column: number, row: number, pixels: number): boolean {
  const side = pixels / grid.scale;
  findTiles(column * side, row * side, side);
  return hasAnimatedTiles(tiles);
}

/** Makes the block at a column and row, on a surface of its size. */
export function makeMovingBlock(column: number, row: number, pixels: number, ctx: Surface2D): MovingBlock {
  const side = pixels / grid.scale;
  const lead = (column * LEAD_X + row * LEAD_Y) % 1;
  return { ctx, x: column * side, y: row * side, side, lead, step: Number.NaN, hasSwell: false };
}

/**
 * Whether the block must be painted again. Then the caller first draws the ground on it, and `moveOn` paints the rest.
 */
export function isMoveDue({ step, lead }: MovingBlock): boolean {
  return Number.isNaN(step) || (step !== stepAt(lead) && budget.tiles > 0);
}

function stepAt(lead: number): number {
  return Math.floor((clock.gameTime * grid.scale) / STEP + lead);
}

/** Paints the moving water and oil as they look now, on top of the ground. */
export function moveOn(block: MovingBlock): void {
  block.hasSwell ||= budget.tiles > 0;
  block.step = block.hasSwell ? stepAt(block.lead) : Number.NaN;
  block.ctx.setTransform(grid.scale, 0, 0, grid.scale, 0, 0);
  paintTiles(block);
}

/** The painters draw on `surface` what `view` shows, so both are set to the block for a moment. */
function paintTiles({ ctx, x, y, side, hasSwell }: MovingBlock): void {
  const screen = surface.ctx;
  const { camX, camY, viewW, viewH } = view;
  surface.ctx = ctx;
  view.camX = x;
  view.camY = y;
  view.viewW = view.viewH = side * view.camZoom;
  findTiles(x, y, side);
  if (hasSwell) budget.tiles -= (tiles.endX - tiles.startX) * (tiles.endY - tiles.startY);
  try {
    drawAnimatedTiles(tiles, hasSwell ? 'block' : null);
  } finally {
    surface.ctx = screen;
    view.camX = camX;
    view.camY = camY;
    view.viewW = viewW;
    view.viewH = viewH;
  }
}

const tiles = { startX: 0, startY: 0, endX: 0, endY: 0 };

/** Includes the tiles beside the block, which reach into it. */
function findTiles(x: number, y: number, side: number): void {
  tiles.startX = Math.max(0, Math.floor(x / TILE) - 1);
  tiles.startY = Math.max(0, Math.floor(y / TILE) - 1);
  tiles.endX = Math.min(ground.MAP_W, Math.ceil((x + side) / TILE) + 1);
  tiles.endY = Math.min(ground.MAP_H, Math.ceil((y + side) / TILE) + 1);
}
