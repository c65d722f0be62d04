import type { SideKey } from '../../match/world/match-setup';
import { pending } from '../../match/world/pending';

/** Whose pause holds the match. */
export const pauseHold = {
  mpPauseOwner: null as SideKey | null,
  /** The host paused because its own link dropped. */
  mpHostDropPaused: false,
};

/** Cancels a guest's return to the menu that is waiting for a lost host. */
export function mpCancelHostLeftTimer(): void {
  pending('mpCancelHostLeftTimer');
}

/** Forgets the seat that could be reclaimed. */
export function mpForgetSavedSeat(): void {
  pending('mpForgetSavedSeat');
}

/** Shows the REJOIN MATCH button while a seat can still be reclaimed, else hides it. */
export function mpOfferSavedRejoin(): void {
  pending('mpOfferSavedRejoin');
}
