import { ground, shock, view } from '../../../match/world/state';
import { grid, snap } from '../impostors/pixel-grid';
import { whenPicturesAreLost } from '../lost-pictures';
import { surface } from '../surface';
import type { GroundPiece } from '../types';
import { type MovingBlock, makeMovingBlock, moveOn } from './moving-blocks';
import { makeBitmap } from './pieces';

/*
 * To scale the ground and to paint all that moves on the water anew in every frame takes a third of the time that there
 * is for one. So the ground is scaled once, block by block, as the view comes by, and on each block with water things
 * move on a few times a second, one block after the other.
 */

/** Screen pixels across a block. */
export const BLOCK = 256;

/** A moving view meets so many new blocks at a time; after a change of zoom, the others have to wait. */
const NEW_PER_FRAME = 4;

/** Four screens full. */
const MOST_KEPT = 160;

/** By column and row, at one scale. */
const kept = { scale: 0, pieces: null as readonly GroundPiece[] | null, blocks: new Map<number, Block>() };
whenPicturesAreLost(() => dropBlocks(true));

interface Block {
  still: ImageBitmap;
  /** Null where nothing moves. */
  moving: MovingBlock | null;
}

/** Columns in the key of a block: more than the largest map has at the highest zoom. */
export const COLUMNS = 4096;

/** The blocks in view, ends included. */
const range = { x0: 0, y0: 0, x1: 0, y1: 0 };

/** Draws the ground from its blocks; false while too many of them are still to be made. */
export function drawGroundBlocks(pieces: readonly GroundPiece[], isFar: boolean): boolean {
  const { scale } = grid;
  if (scale === 0) return false;
  if (kept.scale !== scale || kept.pieces !== pieces) {
    dropBlocks(true);
    kept.scale = scale;
    kept.pieces = pieces;
  }
  findRange(scale);
  if (!makeMissing(isFar)) return false;
  const side = BLOCK / scale;
  for (let by = range.y0; by <= range.y1; by++) {
    for (let bx = range.x0; bx <= range.x1; bx++) {
      const { still, moving } = kept.blocks.get(by * COLUMNS + bx)!;
      const picture = moving ? moveOn(moving, still) : still;
      surface.ctx.drawImage(picture, snap(bx * side - view.camX), snap(by * side - view.camY), side, side);
    }
  }
  return true;
}

/** A shake moves the picture, and with it what the view shows. */
function findRange(scale: number): void {
  const left = Math.round((view.camX - shock.shakeX) * scale) - 1;
  const top = Math.round((view.camY - shock.shakeY) * scale) - 1;
  const { width, height } = surface.canvas;
  range.x0 = Math.max(0, Math.floor(left / BLOCK));
  range.y0 = Math.max(0, Math.floor(top / BLOCK));
  range.x1 = Math.floor(Math.min(left + width + 2, ground.WORLD_W * scale - 1) / BLOCK);
  range.y1 = Math.floor(Math.min(top + height + 2, ground.WORLD_H * scale - 1) / BLOCK);
}

/** Whether all blocks in view are there now. */
function makeMissing(isFar: boolean): boolean {
  let left = NEW_PER_FRAME;
  for (let by = range.y0; by <= range.y1; by++) {
    for (let bx = range.x0; bx <= range.x1; bx++) {
      const key = by * COLUMNS + bx;
      if (kept.blocks.has(key)) continue;
      if (left-- === 0) return false;
      if (kept.blocks.size >= MOST_KEPT) dropBlocks(false);
      kept.blocks.set(key, makeBlock(bx, by, isFar));
    }
  }
  return true;
}

function makeBlock(bx: number, by: number, isFar: boolean): Block {
  const side = BLOCK / kept.scale;
  const still = makeStill(bx * side, by * side, side, isFar);
  const moving = makeMovingBlock(bx, by, BLOCK);
  if (moving) moveOn(moving, still);
  return { still, moving };
}

function makeStill(left: number, top: number, side: number, isFar: boolean): ImageBitmap {
  const { scale, pieces } = kept;
  return makeBitmap(BLOCK, BLOCK, (ctx) => {
    ctx.scale(scale, scale);
    for (const { x, y, w, h, full, half } of pieces!) {
      if (x >= left + side || y >= top + side || x + w <= left || y + h <= top) continue;
      ctx.drawImage((isFar && half) || full, x - left, y - top, w, h);
    }
  });
}

/** Those in view stay unless all have to go. */
function dropBlocks(all: boolean): void {
  for (const [key, block] of kept.blocks) {
    const bx = key % COLUMNS;
    const by = Math.floor(key / COLUMNS);
    const isInView = bx >= range.x0 && bx <= range.x1 && by >= range.y0 && by <= range.y1;
    if (isInView && !all) continue;
    block.still.close();
    if (block.moving) block.moving.ctx.canvas.width = 0;
    kept.blocks.delete(key);
  }
}
