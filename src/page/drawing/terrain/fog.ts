import { fogChangedTiles, type TileBox, widenBox } from '../../../match/vision/fog';
import { FOG_HIDDEN, FOG_SEEN, TILE } from '../../../match/world/match-setup';
import { clock, fog, ground, view } from '../../../match/world/state';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Surface2D } from '../types';

// ---------------------------------------------------------------- the picture: a pixel for each tile

/**
 * Round the picture runs a border of one pixel that repeats the tile beside it. The blur would read transparency
 * there, and a strip of ground would show through along the map's edge.
 */
const BORDER = 1;

/** Pixels as 32-bit numbers, the alpha in front: black, a dark blue veil, nothing. */
const BLACK = 0xff000000;
const VEIL = 0x6e100400;
const CLEAR = 0;

/** The pixels of `surface.fogImageData`. */
let pixels = new Uint32Array(0);

/** Makes the fog's picture for the size of the map, all dark. */
export function initFogCanvas(): void {
  const { picture, ctx } = makePicture(ground.MAP_W + 2 * BORDER, ground.MAP_H + 2 * BORDER);
  const image = ctx.createImageData(picture.width, picture.height);
  pixels = new Uint32Array(image.data.buffer).fill(BLACK);
  ctx.putImageData(image, 0, 0);
  surface.fogCanvas = picture;
  surface.fogCtxOff = ctx;
  surface.fogImageData = image;
  fog.fogBlurDirty = true;
  fog.fogBlurBox = null;
  fog.fogFullRepaint = true;
}

/** Brings the fog's picture up to date with what the side sees. */
export function updateFogCanvas(): void {
  const { fogCtxOff, fogImageData } = surface;
  const { fogMap } = fog;
  if (!fogCtxOff || !fogImageData || !fogMap) return;
  if (fog.fogFullRepaint) repaintAll(fogMap, fogCtxOff, fogImageData);
  else if (fogChangedTiles.count > 0) repaintChanges(fogMap, fogCtxOff, fogImageData);
}

function repaintAll(fogMap: Uint8Array, ctx: Surface2D, image: ImageData): void {
  for (let ty = 0; ty < ground.MAP_H; ty++) for (let tx = 0; tx < ground.MAP_W; tx++) paintTile(fogMap, tx, ty);
  fog.fogFullRepaint = false;
  fogChangedTiles.count = 0;
  ctx.putImageData(image, 0, 0);
  fog.fogBlurDirty = true;
  fog.fogBlurBox = null;
}

const freshBlurBox: TileBox = { x0: 0, y0: 0, x1: 0, y1: 0 };

/** Only the changed rectangle goes up to the picture; whether the blur shows any of it is decided when drawing. */
function repaintChanges(fogMap: Uint8Array, ctx: Surface2D, image: ImageData): void {
  const { MAP_W, MAP_H } = ground;
  const { at, count } = fogChangedTiles;
  let x0 = MAP_W;
  let y0 = MAP_H;
  let x1 = -1;
  let y1 = -1;
  for (let i = 0; i < count; i++) {
    const ty = Math.floor(at[i] / MAP_W);
    const tx = at[i] - ty * MAP_W;
    if (ty < 0 || ty >= MAP_H) continue;
    paintTile(fogMap, tx, ty);
    if (tx < x0) x0 = tx;
    if (tx > x1) x1 = tx;
    if (ty < y0) y0 = ty;
    if (ty > y1) y1 = ty;
  }
  fogChangedTiles.count = 0;
  if (x1 < 0) return;
  // A tile's pixel lies one further right and down, so this is the box with a pixel to spare on every side.
  ctx.putImageData(image, 0, 0, x0, y0, x1 - x0 + 3, y1 - y0 + 3);
  fog.fogBlurBox = widenBox(fog.fogBlurBox, freshBlurBox, x0, y0, x1, y1);
}

/** A tile at the map's edge paints the border beside it too. */
function paintTile(fogMap: Uint8Array, tx: number, ty: number): void {
  const { MAP_W, MAP_H } = ground;
  const value = fogMap[ty * MAP_W + tx];
  const colour = value === FOG_HIDDEN ? BLACK : value === FOG_SEEN ? VEIL : CLEAR;
  const width = MAP_W + 2 * BORDER;
  const left = tx === 0 ? 0 : tx + BORDER;
  const right = tx === MAP_W - 1 ? tx + 2 * BORDER : tx + BORDER;
  const top = ty === 0 ? 0 : ty + BORDER;
  const bottom = ty === MAP_H - 1 ? ty + 2 * BORDER : ty + BORDER;
  for (let y = top; y <= bottom; y++) for (let x = left; x <= right; x++) pixels[y * width + x] = colour;
}

// ---------------------------------------------------------------- the shade over the view

/** World pixels: how soft the fog's edge is, and how far the blurred part reaches past the view. */
const BLUR = 6;
const PAD = BLUR + TILE;

/** No blur reads further than this past its part of the picture, in tiles. */
const BLUR_REACH = 4;

/** The camera may drift so many tiles before the blur is made anew; the pad covers the drift. */
const DRIFT = 0.5;

/** The part of the fog's picture that lies under the view, in tiles, and the buffer that it is blurred into. */
interface FogWindow {
  srcX: number;
  srcY: number;
  srcW: number;
  srcH: number;
  bufferW: number;
  bufferH: number;
  /** Buffer pixels per world pixel. */
  scale: number;
}

const wanted: FogWindow = { srcX: 0, srcY: 0, srcW: 0, srcH: 0, bufferW: 0, bufferH: 0, scale: 0 };
/** What the present blur was made from. */
const blurred: FogWindow = { ...wanted };

let _fogBlurCtx: Surface2D | null = null;

/** Lays the fog over the view. The blur is dear, so it is made anew only when it would come out different. */
export function drawFog(): void {
  if (!surface.fogCanvas || fog.noFog) return;
  frameView();
  const hasMoved = hasCameraMoved();
  const hasChanged = takeChanges() || fog.fogBlurDirty || !_fogBlurCtx;
  if (hasMoved || (hasChanged && !clock.gamePaused)) blur(surface.fogCanvas);
  layFog();
}

/** Zoomed out, the buffer is as large as the screen and not as the land that is seen on it. */
function frameView(): void {
  const width = view.viewW / view.camZoom + 2 * PAD;
  const height = view.viewH / view.camZoom + 2 * PAD;
  wanted.srcX = (view.camX - PAD) / TILE;
  wanted.srcY = (view.camY - PAD) / TILE;
  wanted.srcW = width / TILE;
  wanted.srcH = height / TILE;
  wanted.scale = Math.min(1, view.camZoom);
  wanted.bufferW = Math.max(1, Math.ceil(Math.ceil(width) * wanted.scale));
  wanted.bufferH = Math.max(1, Math.ceil(Math.ceil(height) * wanted.scale));
}

function hasCameraMoved(): boolean {
  return (
    Math.abs(wanted.srcX - blurred.srcX) > DRIFT ||
    Math.abs(wanted.srcY - blurred.srcY) > DRIFT ||
    Math.abs(wanted.srcW - blurred.srcW) > DRIFT ||
    Math.abs(wanted.srcH - blurred.srcH) > DRIFT
  );
}

/** True when repainted tiles can show in the blur. Those that can't are forgotten: the blur is as good as new. */
function takeChanges(): boolean {
  const box = fog.fogBlurBox;
  if (!box) return false;
  const { srcX, srcY, srcW, srcH } = blurred;
  const reaches =
    box.x1 + 1 > srcX - BLUR_REACH &&
    box.x0 < srcX + srcW + BLUR_REACH &&
    box.y1 + 1 > srcY - BLUR_REACH &&
    box.y0 < srcY + srcH + BLUR_REACH;
  if (reaches || !isSameWindow()) return true;
  fog.fogBlurBox = null;
  return false;
}

function isSameWindow(): boolean {
  return (
    _fogBlurCtx !== null &&
    wanted.srcX === blurred.srcX &&
    wanted.srcY === blurred.srcY &&
    wanted.srcW === blurred.srcW &&
    wanted.srcH === blurred.srcH &&
    wanted.bufferW === blurred.bufferW &&
    wanted.bufferH === blurred.bufferH &&
    wanted.scale === blurred.scale
  );
}

function blur(fogPicture: HTMLCanvasElement): void {
  const { srcX, srcY, srcW, srcH, bufferW, bufferH, scale } = wanted;
  _fogBlurCtx ??= makePicture(bufferW, bufferH).ctx;
  const buffer = _fogBlurCtx.canvas;
  if (buffer.width !== bufferW) buffer.width = bufferW;
  if (buffer.height !== bufferH) buffer.height = bufferH;
  _fogBlurCtx.clearRect(0, 0, bufferW, bufferH);
  smoothCheaply(_fogBlurCtx);
  setFilter(_fogBlurCtx, `blur(${BLUR * scale}px)`);
  _fogBlurCtx.drawImage(fogPicture, srcX + BORDER, srcY + BORDER, srcW, srcH, 0, 0, bufferW, bufferH);
  setFilter(_fogBlurCtx, 'none');
  Object.assign(blurred, wanted);
  fog.fogBlurDirty = false;
  fog.fogBlurBox = null;
}

/** Where the platform refuses the filter, the fog has hard edges. */
function setFilter(ctx: Surface2D, filter: string): void {
  try {
    ctx.filter = filter;
  } catch {
    // Drawn as it is.
  }
}

function smoothCheaply(ctx: Surface2D): void {
  ctx.imageSmoothingEnabled = true;
  ctx.imageSmoothingQuality = 'low';
}

/**
 * Draws the fog as it was last blurred, through whatever clip is set: the bridges lay it over their decks once more.
 * It is pinned to the ground that it was blurred for, not to the camera, which may have drifted a little since.
 */
export function layFog(): void {
  const { ctx, fogCanvas } = surface;
  if (!fogCanvas) return;
  const width = view.viewW / view.camZoom + 2 * PAD;
  const height = view.viewH / view.camZoom + 2 * PAD;
  ctx.save();
  keepToMap(ctx);
  smoothCheaply(ctx);
  if (_fogBlurCtx) {
    const x = blurred.srcX * TILE - view.camX;
    const y = blurred.srcY * TILE - view.camY;
    ctx.drawImage(_fogBlurCtx.canvas, x, y, Math.ceil(width), Math.ceil(height));
  } else {
    const { srcX, srcY, srcW, srcH } = wanted;
    ctx.drawImage(fogCanvas, srcX + BORDER, srcY + BORDER, srcW, srcH, -PAD, -PAD, width, height);
  }
  ctx.restore();
}

/** Nothing lies past the map's edge, so no veil shows there either. */
function keepToMap(ctx: Surface2D): void {
  ctx.beginPath();
  ctx.rect(-view.camX, -view.camY, ground.WORLD_W, ground.WORLD_H);
  ctx.clip();
}
