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
  stride = mapW + 2;
  const places = stride * (mapH + 2);
  marks = new Uint16Array(places);
  costs = new Float32Array(places);
  parents = new Int32Array(places);
  done = 0;
}

/*
 * What a search knows of each tile. The arrays are kept from search to search: only marks of the running one count,
 * and every older mark is a smaller number. A border of one tile all round spares the search its look at the edges.
 */
let marks = new Uint16Array(0);
/** 32 bits on purpose: new costs are compared with the rounded value on every machine. */
let costs = new Float32Array(0);
/** The place that this one is best reached from; -1 at the start. */
let parents = new Int32Array(0);
/** The marks of the running search: what can't be entered, what has a cost and a parent, what is done with. */
let closed = 0;
let reached = 1;
let done = 2;
const MARKS_PER_SEARCH = 3;
const LAST_MARK = 0xffff;

/*
 * The open list: a binary heap on the estimated total cost. Its rows only name an entry, so that little moves when
 * the heap is put in order. A search pushes its start and at most eight tiles a step; there is always room.
 */
const OPEN_CAPACITY = 8 * _ASTAR_MAX_ITER + 1;
const heapTotal = new Float64Array(OPEN_CAPACITY);
const heapEntry = new Int32Array(OPEN_CAPACITY);
const entryX = new Int32Array(OPEN_CAPACITY);
const entryY = new Int32Array(OPEN_CAPACITY);
const entryCost = new Float64Array(OPEN_CAPACITY);
let open = 0;
let entries = 0;

/** What the running search is about. */
let stride = 0;
let goalX = 0;
let goalY = 0;
let weight = 1;
let mover: MoveType = 'land';
let moverSide: SideKey = 'neutral';

/** One search; a greater weight heads for the goal more greedily. */
export function _astarSearch(
  sx: number,
  sy: number,
  gx: number,
  gy: number,
  moveType: MoveType,
  side: SideKey,
  hw: number,
): Path {
  if (sx === gx && sy === gy) return [];
  if (!settleGoal(sx, sy, gx, gy, moveType, side)) return withCost([], goal.looked);
  goalX = goal.tx;
  goalY = goal.ty;
  weight = hw;
  mover = moveType;
  moverSide = side;
  startMarks();

  const row = stride;
  const start = (sy + 1) * row + sx + 1;
  let lastPlace = start;
  let lastCost = 0;
  let iterations = 0;
  reach(start, -1, sx, sy, 0);
  while (open > 0 && iterations < _ASTAR_MAX_ITER) {
    iterations++;
    const best = heapEntry[0]!;
    if (--open > 0) siftDown(open);
    const x = entryX[best]!;
    const y = entryY[best]!;
    const at = (y + 1) * row + x + 1;
    if (x === goalX && y === goalY) return withCost(pathTo(at), goal.looked + iterations);
    if (marks[at]! !== reached) continue;
    // The start may be closed ground itself, and then no way leads round its corners.
    marks[at] = at === start && !_astarWalk(x, y, moveType, side) ? closed : done;
    const soFar = entryCost[best]!;
    lastPlace = at;
    lastCost = soFar;

    const east = look(at + 1, x + 1, y);
    const west = look(at - 1, x - 1, y);
    const south = look(at + row, x, y + 1);
    const north = look(at - row, x, y - 1);
    const straight = soFar + STRAIGHT_COST;
    const diagonal = soFar + DIAGONAL_COST;
    if (east) tryStep(at + 1, at, x + 1, y, straight);
    if (west) tryStep(at - 1, at, x - 1, y, straight);
    if (south) tryStep(at + row, at, x, y + 1, straight);
    if (north) tryStep(at - row, at, x, y - 1, straight);
    if (south && east && look(at + row + 1, x + 1, y + 1)) tryStep(at + row + 1, at, x + 1, y + 1, diagonal);
    if (south && west && look(at + row - 1, x - 1, y + 1)) tryStep(at + row - 1, at, x - 1, y + 1, diagonal);
    if (north && east && look(at - row + 1, x + 1, y - 1)) tryStep(at - row + 1, at, x + 1, y - 1, diagonal);
    if (north && west && look(at - row - 1, x - 1, y - 1)) tryStep(at - row - 1, at, x - 1, y - 1, diagonal);
  }

  const capped = open > 0;
  const worthWalking = capped && lastPlace !== start && lastCost >= PATH_PARTIAL_MIN_GAIN;
  const answer = withCost(worthWalking ? pathTo(lastPlace) : [], goal.looked + iterations);
  if (capped) answer._capped = true;
  if (answer.length > 0) answer._partial = true;
  return answer;
}

/** Can the place be entered? Asked of the world once a search. */
function look(place: number, tx: number, ty: number): boolean {
  const mark = marks[place]!;
  if (mark >= closed) return mark !== closed;
  return lookFirst(place, tx, ty);
}

function lookFirst(place: number, tx: number, ty: number): boolean {
  const free = isOnMap(tx, ty) && _astarWalk(tx, ty, mover, moverSide);
  if (!free) marks[place] = closed;
  return free;
}

function tryStep(place: number, from: number, tx: number, ty: number, cost: number): void {
  const mark = marks[place]!;
  if (mark === done || (mark === reached && cost >= costs[place]!)) return;
  reach(place, from, tx, ty, cost);
}

/** Notes the cheapest way to a place so far and opens the place. */
function reach(place: number, from: number, tx: number, ty: number, cost: number): void {
  marks[place] = reached;
  costs[place] = cost;
  parents[place] = from;
  const entry = entries++;
  entryX[entry] = tx;
  entryY[entry] = ty;
  entryCost[entry] = cost;
  siftUp(open++, cost + weight * heuristic(tx, ty, goalX, goalY), entry);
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

/** Readies the marks and the open list for another search. */
function startMarks(): void {
  if (stride !== ground.MAP_W + 2 || marks.length !== stride * (ground.MAP_H + 2)) {
    resetAstarState(ground.MAP_W, ground.MAP_H);
  }
  if (done + MARKS_PER_SEARCH > LAST_MARK) {
    marks.fill(0);
    done = 0;
  }
  closed = done + 1;
  reached = done + 2;
  done += MARKS_PER_SEARCH;
  open = 0;
  entries = 0;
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

/** The way back from a place to the start, turned round. */
function pathTo(place: number): Path {
  const path: Path = [];
  for (let at = place; parents[at] !== -1; at = parents[at]!) {
    path.push({ x: ((at % stride) - 0.5) * TILE, y: (Math.floor(at / stride) - 0.5) * TILE });
  }
  return path.reverse();
}

function withCost(path: Path, iterations: number): Path {
  path._iters = iterations;
  return path;
}
