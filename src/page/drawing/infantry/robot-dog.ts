import type { SlotColor } from '../../../match/world/match-setup';
import { pending } from '../../../match/world/pending';
import type { Surface2D } from '../types';

/** The walking dog around the current origin; `dir` is 0 right, 1 down, 2 left, 3 up. */
export function _drawRobotDog(
  ctx: Surface2D,
  dir: number,
  col: string,
  lcol: string,
  sc: SlotColor,
  gt: number,
  at: number,
  moving: boolean,
): void {
  pending('_drawRobotDog');
}

/** The broken dog, the same in every view. */
export function _drawRobotDogWreck(ctx: Surface2D, at: number): void {
  pending('_drawRobotDogWreck');
}
