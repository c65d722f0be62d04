/*
 * Limits the memory for pictures of lit models. A team that has all types of aircraft needs thousands of pictures, and
 * most of them are never shown again. All teams together may use `MOST_BYTES`.
 */

export interface BakedPicture {
  bitmap: ImageBitmap;
  /** The heading it was taken at, in radians. */
  heading: number;
  /** The picture's top left corner, relative to the unit's point, and its size, in world pixels. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** The frame in which it was last shown. */
  used: number;
}

const MOST_BYTES = 128 * 1024 * 1024;
/** When the pictures need more than `MOST_BYTES`, some are dropped until the others need only this share of it. */
const FULL = 0.75;

/** A list of pictures. Its owner decides what each index stands for. Null means that the picture couldn't be made. */
export type Pictures = (BakedPicture | null | undefined)[];

const shelf = { bytes: 0, places: [] as { pictures: Pictures; at: number; picture: BakedPicture }[] };

/** Puts a picture into its owner's list. It may be removed later, when other pictures need the memory. */
export function shelve(pictures: Pictures, at: number, picture: BakedPicture | null, frameId: number): void {
  pictures[at] = picture;
  if (!picture) return;
  picture.used = frameId;
  shelf.places.push({ pictures, at, picture });
  shelf.bytes += bytesOf(picture);
  if (shelf.bytes > MOST_BYTES) makeRoom();
}

/** When full, no pictures are taken in advance: they may never be shown, and would push out others. */
export function isShelfFull(): boolean {
  return shelf.bytes > FULL * MOST_BYTES;
}

/**
 * Drops the pictures that haven't been shown for the longest time. A quarter of the memory is freed at once, so that
 * the slow sorting is seldom needed.
 */
function makeRoom(): void {
  shelf.places.sort((a, b) => b.picture.used - a.picture.used);
  while (shelf.bytes > FULL * MOST_BYTES) {
    const { pictures, at, picture } = shelf.places.pop()!;
    pictures[at] = undefined;
    shelf.bytes -= bytesOf(picture);
    picture.bitmap.close();
  }
}

function bytesOf({ bitmap }: BakedPicture): number {
  return 4 * bitmap.width * bitmap.height;
}
