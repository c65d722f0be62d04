import { debug } from '../../../match/world/state';
import type { SpriteKind, SpritePicture } from '../types';

/**
 * Whether sprite pictures replace the art drawn by code, for units or for buildings. Only the cheat tab switches them
 * on.
 */
export function spritesEnabled(kind: SpriteKind): boolean {
  return !debug.proceduralGraphics[kind];
}

/**
 * Sprite sets to decode when their kind is switched on. They wait because all sets together take 35 MB once decoded.
 */
const waitingDecodes: Record<SpriteKind, (() => void)[]> = { units: [], buildings: [] };

/** Starts a sprite set's decoding now or when its kind is switched on. */
export function spriteDecodeWhenOn(kind: SpriteKind, start: () => void): void {
  if (spritesEnabled(kind)) launchWhenLoaded(start);
  else waitingDecodes[kind].push(start);
}

/** Starts the waiting decodings whose kind has been switched on. Called once per frame. */
export function spriteDecodePoll(): void {
  launchWaiting('units');
  launchWaiting('buildings');
}

function launchWaiting(kind: SpriteKind): void {
  const waiting = waitingDecodes[kind];
  if (waiting.length === 0 || !spritesEnabled(kind)) return;
  for (const start of waiting) launchWhenLoaded(start);
  waiting.length = 0;
}

function launchWhenLoaded(start: () => void): void {
  if (document.readyState === 'complete') start();
  else window.addEventListener('load', start, { once: true });
}

const forgetters: (() => void)[] = [];

/**
 * `forget` drops the pictures that a module has made of art drawn by code. It is called when sprites replace that art.
 */
export function whenSpritesCome(forget: () => void): void {
  forgetters.push(forget);
}

/** To be called when a set has loaded. */
export function spriteDecodeDone(): void {
  for (const forget of forgetters) forget();
}

/**
 * If the file is missing, the promise never settles. The set then stays unloaded, and the art drawn by code is used.
 */
export async function loadFrames(name: string, file: string, frames: SpritePicture[]): Promise<void> {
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
    // The data can be complete before the decoder knows its tracks.
    await Promise.all([decoder.tracks.ready, decoder.completed]);
    const count = decoder.tracks.selectedTrack!.frameCount;
    for (let frameIndex = 0; frameIndex < count; frameIndex++) {
      const { image } = await decoder.decode({ frameIndex });
      // Unlike a canvas, a bitmap survives a reset of the graphics card.
      frames.push(await createImageBitmap(image));
      image.close();
    }
  } finally {
    decoder.close();
  }
}

export function loadPicture(file: string): Promise<HTMLImageElement> {
  return new Promise((resolve) => {
    const image = new Image();
    image.onload = () => resolve(image);
    image.src = file;
  });
}
