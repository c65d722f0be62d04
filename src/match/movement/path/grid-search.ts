import type { SideKey } from '../../world/match-setup';
import { peaceBlocked } from '../../world/peace';

/*
 * The path search itself is the most expensive loop of the game, so it works on plain arrays. Host and guests search
 * separately and must find the same way. So never change the order of the directions, the comparisons in the open list
 * or the number formats: they decide which of several equally cheap ways wins.
 */

/** The ground that a search runs on, row by row. */
export interface Field {
  width: number;
  height: number;
  /** The kind of each tile, and the kinds that can be entered, one bit a kind. */
  terrain: Uint8Array;
  kinds: number;
  /** Derived from `terrain` and `kinds`: the neighbours of each tile that can be entered, one bit a direction. */
  exits: Uint8Array;
  /** 1 where a building stands. */
  built: Uint8Array;
  /** During the peace time: the side that has to keep out of others' zones. */
  barred: SideKey | null;
}

/** Steps that one search may take, so that no order can hold up a frame. */
export const ASTAR_MAX_ITER = 3000;

/** How the last search ended. The way itself is read with `stepTo`. */
export const outcome = {
  /** The goal's tile, or -1 when it wasn't reached. */
  goal: -1,
  iterations: 0,
  /** The search ran out of steps with tiles still open. */
  capped: false,
  /** The tile that the search looked at last, and the cost of the way there. */
  last: 0,
  lastCost: 0,
};

/** The eight ways out of a tile: E, W, S, N, SE, SW, NE, NW. */
export const DIR_X = Int32Array.of(1, -1, 0, 0, 1, -1, 1, -1);
export const DIR_Y = Int32Array.of(0, 0, 1, -1, 1, 1, -1, -1);
/** `DIR_X` and `DIR_Y` plus 1, packed into two bits a direction: reading arrays would slow down the inner loop. */
const STEPS_X = 0b00_10_00_10_01_01_00_10;
const STEPS_Y = 0b00_00_10_10_00_10_01_01;
/** What `stepTo` returns at the start of a way. */
export const NO_STEP = 8;

const STRAIGHT_COST = 1;
const DIAGONAL_COST = 1.41;

/** For each set of open neighbours E, W, S, N, as bits 0 to 3: the ways out that cut no corner. */
const WAYS_ROUND_CORNERS = Uint8Array.from({ length: 16 }, (_, open) => {
  let ways = 0b1111;
  for (let dir = 4; dir < 8; dir++) {
    const beside = (DIR_X[dir] > 0 ? 1 : 2) | (DIR_Y[dir] > 0 ? 4 : 8);
    if ((open & beside) === beside) ways |= 1 << dir;
  }
  return ways;
});

/**
 * The cost of the cheapest way found so far to each tile: infinite for tiles not reached yet, -1 for finished ones. The
 * 32 bits are needed: costs are rounded to them, and every machine must compare with the same rounded values. A spare
 * row at either end lets the neighbours of an edge tile be read without a bounds check.
 */
let costs = new Float32Array(0);
let spare = 0;
/** The direction of the step that leads to each tile. */
let steps = new Uint8Array(0);

/*
 * The open list is a binary heap in rows 1 to `open`, sorted by the estimated total cost. A row holds only an entry's
 * number, so little data moves when the heap is sorted. A search adds its start and at most eight tiles a step, so the
 * arrays never get full.
 */
const ENTRIES = 8 * ASTAR_MAX_ITER + 1;
const heapTotal = new Float64Array(ENTRIES + 1);
const heapEntry = new Int32Array(ENTRIES + 1);
const entryTile = new Int32Array(ENTRIES);
const entryCost = new Float64Array(ENTRIES);
const entryTotal = new Float64Array(ENTRIES);
/** How many entries the last search used; -1 when that is unknown, so that `wipe` clears the whole map. */
let usedEntries = -1;

/** Makes room for maps of up to this size in tiles and forgets the last search. */
export function sizeGridSearch(width: number, height: number): void {
  spare = width + 1;
  costs = new Float32Array(width * height + 2 * spare);
  steps = new Uint8Array(width * height);
  usedEntries = -1;
}

/** Searches for the way between two tiles and stores the result in `outcome`. */
export function searchGrid(field: Field, sx: number, sy: number, gx: number, gy: number, weight: number): void {
  const { width, height, exits, built, barred } = field;
  wipe(width, height);
  const cost = costs;
  const step = steps;
  const totals = heapTotal;
  const rows = heapEntry;
  const tiles = entryTile;
  const reached = entryCost;
  const estimates = entryTotal;
  const pad = spare;
  const waysRoundCorners = WAYS_ROUND_CORNERS;
  const goal = gx >= 0 && gy >= 0 && gx < width && gy < height ? gy * width + gx : -1;
  const start = sy * width + sx;

  cost[start + pad] = 0;
  step[start] = NO_STEP;
  tiles[0] = start;
  reached[0] = 0;
  totals[1] = 0;
  rows[1] = 0;
  let open = 1;
  let entries = 1;
  let iterations = 0;
  let last = start;
  let lastCost = 0;
  let found = -1;
  while (open > 0 && iterations < ASTAR_MAX_ITER) {
    iterations++;
    const best = rows[1];
    const tile = tiles[best];
    if (tile === goal) {
      found = tile;
      break;
    }
    const at = tile + pad;
    if (cost[at] < 0) {
      refillRoot(totals, rows, open--);
      continue;
    }
    cost[at] = -1;
    const soFar = reached[best];
    last = tile;
    lastCost = soFar;

    const y = (tile / width) | 0;
    const x = tile - y * width;
    let ways: number;
    if (x > 0 && y > 0 && x + 1 < width && y + 1 < height && barred === null) {
      // No branches: the processor would often predict them wrongly.
      const north = tile - width;
      const south = tile + width;
      ways =
        exits[tile] &
        ~(
          built[tile + 1] |
          (built[tile - 1] << 1) |
          (built[south] << 2) |
          (built[north] << 3) |
          (built[south + 1] << 4) |
          (built[south - 1] << 5) |
          (built[north + 1] << 6) |
          (built[north - 1] << 7)
        );
    } else {
      ways = openNeighbours(field, x, y);
    }
    const straight = soFar + STRAIGHT_COST;
    const diagonal = soFar + DIAGONAL_COST;
    ways &=
      waysRoundCorners[ways & 15] &
      (+(straight < cost[at + 1]) |
        (+(straight < cost[at - 1]) << 1) |
        (+(straight < cost[at + width]) << 2) |
        (+(straight < cost[at - width]) << 3) |
        (+(diagonal < cost[at + width + 1]) << 4) |
        (+(diagonal < cost[at + width - 1]) << 5) |
        (+(diagonal < cost[at - width + 1]) << 6) |
        (+(diagonal < cost[at - width - 1]) << 7));

    const firstNew = entries;
    for (; ways !== 0; ways &= ways - 1) {
      const dir = 31 - Math.clz32(ways & -ways);
      const nx = x + ((STEPS_X >> (2 * dir)) & 3) - 1;
      const ny = y + ((STEPS_Y >> (2 * dir)) & 3) - 1;
      const next = ny * width + nx;
      const nextCost = dir < 4 ? straight : diagonal;
      cost[next + pad] = nextCost;
      step[next] = dir;
      tiles[entries] = next;
      reached[entries] = nextCost;
      estimates[entries++] = nextCost + weight * heuristic(nx, ny, gx, gy);
    }
    // The heap is updated last: the processor can't predict its branches, and by now all the values that they need are
    // ready.
    refillRoot(totals, rows, open--);
    for (let entry = firstNew; entry < entries; entry++) insert(totals, rows, ++open, estimates[entry], entry);
  }
  usedEntries = entries;
  outcome.goal = found;
  outcome.iterations = iterations;
  outcome.capped = found < 0 && open > 0;
  outcome.last = last;
  outcome.lastCost = lastCost;
}

/** The length of the shortest way between two tiles on open ground, in straight steps. */
export function heuristic(ax: number, ay: number, bx: number, by: number): number {
  const dx = Math.abs(ax - bx);
  const dy = Math.abs(ay - by);
  return dx > dy ? dx + 0.41 * dy : dy + 0.41 * dx;
}

/** The direction of the last step to a tile that the search has reached; `NO_STEP` at the start. */
export function stepTo(tile: number): number {
  return steps[tile];
}

/** Calls `visit` for every tile that the last search finished. */
export function forEachDone(visit: (tile: number) => void): void {
  for (let i = 0; i < usedEntries; i++) if (costs[entryTile[i] + spare] < 0) visit(entryTile[i]);
}

/** Clears what the last search wrote, which is far less than the whole map. */
function wipe(width: number, height: number): void {
  if (spare <= width || steps.length < width * height) sizeGridSearch(width, height);
  if (usedEntries < 0) costs.fill(Number.POSITIVE_INFINITY);
  for (let i = 0; i < usedEntries; i++) costs[entryTile[i] + spare] = Number.POSITIVE_INFINITY;
  usedEntries = -1;
}

/** The open neighbours of a tile at the edge of the map, or of any tile during the peace time. */
function openNeighbours(field: Field, x: number, y: number): number {
  let ways = field.exits[y * field.width + x];
  for (let dir = 0; dir < 8; dir++) {
    if ((ways & (1 << dir)) === 0) continue;
    const nx = x + DIR_X[dir];
    const ny = y + DIR_Y[dir];
    const isClosed = field.built[ny * field.width + nx] !== 0;
    if (isClosed || (field.barred !== null && peaceBlocked(field.barred, nx, ny))) ways &= ~(1 << dir);
  }
  return ways;
}

/** Works out the exits of every tile. */
export function findExits(terrain: Uint8Array, width: number, height: number, kinds: number): Uint8Array {
  const exits = new Uint8Array(width * height);
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      let open = 0;
      for (let dir = 0; dir < 8; dir++) {
        const nx = x + DIR_X[dir];
        const ny = y + DIR_Y[dir];
        if (nx < 0 || ny < 0 || nx >= width || ny >= height) continue;
        open |= ((kinds >> terrain[ny * width + nx]) & 1) << dir;
      }
      exits[y * width + x] = open;
    }
  }
  return exits;
}

/** Adds an entry to the heap: it starts in the new last `row` and rises to its place. */
function insert(totals: Float64Array, rows: Int32Array, row: number, total: number, entry: number): void {
  while (row > 1) {
    const above = row >> 1;
    const aboveTotal = totals[above];
    if (aboveTotal <= total) break;
    totals[row] = aboveTotal;
    rows[row] = rows[above];
    row = above;
  }
  totals[row] = total;
  rows[row] = entry;
}

/** Removes the root of the heap. The last row takes its place and sinks from there. */
function refillRoot(totals: Float64Array, rows: Int32Array, lastRow: number): void {
  const total = totals[lastRow];
  const entry = rows[lastRow];
  totals[lastRow] = Number.POSITIVE_INFINITY; // So that a missing second child never wins.
  if (lastRow === 1) return;
  let row = 1;
  for (let child = 2; child < lastRow; child = row << 1) {
    child |= +(totals[child | 1] < totals[child]);
    const least = totals[child];
    if (least >= total) break;
    totals[row] = least;
    rows[row] = rows[child];
    row = child;
  }
  totals[row] = total;
  rows[row] = entry;
}
