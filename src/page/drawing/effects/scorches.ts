import { pending } from '../../../match/world/pending';

/** The burnt marks on the ground. */
export function drawScorches(): void {
  pending('drawScorches');
}
