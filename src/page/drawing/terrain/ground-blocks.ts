import { ground, shock, view } from '../../../match/world/state';
import { grid, snap } from '../impostors/pixel-grid';
import { whenPicturesAreLost } from '../lost-pictures';
import { surface } from '../surface';
import type { GroundPiece, Surface2D } from '../types';
import { type MovingBlock, makeMovingBlock, moveOn } from './moving-blocks';
import { makeBitmap, pictureOf } from './pieces';

/*
 * To scale the ground and to paint all that moves on the water anew in every frame takes a third of the time that there
 * is for one. So the ground is scaled once, block by block, as the view comes by, and on each block with water things
 * move on a few times a second, one block after the other.
 */

/** Screen pixels across a block. */
const BLOCK = 256;

/** After a change of zoom all are new. Until it is their turn, the ground is drawn without them. */
const NEW_PER_FRAME = 3;

/** Four screens full: whoever zooms back finds them still there. */
const MOST_KEPT = 160;

interface Block {
  scale: number;
  column: number;
  row: number;
  still: ImageBitmap;
  /** Null where nothing moves. */
  moving: MovingBlock | null;
}

/** By scale, row and column, the oldest first. */
const kept = { pieces: null as readonly GroundPiece[] | null, blocks: new Map<number, Block>() };
whenPicturesAreLost(dropAll);

/** Columns in the key of a block: more than the largest map has at the highest zoom. */
const COLUMNS = 4096;
const SCALE_STEPS = 10_000;

function keyOf(column: number, row: number): number {
  return (Math.round(grid.scale * SCALE_STEPS) * COLUMNS + row) * COLUMNS + column;
}

/** The blocks in view, ends included. */
const range = { x0: 0, y0: 0, x1: 0, y1: 0 };

/** Draws the ground from its blocks. The answer outlines those still to be made, on which nothing moves yet. */
export function drawGroundBlocks(pieces: readonly GroundPiece[]): Path2D | null {
  if (kept.pieces !== pieces) dropAll();
  kept.pieces = pieces;
  findRange();
  const side = BLOCK / grid.scale;
  let left = NEW_PER_FRAME;
  let unmade: Path2D | null = null;
  for (let row = range.y0; row <= range.y1; row++) {
    for (let column = range.x0; column <= range.x1; column++) {
      const x = snap(column * side - view.camX);
      const y = snap(row * side - view.camY);
      const block = kept.blocks.get(keyOf(column, row)) ?? (left-- > 0 ? addBlock(column, row) : null);
      if (block) {
        const { still, moving } = block;
        surface.ctx.drawImage(moving ? moveOn(moving, still) : still, x, y, side, side);
      } else {
        drawRaw(column * side, row * side, side, x, y);
        unmade ??= new Path2D();
        unmade.rect(x, y, side, side);
      }
    }
  }
  return unmade;
}

/** A shake moves the picture, and with it what the view shows. */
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
  if (kept.blocks.size >= MOST_KEPT) dropOldest();
  const { scale } = grid;
  const side = BLOCK / scale;
  const still = makeBitmap(BLOCK, BLOCK, (ctx) => {
    ctx.scale(scale, scale);
    layPieces(ctx, column * side, row * side, side);
  });
  const block = { scale, column, row, still, moving: makeMovingBlock(column, row, BLOCK) };
  kept.blocks.set(keyOf(column, row), block);
  return block;
}

/** Lays the ground of a square of the world, with its corner at the surface's origin. */
function layPieces(ctx: Surface2D | OffscreenCanvasRenderingContext2D, left: number, top: number, side: number): void {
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

/** Its pixels are taken as they are, which is seen for a few frames and costs a third. */
function drawRaw(left: number, top: number, side: number, x: number, y: number): void {
  const { ctx } = surface;
  ctx.save();
  ctx.translate(x, y);
  ctx.imageSmoothingEnabled = false;
  layPieces(ctx, left, top, side);
  ctx.restore();
}

function dropOldest(): void {
  for (const [key, block] of kept.blocks) {
    if (isInView(block)) continue;
    drop(key, block);
    return;
  }
}

function isInView({ scale, column, row }: Block): boolean {
  return scale === grid.scale && column >= range.x0 && column <= range.x1 && row >= range.y0 && row <= range.y1;
}

function dropAll(): void {
  for (const [key, block] of kept.blocks) drop(key, block);
}

function drop(key: number, { still, moving }: Block): void {
  still.close();
  if (moving) moving.ctx.canvas.width = 0;
  kept.blocks.delete(key);
}
