import { pending } from '../../match/world/pending';

/** Runs a snapshot tick when one is due, else sends this frame's share of queued seat frames. */
export function mpHostSnapshotTick(dt: number): void {
  pending('mpHostSnapshotTick');
}

/** The current period between snapshots, in game seconds. */
export function mpSnapshotInterval(): number {
  return pending('mpSnapshotInterval', 0.1);
}

/** Builds and sends one snapshot tick. */
export function mpSendSnapshot(): void {
  pending('mpSendSnapshot');
}

/** Empties the queue of seat frames. */
export function mpSeatQueueReset(): void {
  pending('mpSeatQueueReset');
}

/** Sends the standings when they are due. */
export function mpSendScoreboard(): void {
  pending('mpSendScoreboard');
}
