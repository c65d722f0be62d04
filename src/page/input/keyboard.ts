import { pending } from '../../match/world/pending';

/** The key-down listener of the game window. */
export function onKeyDown(e: KeyboardEvent): void {
  pending('onKeyDown');
}

/** The key-up listener of the game window. */
export function onKeyUp(e: KeyboardEvent): void {
  pending('onKeyUp');
}

/** Whether the key-down event being handled is this action's binding. */
export function keyIs(id: string, defaultBinding: string): boolean {
  return pending('keyIs', false);
}
