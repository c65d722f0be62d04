import { TILE } from '../../../match/world/match-setup';
import { getTerrainPalette } from '../../../match/world/rules';
import { ground } from '../../../match/world/state';
import { surface } from '../surface';
import type { GroundPiece } from '../types';
import { _buildAnimTiles } from './animated-tiles';
import { bakeBridges } from './bridges';
import { colourRow, mixColours } from './colours';
import { decorateRow } from './details';
import { measureGround } from './fields';
import { traceFoam } from './foam';
import { cutPieces, makeCutter } from './pieces';
import { makeStamper, rowStart } from './stamps';

/** Paints the ground of the current map into one picture, in one go. */
export function prerenderTerrain(): void {
  const work = beginBake();
  while (!work.next().done);
}

/** The last bake that was begun. */
let current: Generator<void, void> | null = null;
/** How much of it is done, from 0 to 1. */
let shareDone = 0;

function beginBake(): Generator<void, void> {
  current = bake();
  shareDone = 0;
  return current;
}

/** Short enough for a loading bar that moves, long enough that the pauses between don't count. */
const SLICE_MS = 25;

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
    onProgress(shareDone);
    setTimeout(slice, 0);
  };
  slice();
}

/** What the distances take of the whole work. */
const MEASURING_SHARE = 0.1;

/**
 * The work, with a pause every few milliseconds. The picture follows from the map, its variation and the palette
 * alone, so the same map always looks the same.
 */
function* bake(): Generator<void, void> {
  releaseLastBake();
  const palette = getTerrainPalette();
  surface._cachedPal = palette;
  const fields = yield* measureGround();
  surface._waterDist = fields.waterDist;
  surface._foamSegs = traceFoam(fields.shoreDist);
  shareDone = MEASURING_SHARE / 2;
  yield;
  _buildAnimTiles();
  shareDone = MEASURING_SHARE;
  yield;

  const { MAP_H, WORLD_H } = ground;
  const colours = mixColours(fields, palette);
  const cutter = makeCutter();
  const { strip } = cutter;
  const stamper = makeStamper(strip, palette);
  const pieces: GroundPiece[] = [];
  // Details reach over the tiles above and below, so a row is finished once the next one has its own.
  for (let ty = 0; ty <= MAP_H; ty++) {
    if (ty < MAP_H) {
      strip.to = (ty + 1) * TILE;
      for (let y = ty * TILE; y < strip.to; y++) colourRow(colours, y, strip.pixels, rowStart(strip, y));
    }
    strip.from = Math.max(0, (ty - 2) * TILE);
    if (ty >= 1) decorateRow(stamper, fields, ty - 1);
    yield;
    for (const piece of cutPieces(cutter, ty < MAP_H ? (ty - 1) * TILE : WORLD_H)) {
      pieces.push(piece);
      yield;
    }
    shareDone = MEASURING_SHARE + (1 - MEASURING_SHARE) * (ty / MAP_H);
  }
  surface.terrainCanvas = pieces;
  bakeBridges(palette);
}

/** Big pictures give their memory back at once, not when the collector comes by. */
function releaseLastBake(): void {
  const { terrainCanvas, _bridgeOverlayCanvas } = surface;
  for (const { full, half } of terrainCanvas ?? []) {
    full.close();
    half?.close();
  }
  if (_bridgeOverlayCanvas) _bridgeOverlayCanvas.width = _bridgeOverlayCanvas.height = 0;
  surface.terrainCanvas = null;
  surface._bridgeOverlayCanvas = null;
  surface._bridgeTiles = [];
}
