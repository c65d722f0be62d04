import { T_WATER, TILE } from '../../../match/world/match-setup';
import { ground } from '../../../match/world/state';
import { getTile } from '../../../match/world/tiles';
import { SUB } from './fields';

/** The foam runs where `shoreDist` has this value, just outside the wet sand. */
const LEVEL = -0.18;
const CELL = TILE / SUB;

/** The four edges of a cell that the foam can cross. */
const TOP = 0;
const RIGHT = 1;
const BOTTOM = 2;
const LEFT = 3;

/**
 * The edges between which the foam runs through a cell, in pairs. The index is the sum of the corners on the land side:
 * 8 for the top left one, 4 top right, 2 bottom right, 1 bottom left. Where there are two ways to connect the edges,
 * the land stays connected.
 */
const CROSSINGS: readonly (readonly number[])[] = [
  [],
  [LEFT, BOTTOM],
  [BOTTOM, RIGHT],
  [LEFT, RIGHT],
  [TOP, RIGHT],
  [LEFT, TOP, BOTTOM, RIGHT],
  [TOP, BOTTOM],
  [LEFT, TOP],
  [LEFT, TOP],
  [TOP, BOTTOM],
  [TOP, RIGHT, LEFT, BOTTOM],
  [TOP, RIGHT],
  [LEFT, RIGHT],
  [BOTTOM, RIGHT],
  [LEFT, BOTTOM],
  [],
];

/**
 * Follows the coast and returns each water tile's part of the foam: x0, y0, x1, y1 of every segment, in world pixels.
 */
export function traceFoam(shoreDist: Float32Array): Map<number, Float32Array> {
  const width = ground.MAP_W * SUB;
  const height = ground.MAP_H * SUB;
  const buckets = new Map<number, number[]>();
  const crossX = [0, 0, 0, 0];
  const crossY = [0, 0, 0, 0];
  for (let y = 0; y < height - 1; y++) {
    for (let x = 0; x < width - 1; x++) {
      const i = y * width + x;
      const tl = shoreDist[i];
      const tr = shoreDist[i + 1];
      const br = shoreDist[i + width + 1];
      const bl = shoreDist[i + width];
      const code = +(tl > LEVEL) * 8 + +(tr > LEVEL) * 4 + +(br > LEVEL) * 2 + +(bl > LEVEL);
      if (code === 0 || code === 15) continue;
      const left = (x + 0.5) * CELL;
      const top = (y + 0.5) * CELL;
      crossX[TOP] = left + CELL * crossing(tl, tr);
      crossY[TOP] = top;
      crossX[RIGHT] = left + CELL;
      crossY[RIGHT] = top + CELL * crossing(tr, br);
      crossX[BOTTOM] = left + CELL * crossing(bl, br);
      crossY[BOTTOM] = top + CELL;
      crossX[LEFT] = left;
      crossY[LEFT] = top + CELL * crossing(tl, bl);
      const edges = CROSSINGS[code];
      for (let e = 0; e < edges.length; e += 2) {
        const from = edges[e];
        const to = edges[e + 1];
        addSegment(buckets, crossX[from], crossY[from], crossX[to], crossY[to]);
      }
    }
  }
  const tiles = [...buckets.keys()].sort((a, b) => a - b);
  return new Map(tiles.map((tile) => [tile, Float32Array.from(buckets.get(tile)!)]));
}

function crossing(a: number, b: number): number {
  return (LEVEL - a) / (b - a);
}

function addSegment(buckets: Map<number, number[]>, x0: number, y0: number, x1: number, y1: number): void {
  const owner = findOwner((x0 + x1) / 2, (y0 + y1) / 2);
  if (owner < 0) return;
  const bucket = buckets.get(owner);
  if (bucket) bucket.push(x0, y0, x1, y1);
  else buckets.set(owner, [x0, y0, x1, y1]);
}

/**
 * The tile that draws the foam at this point. Only water tiles draw foam. Around a headland the foam bulges onto land
 * tiles; there, the nearest water tile beside the land tile draws it. -1 if there is none, for example along a bridge.
 */
function findOwner(x: number, y: number): number {
  const { MAP_W, MAP_H } = ground;
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  if (tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H) return -1;
  if (getTile(tx, ty) === T_WATER) return ty * MAP_W + tx;
  let owner = -1;
  let nearest = Infinity;
  for (let ny = Math.max(0, ty - 1); ny <= Math.min(MAP_H - 1, ty + 1); ny++) {
    for (let nx = Math.max(0, tx - 1); nx <= Math.min(MAP_W - 1, tx + 1); nx++) {
      if (getTile(nx, ny) !== T_WATER) continue;
      const dx = (nx + 0.5) * TILE - x;
      const dy = (ny + 0.5) * TILE - y;
      if (dx * dx + dy * dy >= nearest) continue;
      nearest = dx * dx + dy * dy;
      owner = ny * MAP_W + nx;
    }
  }
  return owner;
}
