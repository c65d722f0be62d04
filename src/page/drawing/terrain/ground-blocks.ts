import { ground, shock, view } from '../../../match/world/state';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import { grid, snap } from '../pictures/pixel-grid';
import { surface } from '../surface';
import type { GroundPiece, Surface2D } from '../types';
import { beginMoving, hasMovingTiles, isMoveDue, type MovingBlock, makeMovingBlock, moveOn } from './moving-blocks';
import { isGroundExact, pictureOf } from './pieces';

/*
 * Scaling the ground and painting all that moves on the water would take a third of every frame's time. So each block
 * of the ground is scaled once, when it comes into view, and its water is painted anew only a few times a second, one
 * block after the other.
 */

/** Screen pixels across a block. */
const BLOCK = 256;

/**
 * After a jump of the camera or a change of zoom, all blocks are new. Only this many per frame are scaled with
 * smoothing. The others are first shown without smoothing, which takes a tenth of the time.
 */
const SMOOTHED_PER_FRAME = 3;

/**
 * Enough surfaces for several screens, so that blocks are still there when the player zooms back. A block with water
 * can need two.
 */
const MOST_SURFACES = 160;

interface Block {
  scale: number;
  column: number;
  row: number;
  /** The ground alone; null at zooms at which the baked ground needs no scaling. */
  still: Surface2D | null;
  isSmooth: boolean;
  /** Null where nothing moves. */
  moving: MovingBlock | null;
}

/** The pieces of ground that the blocks show, and the blocks by scale, row and column, the oldest first. */
const kept = { pieces: null as readonly GroundPiece[] | null, blocks: new Map<number, Block>() };

/** Making a surface takes much longer than drawing on it, so new blocks get the surfaces of old ones. */
const surfaces = { made: 0, spare: [] as Surface2D[] };

whenPicturesAreLost(() => {
  kept.blocks.clear();
  surfaces.made = surfaces.spare.length = 0;
});

/** A factor in the key of a block: more than the number of columns that the largest map has at the highest zoom. */
const COLUMNS = 4096;
const SCALE_STEPS = 10_000;

function keyOf(column: number, row: number): number {
  return (Math.round(grid.scale * SCALE_STEPS) * COLUMNS + row) * COLUMNS + column;
}

/** The blocks in view, ends included. */
const range = { x0: 0, y0: 0, x1: 0, y1: 0 };

/** Draws the ground of the view, and what moves on it, from its blocks. */
export function drawGroundBlocks(pieces: readonly GroundPiece[]): void {
  if (kept.pieces !== pieces) dropAll();
  kept.pieces = pieces;
  findRange();
  beginMoving();
  let left = SMOOTHED_PER_FRAME;
  for (let row = range.y0; row <= range.y1; row++) {
    for (let column = range.x0; column <= range.x1; column++) {
      const block = kept.blocks.get(keyOf(column, row)) ?? addBlock(column, row);
      if (!block.isSmooth && left-- > 0) scaleGround(block, true);
      drawBlock(block);
    }
  }
}

function drawBlock(block: Block): void {
  const { still, moving } = block;
  const { ctx } = surface;
  const side = BLOCK / grid.scale;
  const x = snap(block.column * side - view.camX);
  const y = snap(block.row * side - view.camY);
  if (moving && isMoveDue(moving)) {
    moving.ctx.setTransform(1, 0, 0, 1, 0, 0);
    if (still) moving.ctx.drawImage(still.canvas, 0, 0);
    else layGround(moving.ctx, block);
    moveOn(moving);
  }
  const picture = moving?.ctx ?? still;
  if (picture) {
    ctx.drawImage(picture.canvas, x, y, side, side);
    return;
  }
  ctx.save();
  ctx.translate(x, y);
  ctx.imageSmoothingEnabled = false;
  layPieces(ctx, block.column * side, block.row * side, side);
  ctx.restore();
}

/** Finds the blocks in view. A shake moves the picture, so other blocks can come into view. */
function findRange(): void {
  const { scale } = grid;
  const left = Math.round((view.camX - shock.shakeX) * scale) - 1;
  const top = Math.round((view.camY - shock.shakeY) * scale) - 1;
  const { width, height } = surface.canvas;
  range.x0 = Math.max(0, Math.floor(left / BLOCK));
  range.y0 = Math.max(0, Math.floor(top / BLOCK));
  range.x1 = Math.floor(Math.min(left + width + 2, ground.WORLD_W * scale - 1) / BLOCK);
  range.y1 = Math.floor(Math.min(top + height + 2, ground.WORLD_H * scale - 1) / BLOCK);
}

function addBlock(column: number, row: number): Block {
  const { scale } = grid;
  const isScaled = !isGroundExact(scale);
  const still = isScaled ? takeSurface() : null;
  const moving = hasMovingTiles(column, row, BLOCK) ? makeMovingBlock(column, row, BLOCK, takeSurface()) : null;
  const block: Block = { scale, column, row, still, isSmooth: !isScaled, moving };
  if (isScaled) scaleGround(block, false);
  kept.blocks.set(keyOf(column, row), block);
  return block;
}

function scaleGround(block: Block, isSmooth: boolean): void {
  const { still, moving } = block;
  still!.imageSmoothingEnabled = isSmooth;
  layGround(still!, block);
  block.isSmooth = isSmooth;
  if (moving) moving.step = Number.NaN;
}

/** Lays the ground of a block on a surface of its size. */
function layGround(ctx: Surface2D, { scale, column, row }: Block): void {
  const side = BLOCK / scale;
  ctx.setTransform(scale, 0, 0, scale, 0, 0);
  // The block stays black past the map's edge.
  ctx.fillStyle = '#000';
  ctx.fillRect(0, 0, side, side);
  layPieces(ctx, column * side, row * side, side);
}

/** Lays the ground of a square of the world, with its corner at the surface's origin. */
function layPieces(ctx: Surface2D, left: number, top: number, side: number): void {
  for (const piece of kept.pieces!) {
    const { x, y, w, h } = piece;
    const x0 = Math.max(x, left);
    const y0 = Math.max(y, top);
    const width = Math.min(x + w, left + side) - x0;
    const height = Math.min(y + h, top + side) - y0;
    if (width <= 0 || height <= 0) continue;
    const picture = pictureOf(piece, grid.scale);
    const k = picture.width / w;
    ctx.drawImage(picture, (x0 - x) * k, (y0 - y) * k, width * k, height * k, x0 - left, y0 - top, width, height);
  }
}

// ---------------------------------------------------------------- surfaces

function takeSurface(): Surface2D {
  if (surfaces.spare.length === 0) dropOldest();
  const ctx = surfaces.spare.pop() ?? makeSurface();
  // The surface's last block may have switched smoothing off.
  ctx.imageSmoothingEnabled = true;
  return ctx;
}

function makeSurface(): Surface2D {
  const { ctx } = makePicture(BLOCK, BLOCK, { alpha: false });
  // The browser allocates the memory only with the first drawing.
  ctx.fillRect(0, 0, BLOCK, BLOCK);
  surfaces.made++;
  return ctx;
}

/** Makes a surface in advance, while there is nothing else to do; false when there are enough. */
export function stockGroundBlocks(): boolean {
  if (surfaces.made >= MOST_SURFACES) return false;
  surfaces.spare.push(makeSurface());
  return true;
}

/** Drops the oldest blocks that aren't in view, until a surface is free. */
function dropOldest(): void {
  for (const [key, block] of kept.blocks) {
    if (surfaces.spare.length > 0) return;
    if (!isInView(block)) drop(key, block);
  }
}

function isInView({ scale, column, row }: Block): boolean {
  return scale === grid.scale && column >= range.x0 && column <= range.x1 && row >= range.y0 && row <= range.y1;
}

function dropAll(): void {
  for (const [key, block] of kept.blocks) drop(key, block);
}

function drop(key: number, { still, moving }: Block): void {
  if (still) surfaces.spare.push(still);
  if (moving) surfaces.spare.push(moving.ctx);
  kept.blocks.delete(key);
}
