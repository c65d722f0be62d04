import { pending } from '../../match/world/pending';

/** Moves the progress bars of the training queues. */
export function _updateTrainQueueProgress(): void {
  pending('_updateTrainQueueProgress');
}
