import { pending } from '../../../match/world/pending';

/** The bombs falling. */
export function drawBombs(): void {
  pending('drawBombs');
}
