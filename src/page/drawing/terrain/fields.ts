import { T_BRIDGE, T_WATER } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';

/** How far everything on the map lies from the shore, in tiles. */
export interface GroundFields {
  /** For each tile: 0 on land, growing with the distance from it up to `MAX_DEPTH`. */
  waterDist: Float32Array;
  /** For each tile: 0 on water, growing inland up to `MAX_INLAND`. */
  landDist: Float32Array;
  /** The distance from the waterline, above 0 on land and below 0 on water. Each tile has `SUB` × `SUB` samples. */
  shoreDist: Float32Array;
}

/** The sea gets darker up to this distance from land, in tiles. */
export const MAX_DEPTH = 8;
const MAX_INLAND = 5;

/**
 * Samples of `shoreDist` along a tile's edge. With fewer, a stepped coast would get spikes of sand instead of smooth
 * curves.
 */
export const SUB = 4;

const FAR = 1e9;

/** Measures all distances, with a pause after each part of the work. */
export function* measureGround(): Generator<void, GroundFields> {
  const waterDist = chamferDist((x, y) => !isWet(x, y), MAX_DEPTH);
  const landDist = chamferDist(isWet, MAX_INLAND);
  yield;
  const shoreDist = yield* measureShore();
  return { waterDist, landDist, shoreDist };
}

function isWet(tx: number, ty: number): boolean {
  const kind = getTile(tx, ty);
  return kind === T_WATER || kind === T_BRIDGE;
}

/**
 * Each tile's distance from the nearest seed, at most `maxD`. Lines of equal distance are nearly round, so that the
 * colour of the sea changes smoothly.
 */
function chamferDist(isSeed: (tx: number, ty: number) => boolean, maxD: number): Float32Array {
  const { MAP_W, MAP_H } = ground;
  const distances = new Float32Array(MAP_W * MAP_H);
  for (let ty = 0; ty < MAP_H; ty++) {
    for (let tx = 0; tx < MAP_W; tx++) distances[ty * MAP_W + tx] = isSeed(tx, ty) ? 0 : FAR;
  }
  spreadDistances(distances, MAP_W, 1);
  for (let i = 0; i < distances.length; i++) if (distances[i] > maxD) distances[i] = maxD;
  return distances;
}

/** Spreads distances from the zeros over the grid, in two passes: one down and right, one up and left. */
function spreadDistances(distances: Float32Array, width: number, step: number): void {
  const diagonal = step * Math.SQRT2;
  const height = distances.length / width;
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) relax(distances, width, x, y, -1, y > 0, step, diagonal);
  }
  for (let y = height - 1; y >= 0; y--) {
    for (let x = width - 1; x >= 0; x--) relax(distances, width, x, y, 1, y < height - 1, step, diagonal);
  }
}

/**
 * Shortens a sample's distance if the way over a neighbour is shorter. Looks at one neighbour beside it and three in
 * the next row, on the side that `way` points to.
 */
function relax(
  distances: Float32Array,
  width: number,
  x: number,
  y: number,
  way: -1 | 1,
  hasRow: boolean,
  step: number,
  diagonal: number,
): void {
  const i = y * width + x;
  let best = distances[i];
  if (best === 0) return;
  const hasAhead = way < 0 ? x > 0 : x < width - 1;
  const hasBehind = way < 0 ? x < width - 1 : x > 0;
  const row = i + way * width;
  if (hasAhead) best = Math.min(best, distances[i + way] + step);
  if (hasRow) {
    best = Math.min(best, distances[row] + step);
    if (hasAhead) best = Math.min(best, distances[row + way] + diagonal);
    if (hasBehind) best = Math.min(best, distances[row - way] + diagonal);
  }
  distances[i] = best;
}

/**
 * Measures the distance from the waterline, and blurs it so that the coast has round corners. Within half a tile of the
 * line the distance is doubled. So the middle of a land tile beside water gets about 1, and every further tile adds 1.
 */
function* measureShore(): Generator<void, Float32Array> {
  const width = ground.MAP_W * SUB;
  const height = ground.MAP_H * SUB;
  const toWater = new Float32Array(width * height);
  const toLand = new Float32Array(width * height);
  for (let y = 0, i = 0; y < height; y++) {
    for (let x = 0; x < width; x++, i++) {
      const wet = isWet(Math.floor(x / SUB), Math.floor(y / SUB));
      toWater[i] = wet ? 0 : FAR;
      toLand[i] = wet ? FAR : 0;
    }
  }
  yield;
  spreadDistances(toWater, width, 1 / SUB);
  yield;
  spreadDistances(toLand, width, 1 / SUB);
  yield;

  // Distances run between the middles of samples, and the waterline is half a sample closer.
  const half = 0.5 / SUB;
  const shore = toWater;
  for (let i = 0; i < shore.length; i++) {
    shore[i] = toWater[i] === 0 ? -Math.max(0, toLand[i] - half) : Math.max(0, toWater[i] - half);
  }
  yield;
  blur(shore, toLand, width, height, 1);
  yield;
  blur(toLand, shore, height, width, width);
  for (let i = 0; i < shore.length; i++) shore[i] = calibrate(shore[i]);
  return shore;
}

const BLUR_RADIUS = 2;

/** Averages each sample with its neighbours in one direction; `step` is the difference between their indices. */
function blur(from: Float32Array, to: Float32Array, length: number, lines: number, step: number): void {
  const lineStep = step === 1 ? length : 1;
  for (let line = 0; line < lines; line++) {
    const start = line * lineStep;
    for (let at = 0; at < length; at++) {
      const first = Math.max(0, at - BLUR_RADIUS);
      const last = Math.min(length - 1, at + BLUR_RADIUS);
      let sum = 0;
      for (let i = first; i <= last; i++) sum += from[start + i * step];
      to[start + at * step] = sum / (last - first + 1);
    }
  }
}

function calibrate(distance: number): number {
  const size = Math.abs(distance);
  return Math.sign(distance) * (size <= 0.5 ? 2 * size : size + 0.5);
}
