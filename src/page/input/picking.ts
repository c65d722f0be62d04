import type { Entity } from '../../match/world/entity';
import { pending } from '../../match/world/pending';

/** One tile of a wall line. */
export interface WallLineTile {
  tx: number;
  ty: number;
  /** One wall may be placed there now. */
  valid: boolean;
}

/** The entity under a world point. */
export function getEntityAt(wx: number, wy: number): Entity | null {
  return pending('getEntityAt', null);
}

/** The pickable entities of every side that touch the rectangle between two world points. */
export function getEntitiesInRect(wx1: number, wy1: number, wx2: number, wy2: number): Entity[] {
  return pending('getEntitiesInRect', []);
}

/** The wall line between two tiles; a preview leaves out enemy buildings that the player doesn't know of. */
export function getWallDragLine(
  startTx: number,
  startTy: number,
  endTx: number,
  endTy: number,
  forPreview?: boolean,
): WallLineTile[] {
  return pending('getWallDragLine', []);
}
