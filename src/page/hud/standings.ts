import { pending } from '../../match/world/pending';

/** Makes the standings board, hidden. */
export function mountStandings(): void {
  pending('mountStandings');
}
