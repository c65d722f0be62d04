import { pending } from '../../match/world/pending';

/** One pass of the game; `timestamp` in ms. It asks for the next display frame itself. */
export function gameLoop(timestamp: number): void {
  pending('gameLoop');
}

/** This pass redraws the minimap. */
export function _minimapDue(): boolean {
  return pending('_minimapDue', true);
}
