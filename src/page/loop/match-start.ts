import { pending } from '../../match/world/pending';

/** Starts a match in stages, with a display frame between them, and calls `onDone` once it can run. */
export function initGame(onDone: () => void): void {
  pending('initGame');
}
