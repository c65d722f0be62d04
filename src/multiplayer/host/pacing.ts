import type { SeatKey } from '../../match/world/match-setup';
import { hosting, net } from '../net';
import { mpSendFrame } from './delivery';
import { mpSeatGroups } from './seat-groups';
import { takeEvents, takeTick } from './tick';

/*
 * The rhythm of the host's snapshots. Each tick records the whole world at one moment. From this record, the host makes
 * a frame for each team. It spreads this work over the passes of the frame loop until the next tick, so that no single
 * pass takes too long.
 */

/**
 * Game seconds between ticks. Unsent bytes make this interval longer: `BACKLOG_STEP_BYTES` of them double it, and even
 * more bytes make it at most `MOST_STRETCH` times as long.
 */
const MP_SNAPSHOT_INTERVAL = 0.066;
const BACKLOG_STEP_BYTES = 128 * 1024;
const MOST_STRETCH = 4;
/** While more bytes than this are unsent, ticks are skipped. */
const MOST_BACKLOG_BYTES = 2 * 1024 * 1024;

/** One tick in this many is a full one. */
const FULL_SNAP_EVERY = 15;

/** Takes a tick when one is due, and sends this pass's share of the frames that wait. `dt` in game seconds. */
export function mpHostSnapshotTick(dt: number): void {
  const interval = snapshotInterval();
  hosting.mpSnapshotTimer += dt;
  const isDue = hosting.mpSnapshotTimer >= interval;
  if (isDue) {
    // However long the pass took, one tick is enough.
    hosting.mpSnapshotTimer = Math.min(hosting.mpSnapshotTimer - interval, interval);
    beginTick();
  }
  const passesLeft = Math.max(1, Math.ceil((interval - hosting.mpSnapshotTimer) / dt));
  const share = Math.ceil(hosting.mpSeatQueue.length / passesLeft);
  // If each pass has to send several frames, the pass that takes the tick sends none.
  if (!isDue || share === 1 || passesLeft === 1) sendFrames(share);
}

function snapshotInterval(): number {
  const backlog = net.mpWs?.unsentBytes() ?? 0;
  return MP_SNAPSHOT_INTERVAL * Math.min(MOST_STRETCH, 1 + backlog / BACKLOG_STEP_BYTES);
}

/** Takes a tick and sends all of it at once. */
export function mpSendSnapshot(): void {
  beginTick();
  sendFrames(hosting.mpSeatQueue.length);
}

/** Makes the next tick send a seat the whole world, and the ground too if `needsMap`. */
export function mpSendAnew(seat: SeatKey, needsMap: boolean): void {
  hosting.mpFullSnapCounter = FULL_SNAP_EVERY - 1;
  hosting.mpSeatKnown.delete(seat);
  if (needsMap) hosting.mpSeatMapSent.delete(seat);
}

function beginTick(): void {
  // Frames that are left from the last tick go first, so that every team gets its frames in order.
  sendFrames(hosting.mpSeatQueue.length);
  if (!net.mpWs?.isOpen() || net.mpWs.unsentBytes() > MOST_BACKLOG_BYTES) return;
  hosting.mpVisionTick++;
  const groups = mpSeatGroups();
  if (groups.length === 0) {
    // Drops the events, since a guest that comes back later doesn't need old ones.
    takeEvents();
    return;
  }
  hosting.mpFullSnapCounter = (hosting.mpFullSnapCounter + 1) % FULL_SNAP_EVERY;
  const tick = takeTick(hosting.mpFullSnapCounter === 0);
  hosting.mpSeatQueue = groups.map((group) => ({ tick, group }));
}

function sendFrames(count: number): void {
  const due = hosting.mpSeatQueue.splice(0, count);
  if (!net.mpWs?.isOpen()) return;
  for (const { tick, group } of due) mpSendFrame(tick, group);
}
