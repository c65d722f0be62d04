import { pending } from '../../match/world/pending';

/** One step of the type cycle through the selection. */
export function _cycleSelectionType(): void {
  pending('_cycleSelectionType');
}

/** Drops the dead and the missing from every control group. */
export function pruneControlGroups(): void {
  pending('pruneControlGroups');
}
