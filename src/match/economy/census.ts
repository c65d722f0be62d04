import { pending } from '../world/pending';

/** Counts the entities for the crash report and keeps every side's peaks and history. */
export function _updateEntityComp(): void {
  pending('_updateEntityComp');
}
