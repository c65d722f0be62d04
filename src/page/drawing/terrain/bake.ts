import { TILE } from '../../../match/world/match-setup';
import { getTerrainPalette } from '../../../match/world/rules';
import { ground } from '../../../match/world/state';
import { makePicture } from '../shared';
import { surface } from '../surface';
import type { Picture } from '../types';
import { _buildAnimTiles } from './animated-tiles';
import { bakeBridges } from './bridges';
import { colourRow, mixColours } from './colours';
import { decorateRow } from './details';
import { measureGround } from './fields';
import { traceFoam } from './foam';
import { makeStamper, rowStart, type Strip } from './stamps';

/** Paints the ground of the current map into one picture, in one go. */
export function prerenderTerrain(): void {
  const work = beginBake();
  while (!work.next().done);
}

/** The last bake that was begun. */
let current: Generator<number, void> | null = null;

function beginBake(): Generator<number, void> {
  current = bake();
  return current;
}

/** Short enough for a loading bar that moves, long enough that the pauses between don't count. */
const SLICE_MS = 60;

/**
 * The same in slices, with time between them for the page to draw. `onProgress` hears the share that is done, from 0
 * to 1. Nobody watches a hidden page, whose timers hardly run, so there it is done in one go. When another bake begins
 * meanwhile, as for a guest whose host sends its map, that one's picture holds and this one ends.
 */
export function prerenderTerrainInSlices(onProgress: (share: number) => void, onDone: () => void): void {
  const work = beginBake();
  const slice = () => {
    if (work !== current) {
      onDone();
      return;
    }
    const end = performance.now() + SLICE_MS;
    let step = work.next();
    while (!step.done && (document.hidden || performance.now() < end)) step = work.next();
    if (step.done) {
      onDone();
      return;
    }
    onProgress(step.value);
    setTimeout(slice, 0);
  };
  slice();
}

/** What the distances take of the whole work. */
const MEASURING_SHARE = 0.1;

/**
 * The work, with a pause after each row of tiles that tells the share done. The picture follows from the map, its
 * variation and the palette alone, so the same map always looks the same.
 */
function* bake(): Generator<number, void> {
  releaseLastBake();
  const palette = getTerrainPalette();
  surface._cachedPal = palette;
  const fields = measureGround();
  surface._waterDist = fields.waterDist;
  surface._foamSegs = traceFoam(fields.shoreDist);
  _buildAnimTiles();
  yield MEASURING_SHARE;

  const { MAP_H, WORLD_W, WORLD_H } = ground;
  const { picture, ctx } = makePicture(WORLD_W, WORLD_H);
  const colours = mixColours(fields, palette);
  const strip = makeStrip();
  const stamper = makeStamper(strip, palette);
  // Details reach over the tiles above and below, so a row is finished once the next one has its own.
  for (let ty = 0; ty <= MAP_H + 1; ty++) {
    if (ty < MAP_H) {
      strip.to = (ty + 1) * TILE;
      for (let y = ty * TILE; y < strip.to; y++) colourRow(colours, y, strip.pixels, rowStart(strip, y));
    }
    strip.from = Math.max(0, (ty - 2) * TILE);
    if (ty >= 1 && ty <= MAP_H) decorateRow(stamper, fields, ty - 1);
    if (ty >= 2) {
      const y = (ty - 2) * TILE;
      const row = y % strip.image.height;
      ctx.putImageData(strip.image, 0, y - row, 0, row, WORLD_W, TILE);
    }
    yield MEASURING_SHARE + (1 - MEASURING_SHARE) * Math.min(1, ty / MAP_H);
  }
  surface.terrainCanvas = picture;
  bakeBridges(palette);
  shrinkForDistance(picture);
  swapForBitmap(picture);
}

/** Big pictures give their memory back at once, not when the collector comes by. */
function releaseLastBake(): void {
  const { terrainCanvas, _bridgeOverlayCanvas } = surface;
  if (terrainCanvas instanceof HTMLCanvasElement) shrink(terrainCanvas);
  else terrainCanvas?.close();
  if (_bridgeOverlayCanvas) shrink(_bridgeOverlayCanvas);
  surface.terrainHalf?.close();
  surface.terrainCanvas = null;
  surface.terrainHalf = null;
  surface._bridgeOverlayCanvas = null;
  surface._bridgeTiles = [];
}

function shrink(picture: Picture): void {
  picture.width = 0;
  picture.height = 0;
}

/** Rows of tiles in the making: one gets its colours, one its details, one is finished. */
const STRIP_TILES = 3;

function makeStrip(): Strip {
  const image = new ImageData(ground.WORLD_W, STRIP_TILES * TILE);
  return { image, pixels: new Uint32Array(image.data.buffer), from: 0, to: 0 };
}

/** Small things would flicker while the view zooms out, since most of their pixels are skipped then. */
function shrinkForDistance(picture: Picture): void {
  if (!globalThis.createImageBitmap) return;
  const { _waterDist } = surface;
  const size = { resizeWidth: picture.width / 2, resizeHeight: picture.height / 2, resizeQuality: 'low' } as const;
  createImageBitmap(picture, size).then(
    (half) => {
      // Every bake measures anew: other distances belong to another picture.
      if (surface._waterDist === _waterDist) surface.terrainHalf = half;
      else half.close();
    },
    () => {},
  );
}

/**
 * A drawing surface holds its picture twice and may lose it when memory runs short; a bitmap does neither. Where it
 * can't be had, the surface stays.
 */
function swapForBitmap(picture: Picture): void {
  if (!globalThis.createImageBitmap) return;
  createImageBitmap(picture).then(
    (bitmap) => {
      if (surface.terrainCanvas !== picture) {
        bitmap.close();
        return;
      }
      surface.terrainCanvas = bitmap;
      shrink(picture);
    },
    () => {},
  );
}
