import { pending } from '../../match/world/pending';

/** The mouse-press listener of the playfield. */
export function onCanvasMouseDown(e: MouseEvent): void {
  pending('onCanvasMouseDown');
}
