import { decodeText } from './platform';
import { FRAME, MUST_DELIVER } from './protocol';

/** No valid frame is shorter. */
const MIN_FRAME_BYTES = 13;
const EVERY_SEAT = 255;

/** Whether a message begins like a snapshot frame, even if it came as text. */
export function looksLikeFrame(message: Uint8Array): boolean {
  const kind = message[FRAME.kindAt];
  return (
    message.length > FRAME.targetAt &&
    FRAME.letters.every((letter, i) => message[i] === letter) &&
    (kind === FRAME.oneSeat || kind === FRAME.manySeats)
  );
}

/** The seats that a frame is for, as one bit for each seat in the order of `SIDE_ORDER`. */
export function targetSeats(frame: Uint8Array): number {
  const target = frame[FRAME.targetAt] ?? 0;
  if (frame[FRAME.kindAt] === FRAME.manySeats) return target;
  if (target === FRAME.toAll) return EVERY_SEAT;
  return target < 8 ? 1 << target : 0;
}

/**
 * Whether a lagging guest may miss a frame. The frame must be well-formed, and its header must hold none of the
 * `MUST_DELIVER` texts.
 */
export function isSkippableFrame(frame: Uint8Array): boolean {
  if (frame.length < MIN_FRAME_BYTES || !looksLikeFrame(frame)) return false;
  const length = new DataView(frame.buffer, frame.byteOffset).getUint32(FRAME.headerLengthAt, true);
  if (length < 2 || FRAME.headerAt + length > frame.length) return false;
  const header = decodeText(frame.subarray(FRAME.headerAt, FRAME.headerAt + length));
  return header.startsWith('{') && !MUST_DELIVER.some((marker) => header.includes(marker));
}
