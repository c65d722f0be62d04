import { type SideKey, SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { box } from '../brush';
import { whenPicturesAreLost } from '../pictures/lost';
import { makePicture } from '../pictures/make';
import type { Picture, SpritePicture, Surface2D } from '../types';

/** How strongly a side's colour lies over its pictures. */
const TINT_ALPHA = 0.3;

const TINT_CACHE_MAX = 256;
/**
 * How many tinted pictures are kept for each side's colour. A side drawn from pictures uses some 150; with less room,
 * two sides would push each other's pictures out of the cache.
 */
const PICTURES_PER_COLOUR = 180;
const TINT_BYTES_MAX = 128 * 1024 * 1024;

/** Tinted copies by picture and colour. The one that hasn't been used for the longest time comes first. */
const tintCacheMap = new Map<string, Picture>();
const tintedColours = new Set<number>();
let tintedBytes = 0;
whenPicturesAreLost(() => {
  tintCacheMap.clear();
  tintedBytes = 0;
});

/** Draws a picture tinted with the side's colour. For a side without a slot, the picture is drawn without a tint. */
export function drawTintedSprite(
  ctx: Surface2D,
  img: SpritePicture,
  dx: number,
  dy: number,
  dw: number,
  dh: number,
  side: SideKey,
): void {
  const slot = getSlot(side);
  if (!slot) {
    ctx.drawImage(img, dx, dy, dw, dh);
    return;
  }
  const key = `${tintImageId(img)}_${slot.colorIdx}`;
  let tinted = tintCacheMap.get(key);
  if (tinted) tintCacheMap.delete(key);
  else tinted = tint(img, slot.colorIdx, dw, dh);
  // Puts the picture at the end of the map, after all pictures that were used earlier.
  tintCacheMap.set(key, tinted);
  dropOldest();
  ctx.drawImage(tinted, dx, dy, dw, dh);
}

const tintIds = new WeakMap<SpritePicture, number>();
let nextTintId = 1;

/** The number under which an image's tinted copies are kept; decoded frames have no URL that could serve as a key. */
function tintImageId(img: SpritePicture): number {
  let id = tintIds.get(img);
  if (id === undefined) tintIds.set(img, (id = nextTintId++));
  return id;
}

/** Tints the picture at its own size, not at the size at which it is drawn now: it may be drawn larger later. */
function tint(img: SpritePicture, colorIdx: number, dw: number, dh: number): Picture {
  const { picture, ctx } = makePicture(img.width || dw, img.height || dh);
  ctx.drawImage(img, 0, 0, picture.width, picture.height);
  ctx.globalAlpha = TINT_ALPHA;
  ctx.globalCompositeOperation = 'source-atop';
  box(ctx, SLOT_COLORS[colorIdx].col, 0, 0, picture.width, picture.height);
  tintedColours.add(colorIdx);
  tintedBytes += bytesOf(picture);
  return picture;
}

function dropOldest(): void {
  const most = Math.max(TINT_CACHE_MAX, PICTURES_PER_COLOUR * tintedColours.size);
  for (const [key, picture] of tintCacheMap) {
    if (tintCacheMap.size <= Math.max(1, most) && tintedBytes <= TINT_BYTES_MAX) return;
    if (tintCacheMap.size === 1) return;
    tintCacheMap.delete(key);
    tintedBytes -= bytesOf(picture);
  }
}

function bytesOf(picture: Picture): number {
  return picture.width * picture.height * 4;
}
