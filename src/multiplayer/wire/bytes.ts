import { BYTES_PER_UNIT, encodeText } from './text';

/**
 * Bytes, and the place of the next write or read. All numbers have their lowest byte first. Reading past the end throws
 * a RangeError, so callers needn't check for it.
 */
export interface Bytes {
  all: Uint8Array;
  view: DataView;
  at: number;
}

export function bytesOf(all: Uint8Array): Bytes {
  return { all, view: new DataView(all.buffer, all.byteOffset, all.length), at: 0 };
}

/** Ends the reading of a frame that no host can have written. */
export function refuse(): never {
  throw new RangeError('No host has written this.');
}

/** Refuses infinity and `NaN`, which the match can't use. */
export function finite(value: number): number {
  return Number.isFinite(value) ? value : refuse();
}

/** Makes room for `more` bytes. Call it before writing numbers, once for all of them. */
export function makeRoom(out: Bytes, more: number): void {
  const needed = out.at + more;
  if (needed <= out.all.length) return;
  const longer = new Uint8Array(Math.max(needed, 2 * out.all.length));
  longer.set(out.all);
  out.all = longer;
  out.view = new DataView(longer.buffer);
}

export function writeU8(out: Bytes, value: number): void {
  out.view.setUint8(out.at, value);
  out.at += 1;
}

export function readU8(source: Bytes): number {
  const value = source.view.getUint8(source.at);
  source.at += 1;
  return value;
}

export function readI8(source: Bytes): number {
  const value = source.view.getInt8(source.at);
  source.at += 1;
  return value;
}

/** Takes negative numbers too: `readI16` gives them back. */
export function writeU16(out: Bytes, value: number): void {
  out.view.setUint16(out.at, value, true);
  out.at += 2;
}

export function readU16(source: Bytes): number {
  const value = source.view.getUint16(source.at, true);
  source.at += 2;
  return value;
}

export function readI16(source: Bytes): number {
  const value = source.view.getInt16(source.at, true);
  source.at += 2;
  return value;
}

export function writeU32(out: Bytes, value: number): void {
  out.view.setUint32(out.at, value, true);
  out.at += 4;
}

export function readU32(source: Bytes): number {
  const value = source.view.getUint32(source.at, true);
  source.at += 4;
  return value;
}

export function readI32(source: Bytes): number {
  return readU32(source) | 0;
}

export function writeF32(out: Bytes, value: number): void {
  out.view.setFloat32(out.at, value, true);
  out.at += 4;
}

export function readF32(source: Bytes): number {
  const value = source.view.getFloat32(source.at, true);
  source.at += 4;
  return value;
}

export function writeF64(out: Bytes, value: number): void {
  out.view.setFloat64(out.at, value, true);
  out.at += 8;
}

export function readF64(source: Bytes): number {
  const value = source.view.getFloat64(source.at, true);
  source.at += 8;
  return value;
}

/** Writes the length of a text in two or four bytes, then the text. */
export function writeText(out: Bytes, text: string, lengthBytes: 2 | 4): void {
  makeRoom(out, lengthBytes + BYTES_PER_UNIT * text.length);
  const begin = out.at + lengthBytes;
  const length = encodeText(text, out.all.subarray(begin));
  if (lengthBytes === 2) writeU16(out, length);
  else writeU32(out, length);
  out.at = begin + length;
}

export function writeBytes(out: Bytes, bytes: Uint8Array): void {
  makeRoom(out, bytes.length);
  out.all.set(bytes, out.at);
  out.at += bytes.length;
}

/** The next bytes, without a copy. */
export function readBytes(source: Bytes, length: number): Uint8Array {
  const begin = source.at;
  source.at += length;
  return source.at <= source.all.length ? source.all.subarray(begin, source.at) : refuse();
}

/** Writes the number of items, then each item. */
export function writeList<Item>(out: Bytes, items: readonly Item[], write: (item: Item) => void): void {
  makeRoom(out, 4);
  writeU32(out, items.length);
  for (const item of items) write(item);
}

/** Reads item by item, and reserves no memory for the count, so that a false count does no harm. */
export function readList<Item>(source: Bytes, read: (source: Bytes) => Item): Item[] {
  const items: Item[] = [];
  for (let left = readU32(source); left > 0; left--) items.push(read(source));
  return items;
}
