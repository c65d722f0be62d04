import { pending } from '../../match/world/pending';

/** The mouse-move listener of the playfield. */
export function onCanvasMouseMove(e: MouseEvent): void {
  pending('onCanvasMouseMove');
}

/** The mouse-release listener of the playfield. */
export function onCanvasMouseUp(e: MouseEvent): void {
  pending('onCanvasMouseUp');
}

/** The double-click listener of the playfield. */
export function onCanvasDblClick(e: MouseEvent): void {
  pending('onCanvasDblClick');
}

/** Selects what the finished box holds; Shift adds to the selection. */
export function commitBoxSelect(shiftKey: boolean): void {
  pending('commitBoxSelect');
}

/** Lays the wall line from the drag's start toward this tile. */
export function _commitWallDrag(tx: number, ty: number, shiftKey: boolean): void {
  pending('_commitWallDrag');
}
