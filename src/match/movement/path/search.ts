import { type SideKey, T_BRIDGE, T_GRASS, T_OIL, T_WATER, TILE } from '../../world/match-setup';
import type { Path } from '../../world/records/orders';
import { peaceActive, peaceBlocked } from '../../world/rules';
import { ground } from '../../world/state';
import { isWalkable, walking } from '../../world/tiles';
import type { MoveType } from '../../world/units';
import { landBodyAt, seaBodyAt } from './terrain-bodies';

/** Steps that one search may take, so that no order can hold up a frame. */
export const _ASTAR_MAX_ITER = 3000;
/** A greedy search looks at far fewer tiles and finds a slightly longer way. */
const PATH_RETRY_WEIGHT = 3;
/** From this many tiles on an exact search would hit its limit anyway. */
const PATH_FAR_TILES = 75;
/** The head of an unfinished path is worth walking from this length on. */
const PATH_PARTIAL_MIN_GAIN = 4;
/** How far from a closed goal another one is looked for, in tiles. */
const GOAL_RINGS = 8;

/** The kinds of tile that `isWalkable` lets each move type on, one bit a kind: a search asks thousands of times. */
const LAND = (1 << T_GRASS) | (1 << T_OIL) | (1 << T_BRIDGE);
const SEA = (1 << T_WATER) | (1 << T_BRIDGE);
const OPEN_KINDS: Record<MoveType, number> = { land: LAND, sea: SEA, amphibious: LAND | SEA, air: LAND | SEA };

const STRAIGHT_COST = 1;
const DIAGONAL_COST = 1.41;

/**
 * The eight ways out of a tile: E, W, S, N, SE, SW, NE, NW. Host and guest search for themselves and must find the
 * same way, so this order, the comparisons of the open list and the number formats are fixed: they decide which of
 * several equally cheap paths wins.
 */
const DIR_X = [1, -1, 0, 0, 1, -1, 1, -1];
const DIR_Y = [0, 0, 1, -1, 1, 1, -1, -1];
const EAST = 1;
const WEST = 2;
const SOUTH = 4;
const NORTH = 8;
/** For each set of open neighbours E, W, S, N: the diagonals that cut no corner, as bits 4 to 7. */
const FREE_DIAGONALS = Array.from({ length: 16 }, (_, open) => {
  const both = (a: number, b: number, bit: number) => ((open & (a | b)) === (a | b) ? bit : 0);
  return both(EAST, SOUTH, 16) | both(WEST, SOUTH, 32) | both(EAST, NORTH, 64) | both(WEST, NORTH, 128);
});

/**
 * The way from one tile to another for a side's unit: the centres of the tiles after the start, in world pixels. It
 * is empty when there is no way, and marked partial when it ends at the most promising tile of a search that ran out
 * of steps; whoever walks it asks again from there.
 */
export function astar(sx: number, sy: number, gx: number, gy: number, moveType: MoveType, side: SideKey): Path {
  // What stands on the very edge of the world counts to the last tile.
  sx = Math.max(0, Math.min(sx, ground.MAP_W - 1));
  sy = Math.max(0, Math.min(sy, ground.MAP_H - 1));
  if (Math.max(Math.abs(sx - gx), Math.abs(sy - gy)) >= PATH_FAR_TILES) {
    return _astarSearch(sx, sy, gx, gy, moveType, side, PATH_RETRY_WEIGHT);
  }
  const exact = _astarSearch(sx, sy, gx, gy, moveType, side, 1);
  if (!exact._capped) return exact;

  const greedy = _astarSearch(sx, sy, gx, gy, moveType, side, PATH_RETRY_WEIGHT);
  const iterations = (exact._iters ?? 0) + (greedy._iters ?? 0);
  const answer = greedy.length > 0 ? greedy : exact;
  answer._iters = iterations;
  return answer;
}

/** The distance between two tiles in eight directions, in straight steps. */
export function heuristic(ax: number, ay: number, bx: number, by: number): number {
  const dx = Math.abs(ax - bx);
  const dy = Math.abs(ay - by);
  return dx > dy ? dx + 0.41 * dy : dy + 0.41 * dx;
}

/** Makes the search ready for a map of this size in tiles; nothing of the last match is left in it. */
export function resetAstarState(mapW: number, mapH: number): void {
  const tiles = mapW * mapH;
  marks = new Uint16Array(tiles);
  costs = new Float32Array(tiles);
  parents = new Int32Array(tiles);
  noTiles = new Uint8Array(tiles);
  generation = 0;
}

/*
 * What a search knows of each tile. The arrays are kept from search to search: a mark of twice the running
 * generation says that the tile has a cost and a parent, one more says that it is done with, and anything else is
 * left over from an older search.
 */
let marks = new Uint16Array(0);
/** 32 bits on purpose: new costs are compared with the rounded value on every machine. */
let costs = new Float32Array(0);
/** The tile that this one is best reached from; -1 at the start. */
let parents = new Int32Array(0);
/** Stands in for the terrain or the buildings where there are none to heed. */
let noTiles = new Uint8Array(0);
let generation = 0;
const LAST_GENERATION = 32767;

/*
 * The open list: a binary heap on the estimated total cost. Its rows only name an entry, so that little moves when
 * the heap is put in order. A search pushes its start and at most eight tiles a step; there is always room.
 */
const OPEN_CAPACITY = 8 * _ASTAR_MAX_ITER + 1;
const heapTotal = new Float64Array(OPEN_CAPACITY);
const heapEntry = new Int32Array(OPEN_CAPACITY);
const entryTile = new Int32Array(OPEN_CAPACITY);
const entryCost = new Float64Array(OPEN_CAPACITY);

/** One search; a greater weight heads for the goal more greedily. */
export function _astarSearch(
  sx: number,
  sy: number,
  gx: number,
  gy: number,
  moveType: MoveType,
  side: SideKey,
  weight: number,
): Path {
  if (sx === gx && sy === gy) return [];
  if (!settleGoal(sx, sy, gx, gy, moveType, side)) return withCost([], goal.looked);

  const width = ground.MAP_W;
  const height = ground.MAP_H;
  const goalX = goal.tx;
  const goalY = goal.ty;
  const goalTile = isOnMap(goalX, goalY) ? goalY * width + goalX : -1;
  const startTile = sy * width + sx;
  const peace = peaceActive();
  const kinds = OPEN_KINDS[moveType];

  startGeneration(width * height);
  const known = generation * 2;
  const done = known + 1;
  const mark = marks;
  const cost = costs;
  const parent = parents;
  const terrain = moveType === 'air' ? noTiles : (ground.tileMap ?? noTiles);
  const built = moveType === 'air' || walking._pathIgnoreBuildings ? noTiles : (ground.buildingGrid ?? noTiles);

  mark[startTile] = known;
  cost[startTile] = 0;
  parent[startTile] = -1;
  entryTile[0] = startTile;
  entryCost[0] = 0;
  heapTotal[0] = weight * heuristic(sx, sy, goalX, goalY);
  heapEntry[0] = 0;
  let open = 1;
  let entries = 1;
  let iterations = 0;
  let lastTile = startTile;
  let lastCost = 0;

  while (open > 0 && iterations < _ASTAR_MAX_ITER) {
    iterations++;
    const best = heapEntry[0]!;
    open--;
    if (open > 0) siftDown(open);
    const tile = entryTile[best]!;
    if (tile === goalTile) return withCost(pathTo(tile), goal.looked + iterations);
    if (mark[tile] === done) continue;
    mark[tile] = done;
    const soFar = entryCost[best]!;
    lastTile = tile;
    lastCost = soFar;

    const y = (tile / width) | 0;
    const x = tile - y * width;
    let ways = 0;
    if (x + 1 < width && isOpen(tile + 1, terrain, built, kinds)) ways |= EAST;
    if (x > 0 && isOpen(tile - 1, terrain, built, kinds)) ways |= WEST;
    if (y + 1 < height && isOpen(tile + width, terrain, built, kinds)) ways |= SOUTH;
    if (y > 0 && isOpen(tile - width, terrain, built, kinds)) ways |= NORTH;
    if (peace) ways = withoutClosedZones(ways, x, y, side);
    ways |= FREE_DIAGONALS[ways]!;

    for (let dir = 0; dir < 8; dir++) {
      if ((ways & (1 << dir)) === 0) continue;
      const nx = x + DIR_X[dir]!;
      const ny = y + DIR_Y[dir]!;
      const next = ny * width + nx;
      const nextMark = mark[next]!;
      if (nextMark === done) continue;
      if (dir >= 4 && !(isOpen(next, terrain, built, kinds) && !(peace && peaceBlocked(side, nx, ny)))) continue;
      const nextCost = soFar + (dir < 4 ? STRAIGHT_COST : DIAGONAL_COST);
      if (nextMark === known && nextCost >= cost[next]!) continue;
      mark[next] = known;
      cost[next] = nextCost;
      parent[next] = tile;
      entryTile[entries] = next;
      entryCost[entries] = nextCost;
      siftUp(open++, nextCost + weight * heuristic(nx, ny, goalX, goalY), entries++);
    }
  }

  const capped = open > 0;
  const worthWalking = capped && lastTile !== startTile && lastCost >= PATH_PARTIAL_MIN_GAIN;
  const answer = withCost(worthWalking ? pathTo(lastTile) : [], goal.looked + iterations);
  if (capped) answer._capped = true;
  if (answer.length > 0) answer._partial = true;
  return answer;
}

/** Where a search heads for in the end, and how many tiles were looked at to find that out. */
const goal = { tx: 0, ty: 0, looked: 0 };

/**
 * A goal that can't be stood on gives way to the nearest tile that can, and one across the water to the nearest on
 * the unit's own shore. False when there is nowhere to go.
 */
function settleGoal(sx: number, sy: number, gx: number, gy: number, moveType: MoveType, side: SideKey): boolean {
  goal.tx = gx;
  goal.ty = gy;
  goal.looked = 0;
  const canStand = _astarWalk(gx, gy, moveType, side);
  if (!canStand && !moveGoalNearby(gx, gy, moveType, side, 0)) return false;

  const home = bodyAt(sx, sy, moveType);
  if (home === 0 || bodyAt(goal.tx, goal.ty, moveType) === home) return true;
  if (canStand) return false;
  return moveGoalNearby(gx, gy, moveType, side, home) && !(goal.tx === sx && goal.ty === sy);
}

/** May a unit of this side step on the tile? */
export function _astarWalk(tx: number, ty: number, moveType: MoveType, side: SideKey): boolean {
  return isWalkable(tx, ty, moveType) && !peaceBlocked(side, tx, ty);
}

/** Moves the goal to the nearest open tile of the innermost ring that has one; `home` 0 takes any body. */
function moveGoalNearby(gx: number, gy: number, moveType: MoveType, side: SideKey, home: number): boolean {
  let nearest = Number.POSITIVE_INFINITY;
  for (let r = 1; r <= GOAL_RINGS && nearest === Number.POSITIVE_INFINITY; r++) {
    for (let dy = -r; dy <= r; dy++) {
      const across = dy === -r || dy === r ? 1 : 2 * r;
      for (let dx = -r; dx <= r; dx += across) {
        goal.looked++;
        const tx = gx + dx;
        const ty = gy + dy;
        const distance = heuristic(tx, ty, gx, gy);
        if (distance >= nearest || !isOnMap(tx, ty) || !_astarWalk(tx, ty, moveType, side)) continue;
        if (home !== 0 && bodyAt(tx, ty, moveType) !== home) continue;
        nearest = distance;
        goal.tx = tx;
        goal.ty = ty;
      }
    }
  }
  return nearest !== Number.POSITIVE_INFINITY;
}

/** The landmass or water that a unit can't leave; 0 for what goes everywhere. */
function bodyAt(tx: number, ty: number, moveType: MoveType): number {
  if (moveType === 'land') return landBodyAt(tx, ty);
  if (moveType === 'sea') return seaBodyAt(tx, ty);
  return 0;
}

function isOnMap(tx: number, ty: number): boolean {
  return tx >= 0 && ty >= 0 && tx < ground.MAP_W && ty < ground.MAP_H;
}

/** Readies the marks for another search. */
function startGeneration(tiles: number): void {
  if (marks.length !== tiles) resetAstarState(ground.MAP_W, ground.MAP_H);
  if (generation === LAST_GENERATION) {
    marks.fill(0);
    generation = 0;
  }
  generation++;
}

function isOpen(tile: number, terrain: Uint8Array, built: Uint8Array, kinds: number): boolean {
  return built[tile] === 0 && ((kinds >> terrain[tile]!) & 1) === 1;
}

/** Takes out the straight steps that lead into a zone closed to the side. */
function withoutClosedZones(ways: number, x: number, y: number, side: SideKey): number {
  for (let dir = 0; dir < 4; dir++) {
    if ((ways & (1 << dir)) !== 0 && peaceBlocked(side, x + DIR_X[dir]!, y + DIR_Y[dir]!)) ways &= ~(1 << dir);
  }
  return ways;
}

/** Puts a new entry into the heap, from its end at `i` upwards. */
function siftUp(i: number, total: number, entry: number): void {
  while (i > 0) {
    const above = (i - 1) >> 1;
    const aboveTotal = heapTotal[above]!;
    if (aboveTotal <= total) break;
    heapTotal[i] = aboveTotal;
    heapEntry[i] = heapEntry[above]!;
    i = above;
  }
  heapTotal[i] = total;
  heapEntry[i] = entry;
}

/** Fills the root's place with the entry behind the last of `count`. */
function siftDown(count: number): void {
  const total = heapTotal[count]!;
  const entry = heapEntry[count]!;
  let i = 0;
  for (let child = 1; child < count; child = 2 * i + 1) {
    let least = heapTotal[child]!;
    if (child + 1 < count && heapTotal[child + 1]! < least) least = heapTotal[++child]!;
    if (least >= total) break;
    heapTotal[i] = least;
    heapEntry[i] = heapEntry[child]!;
    i = child;
  }
  heapTotal[i] = total;
  heapEntry[i] = entry;
}

/** The way back from a tile to the start, turned round. */
function pathTo(tile: number): Path {
  const width = ground.MAP_W;
  const path: Path = [];
  for (let at = tile; parents[at] !== -1; at = parents[at]!) {
    path.push({ x: (at % width) * TILE + TILE / 2, y: Math.floor(at / width) * TILE + TILE / 2 });
  }
  return path.reverse();
}

function withCost(path: Path, iterations: number): Path {
  path._iters = iterations;
  return path;
}
