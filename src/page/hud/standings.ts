import { pending } from '../../match/world/pending';

/** Makes the standings board, hidden. */
export function mountStandings(): void {
  pending('mountStandings');
}

/** Forgets the key's state and hides the board. */
export function sbCancel(): void {
  pending('sbCancel');
}
