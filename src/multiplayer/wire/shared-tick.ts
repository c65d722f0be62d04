import { type Bytes, writeBytes } from './bytes';

/**
 * The bytes of every record that was written in this tick, so that the frames of other teams can copy them. Every tick
 * has a cache of its own.
 */
export type FrameCache = Map<object, Uint8Array>;

export function snapshotFrameCache(): FrameCache {
  return new Map();
}

/** Writes a record with `write`, or copies the bytes that were written for another frame. */
export function writeShared<Item extends object>(
  out: Bytes,
  record: Item,
  cache: FrameCache | undefined,
  write: (out: Bytes, record: Item) => void,
): void {
  const written = cache?.get(record);
  if (written) {
    writeBytes(out, written);
    return;
  }
  const begin = out.at;
  write(out, record);
  cache?.set(record, out.all.slice(begin, out.at));
}
