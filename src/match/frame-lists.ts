import { pending } from './world/pending';

/** Walks the entities once and refills this frame's lists and sets. */
export function refillFrameLists(): void {
  pending('refillFrameLists');
}

/** Sorts out which units lie in the current view. */
export function _recullVisibleUnits(): void {
  pending('_recullVisibleUnits');
}

/** Finds the dived submarines that the local side detects. */
export function detectSubmarines(): void {
  pending('detectSubmarines');
}

/** Drops the entities that have been dead for long enough. */
export function sweepDeadEntities(): void {
  pending('sweepDeadEntities');
}
