/*
 * A team that flies everything has thousands of pictures of lit models, and most are never seen again. All teams share
 * `MOST_BYTES` of memory.
 */

export interface BakedPicture {
  bitmap: ImageBitmap;
  /** The heading it was taken at, in radians. */
  heading: number;
  /** Its corner as seen from the unit's point, and its size, in world pixels. */
  x: number;
  y: number;
  w: number;
  h: number;
  /** The frame in which it was last shown. */
  used: number;
}

const MOST_BYTES = 128 * 1024 * 1024;
/** Making room frees memory down to this share of `MOST_BYTES`. */
const FULL = 0.75;

/** Pictures at indices that their owner chooses; null where none can be taken. */
export type Pictures = (BakedPicture | null | undefined)[];

const shelf = { bytes: 0, places: [] as { pictures: Pictures; at: number; picture: BakedPicture }[] };

/** Keeps a picture in its owner's list, from which it may vanish when others need its room. */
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

/** The longest unused go first, and a quarter at once: sorting them takes a while. */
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
