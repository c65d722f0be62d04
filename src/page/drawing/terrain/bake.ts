import { getTerrainPalette } from '../../../match/map/map-mode';
import type { TerrainPalette } from '../../../match/world/match-setup';
import { surface } from '../surface';
import type { GroundPiece } from '../types';
import { buildAnimTiles } from './animated-tiles';
import { bakeBridges } from './bridges';
import { type GroundFields, measureGround } from './fields';
import { traceFoam } from './foam';
import { cutGround, makePainter, makeSheet, paintPiece } from './pieces';
import { makeStamper } from './stamps';
import { paintInWorkers } from './workers';

/** Measuring the coast is this share of the whole work. */
const MEASURING_SHARE = 0.15;

/** The number of the latest bake. */
let bakes = 0;

/**
 * Paints the ground of the current map, with pauses in which the page can draw. `onProgress` gets the share that is
 * done, from 0 to 1. The picture depends only on the map, its variation and the palette, so the same map always looks
 * the same. This bake stops when another one begins, for example because a guest gets the host's map.
 */
export async function prerenderTerrain(onProgress: (share: number) => void): Promise<void> {
  const bake = ++bakes;
  const isCurrent = () => bake === bakes;
  releaseLastBake();
  const palette = getTerrainPalette();
  surface.cachedPal = palette;
  let pieces: GroundPiece[] = [];
  const count = cutGround().length;
  const take = (piece: GroundPiece) => {
    if (!isCurrent()) return false;
    pieces.push(piece);
    onProgress(MEASURING_SHARE + (1 - MEASURING_SHARE) * (pieces.length / count));
    return true;
  };
  const measuring = inSlices(measure(onProgress), isCurrent);
  try {
    await paintInWorkers(palette, measuring, take);
  } catch {
    pieces = [];
    await paintHere(palette, await measuring, take, isCurrent);
  }
  if (!isCurrent()) return;
  // Workers deliver the pieces in any order.
  surface.terrainCanvas = pieces.sort((a, b) => a.y - b.y || a.x - b.x);
  bakeBridges(palette);
}

/** Paints the ground without workers. */
async function paintHere(
  palette: Readonly<TerrainPalette>,
  fields: GroundFields | null,
  take: (piece: GroundPiece) => boolean,
  goesOn: () => boolean,
): Promise<void> {
  if (!fields) return;
  const painter = makePainter(makeStamper(makeSheet(), palette), fields);
  for (const area of cutGround()) {
    const piece = await inSlices(paintPiece(painter, area), goesOn);
    if (!piece || !take(piece)) return;
  }
}

/** Measures the coast, for the picture of the ground and for the moving water. */
function* measure(onProgress: (share: number) => void): Generator<void, GroundFields> {
  const fields = yield* measureGround();
  onProgress(MEASURING_SHARE / 2);
  yield;
  surface.waterDist = fields.waterDist;
  surface.foamSegs = traceFoam(fields.shoreDist);
  yield;
  buildAnimTiles();
  onProgress(MEASURING_SHARE);
  return fields;
}

/**
 * Milliseconds of work at a time: short enough for a loading bar that moves, long enough that the pauses cost little.
 */
const SLICE_MS = 25;

/**
 * Does `work` in short slices, so that the page can draw between them. Returns its result, or null if `goesOn` returns
 * false before the end. A hidden page has nothing to draw, and its timers hardly run, so there all the work is done
 * without pauses.
 */
async function inSlices<Result>(work: Generator<void, Result>, goesOn: () => boolean): Promise<Result | null> {
  while (goesOn()) {
    const end = performance.now() + SLICE_MS;
    let step = work.next();
    while (!step.done && (document.hidden || performance.now() < end)) step = work.next();
    if (step.done) return step.value;
    await new Promise((resolve) => setTimeout(resolve, 0));
  }
  return null;
}

/** Frees the memory of big pictures at once, without waiting for the garbage collector. */
function releaseLastBake(): void {
  const { terrainCanvas, bridgeOverlayCanvas } = surface;
  for (const { full, half } of terrainCanvas ?? []) {
    full.close();
    half.close();
  }
  if (bridgeOverlayCanvas) bridgeOverlayCanvas.width = bridgeOverlayCanvas.height = 0;
  surface.terrainCanvas = null;
  surface.bridgeOverlayCanvas = null;
  surface.bridgeTiles = [];
}
