import { pending } from '../../match/world/pending';

/** Cancels a guest's return to the menu that is waiting for a lost host. */
export function _mpCancelHostLeftTimer(): void {
  pending('_mpCancelHostLeftTimer');
}

/** Forgets the seat that could be reclaimed. */
export function _mpForgetSavedSeat(): void {
  pending('_mpForgetSavedSeat');
}

/** Shows the REJOIN MATCH button while a seat can still be reclaimed, else hides it. */
export function _mpOfferSavedRejoin(): void {
  pending('_mpOfferSavedRejoin');
}
