import { pending } from '../../match/world/pending';
import { showNotification } from './toasts';

/** Opens the dialog that sends oil to an ally. */
export function openOilTransferPopup(): void {
  pending('openOilTransferPopup');
  showNotification('Sending oil to an ally comes with a later version');
}

/** Closes the oil dialog. */
export function closeOilTransferPopup(): void {
  pending('closeOilTransferPopup');
}
