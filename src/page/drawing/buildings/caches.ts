import { type SideKey, SLOT_COLORS } from '../../../match/world/match-setup';
import { getSlot } from '../../../match/world/seats';
import { clock } from '../../../match/world/state';
import { box } from '../brush';
import { whenPicturesAreLost } from '../lost-pictures';
import { makePicture, spriteDecodeDone, spriteDecodeWhenOn, tintImageId } from '../shared';
import type { Picture, SpriteFrames, SpriteKind, SpritePicture, SpriteSetStatus, Surface2D } from '../types';

// ---------------------------------------------------------------- gradients of one frame

const gradientCache = new Map<string, CanvasGradient>();
let gradientCacheFrame = -1;

/**
 * The gradient stored under the key this frame; the builder makes it on the first ask. The key names everything that
 * reaches its coordinates and colours.
 */
export function getCachedGradient(key: string, builder: () => CanvasGradient): CanvasGradient {
  if (gradientCacheFrame !== clock.perfFrameCount) {
    gradientCache.clear();
    gradientCacheFrame = clock.perfFrameCount;
  }
  let gradient = gradientCache.get(key);
  if (!gradient) gradientCache.set(key, (gradient = builder()));
  return gradient;
}

// ---------------------------------------------------------------- pictures in a side's colour

/** How strongly a side's colour lies over its pictures. */
const TINT_ALPHA = 0.3;

const TINT_CACHE_MAX = 256;
/** A side drawn from pictures works through some 150 of them; with less room two sides would push each other out. */
const PICTURES_PER_COLOUR = 180;
const TINT_BYTES_MAX = 128 * 1024 * 1024;

/** By picture and colour, the one longest unused first. */
const tintCacheMap = new Map<string, Picture>();
const tintedColours = new Set<number>();
let tintedBytes = 0;
whenPicturesAreLost(() => {
  tintCacheMap.clear();
  tintedBytes = 0;
});

/** Draws a picture washed in the side's colour; a side without a seat gets it as it is. */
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
  // Behind all others again: it was used last.
  tintCacheMap.set(key, tinted);
  dropOldest();
  ctx.drawImage(tinted, dx, dy, dw, dh);
}

/** At the picture's own size, so that one shown smaller stays fine. */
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

// ---------------------------------------------------------------- animated pictures

/** Decodes a set of animations once its kind of sprite art is on, and marks it loaded. */
export function loadAnimatedSpriteSet(
  name: string,
  fileMap: Record<string, string>,
  framesObj: SpriteFrames,
  spritesObj: SpriteSetStatus,
  kind: SpriteKind,
): void {
  spriteDecodeWhenOn(kind, async () => {
    const keys = Object.keys(fileMap);
    await Promise.all(keys.map((key) => loadFrames(`${name} ${key}`, fileMap[key], framesObj[key])));
    spritesObj.loaded = true;
    spriteDecodeDone();
  });
}

/** Never settles for a file that isn't there: its set stays unloaded and the hand-drawn art stands. */
async function loadFrames(name: string, file: string, frames: SpritePicture[]): Promise<void> {
  try {
    await decodeFrames(file, frames);
  } catch (error) {
    console.warn('AnimWebP decode failed for', name, error);
    frames.push(await loadPicture(file));
  }
}

async function decodeFrames(file: string, frames: SpritePicture[]): Promise<void> {
  const data = await (await fetch(file)).arrayBuffer();
  const decoder = new ImageDecoder({ data, type: 'image/webp' });
  try {
    await decoder.completed;
    const count = decoder.tracks.selectedTrack?.frameCount ?? 0;
    for (let frameIndex = 0; frameIndex < count; frameIndex++) {
      const { image } = await decoder.decode({ frameIndex });
      // Unlike a canvas, it outlasts a graphics card that is reset.
      frames.push(await createImageBitmap(image));
      image.close();
    }
  } finally {
    decoder.close();
  }
}

function loadPicture(file: string): Promise<HTMLImageElement> {
  return new Promise((resolve) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.src = file;
  });
}

/** The naval dock's still pictures; absent until they have loaded. */
export const navalDockImg = { normal: null as SpritePicture | null, destroyed: null as SpritePicture | null };

const DOCK_FILES = {
  normal: 'assets/navalbasegraphics/Naval Base.webp',
  destroyed: 'assets/navalbasegraphics/Naval base destroyed.webp',
} as const;

/** The experimental factory at work; its first frame shows it idle. */
export const expFactoryImg = {
  activeFrames: [] as SpritePicture[],
  idle: null as SpritePicture | null,
  loaded: false,
};

const FACTORY_FILE = 'assets/experimentalfactorygraphics/Experimental Factory active.webp';

/** Announces the pictures of single buildings; nothing is fetched before building sprites are switched on. */
export function registerBuildingPictures(): void {
  spriteDecodeWhenOn('buildings', () => {
    for (const state of ['normal', 'destroyed'] as const) {
      void loadPicture(DOCK_FILES[state]).then((image) => {
        navalDockImg[state] = image;
        spriteDecodeDone();
      });
    }
  });
  spriteDecodeWhenOn('buildings', async () => {
    await loadFrames('Experimental Factory', FACTORY_FILE, expFactoryImg.activeFrames);
    expFactoryImg.idle = expFactoryImg.activeFrames[0] ?? null;
    expFactoryImg.loaded = true;
    spriteDecodeDone();
  });
}
