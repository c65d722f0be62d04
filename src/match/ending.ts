import { pending } from './world/pending';

/** Ends the match on this machine; `winTeam` is the key of the team that still stands. */
export function endGame(win: boolean, winTeam?: string | null): void {
  pending('endGame');
}

/** The local side is out while the match goes on. */
export function _markEliminated(): void {
  pending('_markEliminated');
}
