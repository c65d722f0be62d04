import { FRAME } from '../../relay/protocol';
import {
  bytesOf,
  makeRoom,
  readBytes,
  readList,
  readU32,
  refuse,
  writeList,
  writeText,
  writeU8,
  writeU32,
} from './bytes';
import { packRecord, unpackRecords } from './entity-packing';
import { HEADER, rename } from './names';
import { mpWireRoundsRead, mpWireRoundsSection } from './projectiles';
import { type FrameCache, writeShared } from './shared-tick';
import { MP_HEADER_KEYS, type SentFlights, type SentSnapshot, type Snapshot } from './snapshot';
import { decodeText } from './text';

/** Every frame is written into this buffer, and then copied in its real length. */
const draft = bytesOf(new Uint8Array(1 << 16));

/** Gives the members of a header their order. */
const IN_ORDER = Object.fromEntries(MP_HEADER_KEYS.map((member) => [member, undefined]));

/** Makes a snapshot's frame, for everybody or for the one seat whose number is `target`. */
export function encodeSnapshotFrame(
  snapshot: Snapshot,
  target: number = FRAME.toAll,
  cache?: FrameCache,
): Uint8Array<ArrayBuffer> {
  const { entities, keep = [], missiles, bombs, shells, ...header } = snapshot;
  const hasFlights = Boolean(missiles || bombs || shells);
  draft.at = 0;
  for (const byte of [...FRAME.letters, FRAME.oneSeat, target]) writeU8(draft, byte);
  // JSON without spaces, since the relay searches it for the members that mark a frame as one that must arrive.
  writeText(draft, JSON.stringify(rename({ ...IN_ORDER, ...header }, HEADER.sent)), 4);
  writeList(draft, entities, (record) => writeShared(draft, record, cache, packRecord));
  if (hasFlights || keep.length > 0) writeList(draft, keep, writeId);
  if (hasFlights) mpWireRoundsSection(draft, snapshot, cache);
  return draft.all.slice(0, draft.at);
}

function writeId(id: number): void {
  makeRoom(draft, 4);
  writeU32(draft, id);
}

/** The snapshot in a frame; null if the frame isn't valid. Whatever the frame holds, the result fits the type. */
export function decodeSnapshotFrame(frame: Uint8Array): SentSnapshot | null {
  try {
    return readSnapshot(frame);
  } catch {
    return null;
  }
}

function readSnapshot(frame: Uint8Array): SentSnapshot {
  const source = bytesOf(frame);
  const isFrame = FRAME.letters.every((letter, i) => frame[i] === letter);
  if (!isFrame || (frame[FRAME.kindAt] !== FRAME.oneSeat && frame[FRAME.kindAt] !== FRAME.manySeats)) refuse();
  source.at = FRAME.headerLengthAt;
  const header = decodeText(readBytes(source, readU32(source)));
  if (!header.startsWith('{')) refuse();
  const entities = unpackRecords(source);
  const hasMore = source.at < frame.length;
  const keep = hasMore ? readList(source, readU32) : [];
  // An empty `keep` is only written if projectiles follow.
  const hasFlights = source.at < frame.length || (hasMore && keep.length === 0);
  const { missiles, bombs, shells }: SentFlights = hasFlights ? mpWireRoundsRead(source) : {};
  return { ...rename(JSON.parse(header), HEADER.own), entities, keep, missiles, bombs, shells };
}

/**
 * A copy of a frame for another seat. With `isMask`, it is for several seats, and `target` has one bit for each. The
 * original must not change, since the socket may still be sending it.
 */
export function snapshotFrameRetarget(
  frame: Uint8Array<ArrayBuffer>,
  target: number,
  isMask: boolean,
): Uint8Array<ArrayBuffer> {
  const copy = frame.slice();
  copy[FRAME.kindAt] = isMask ? FRAME.manySeats : FRAME.oneSeat;
  copy[FRAME.targetAt] = target;
  return copy;
}
