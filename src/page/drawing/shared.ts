import { roll } from '../../match/world/random';
import { debug, view } from '../../match/world/state';
import { lodClearImpostors } from './impostors/cache';
import { spritesEnabled } from './sprites';
import type { Picture, SpriteKind, SpritePicture, Surface2D } from './types';

/** A new picture off the screen, with what draws on it. */
export function makePicture(
  width: number,
  height: number,
  settings?: CanvasRenderingContext2DSettings,
): { picture: Picture; ctx: Surface2D } {
  const picture = document.createElement('canvas');
  picture.width = Math.max(1, Math.ceil(width));
  picture.height = Math.max(1, Math.ceil(height));
  const ctx = picture.getContext('2d', settings);
  if (!ctx) throw new Error('This browser can’t make a drawing surface.');
  return { picture, ctx };
}

/** Empties a picture that has room for so many pixels from now on: a new one costs more than a cleared one. */
export function clearPicture(ctx: Surface2D, width: number, height: number): void {
  const { canvas } = ctx;
  ctx.setTransform(1, 0, 0, 1, 0, 0);
  if (canvas.width >= width && canvas.height >= height) ctx.clearRect(0, 0, width, height);
  else Object.assign(canvas, { width: Math.max(canvas.width, width), height: Math.max(canvas.height, height) });
}

const artNoise = { state: 0 };

/**
 * Noise for art that flickers. Seeded with an entity's id and the sixtieth of a second, it gives the same picture
 * for the same moment: nothing flickers while paused, and two drawings of one unit agree. The answer draws the
 * numbers, each in [0, 1).
 */
export function artRand(a: number, b: number): () => number {
  artNoise.state = Math.imul(a | 0, 0x9e3779b1) ^ Math.imul((b | 0) + 0x632be5ab, 0x85ebca77);
  return nextArtNoise;
}

function nextArtNoise(): number {
  return roll(artNoise);
}

/** Gradients last as long as the surface they were made for. */
const gradientsOf = new WeakMap<Surface2D, Map<string, CanvasGradient>>();

/**
 * A gradient that is constant in the drawer's own frame, made once for each surface. The key names everything that
 * reaches its coordinates and stops.
 */
export function ctxGrad(c: Surface2D, key: string, build: () => CanvasGradient): CanvasGradient {
  let gradients = gradientsOf.get(c);
  if (!gradients) gradientsOf.set(c, (gradients = new Map()));
  let gradient = gradients.get(key);
  if (!gradient) gradients.set(key, (gradient = build()));
  return gradient;
}

/**
 * The blur to give a unit's glow. Zoomed out the halo costs as much and would outgrow the unit, and a baked one
 * would pop when the unit is drawn live again.
 */
export function unitGlowBlur(b: number): number {
  return debug.lodBuilding || view.camZoom < 1 ? 0 : b;
}

/** Lit and shaded flank, the same for everything that flies or floats. */
const LIT = 'rgba(255,255,255,0.13)';
const SHADED = 'rgba(0,0,0,0.22)';

/**
 * Lights the hull whose outline is the current path. `axis` is the hull's long direction, `ext` its half-extent
 * across, `span` its reach along when that isn't `ext` both ways.
 */
export function airLight(ctx: Surface2D, ext: number, axis: 'x' | 'y', span?: readonly [number, number]): void {
  const from = span ? span[0] : -ext;
  const length = span ? span[1] - span[0] : ext * 2;
  ctx.save();
  ctx.clip();
  ctx.fillStyle = LIT;
  if (axis === 'x') ctx.fillRect(from, -ext, length, ext);
  else ctx.fillRect(-ext, from, ext, length);
  ctx.fillStyle = SHADED;
  if (axis === 'x') ctx.fillRect(from, ext * 0.45, length, ext);
  else ctx.fillRect(ext * 0.45, from, ext, length);
  ctx.restore();
}

/** Decodings that wait for their kind of sprite art; all of it decoded takes 35 MB and it is off by default. */
const waitingDecodes: Record<SpriteKind, (() => void)[]> = { units: [], buildings: [] };

/** Starts a sprite set's decoding now or when its kind is switched on. */
export function spriteDecodeWhenOn(kind: SpriteKind, start: () => void): void {
  if (spritesEnabled(kind)) launchWhenLoaded(start);
  else waitingDecodes[kind].push(start);
}

/** Starts the decodings whose kind has been switched on; once a frame. */
export function spriteDecodePoll(): void {
  launchWaiting('units');
  launchWaiting('buildings');
}

/** A set has come in: pictures baked from the hand-drawn art are out of date. */
export function spriteDecodeDone(): void {
  lodClearImpostors();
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

const tintIds = new WeakMap<SpritePicture, number>();
let nextTintId = 1;

/** The number under which an image's tinted copies are kept; decoded frames have no address to tell them by. */
export function tintImageId(img: SpritePicture): number {
  let id = tintIds.get(img);
  if (id === undefined) tintIds.set(img, (id = nextTintId++));
  return id;
}
