import { pending } from '../../match/world/pending';

/** Refreshes the panel that describes what is selected. */
export function updateSelectionInfo(): void {
  pending('updateSelectionInfo');
}

/** Makes the elements that describe the selection inside `sel-info`. */
export function mountSelectionPanel(): void {
  pending('mountSelectionPanel');
}
