import { type SeatKey, SLOT_SIDES } from '../../match/world/match-setup';
import { hosting, net } from '../net';
import type { SeatGroup, Tick } from '../records/host';
import { encodeSnapshotFrame, snapshotFrameRetarget } from '../wire/frame';
import type { FrameCache } from '../wire/shared-tick';
import { groundRecord, type Snapshot } from '../wire/snapshot';
import { mpSeatSnapshot } from './seat-snapshot';

/** Makes a team's frame and sends it to each of its guests. Guests that don't have the ground yet get it, too. */
export function mpSendFrame(tick: Tick, group: SeatGroup): void {
  const snapshot = mpSeatSnapshot(tick, group);
  const strangers = group.sides.filter((side) => !hosting.mpSeatMapSent.has(side));
  const others = group.sides.filter((side) => !strangers.includes(side));
  if (others.length > 0) send(snapshot, others, tick.cache);
  if (strangers.length === 0) return;
  tick.ground ??= groundRecord();
  send({ ...snapshot, ...tick.ground }, strangers, tick.cache);
  for (const side of strangers) hosting.mpSeatMapSent.add(side);
}

/** A relay that doesn't know frames for several seats gets one frame for each seat. */
function send(snapshot: Snapshot, sides: SeatKey[], cache: FrameCache): void {
  const seats = sides.map((side) => SLOT_SIDES.indexOf(side));
  const frame = encodeSnapshotFrame(snapshot, seats[0], cache);
  if (seats.length === 1) net.mpWs!.send(frame);
  else if (net.mpRelayMask) net.mpWs!.send(snapshotFrameRetarget(frame, maskOf(seats), true));
  else for (const seat of seats) net.mpWs!.send(snapshotFrameRetarget(frame, seat, false));
}

/** A number with one bit for each seat. */
function maskOf(seats: number[]): number {
  return seats.reduce((mask, seat) => mask | (1 << seat), 0);
}
