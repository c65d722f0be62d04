import { pending } from '../../match/world/pending';

/** Opens the dialog that sends oil to an ally. */
export function openOilTransferPopup(): void {
  pending('openOilTransferPopup');
}

/** Closes the oil dialog. */
export function closeOilTransferPopup(): void {
  pending('closeOilTransferPopup');
}
