import { LAND, SEA } from '../../map/bodies';
import { type SideKey, TILE } from '../../world/match-setup';
import { peaceActive, peaceBlocked } from '../../world/peace';
import type { Path } from '../../world/records/orders';
import { ground } from '../../world/state';
import { isOnMap, isWalkable } from '../../world/tiles';
import type { Tread } from '../../world/units';
import {
  DIR_X,
  DIR_Y,
  type Field,
  findExits,
  forEachDone,
  heuristic,
  NO_STEP,
  outcome,
  searchGrid,
  sizeGridSearch,
  stepTo,
} from './grid-search';
import { openWay } from './open-ground';
import { landBodyAt, seaBodyAt } from './terrain-bodies';

/** A greedy search looks at far fewer tiles and finds a slightly longer way. */
const PATH_RETRY_WEIGHT = 3;
/** From this many tiles on an exact search would hit its limit anyway. */
const PATH_FAR_TILES = 75;
/** An unfinished path that costs less than this isn't worth walking. */
const PATH_PARTIAL_MIN_GAIN = 4;
/** How far from a closed goal another one is looked for, in tiles. */
const GOAL_RINGS = 8;

/** The kinds of tile that `isWalkable` lets each move type on, one bit a kind: a search asks thousands of times. */
const OPEN_KINDS: Record<Tread, number> = {
  land: LAND,
  stride: LAND,
  sea: SEA,
  amphibious: LAND | SEA,
  air: LAND | SEA,
};

/**
 * The way from one tile to another for a side's unit: the centres of the tiles after the start, in world pixels. It is
 * empty when there is no way, and marked partial when it ends at the most promising tile of a search that ran out of
 * steps; the unit asks again from there.
 */
export function astar(sx: number, sy: number, gx: number, gy: number, moveType: Tread, side: SideKey): Path {
  // A unit on the very edge of the world belongs to the last tile.
  sx = Math.max(0, Math.min(sx, ground.MAP_W - 1));
  sy = Math.max(0, Math.min(sy, ground.MAP_H - 1));
  if (Math.max(Math.abs(sx - gx), Math.abs(sy - gy)) >= PATH_FAR_TILES) {
    return astarSearch(sx, sy, gx, gy, moveType, side, PATH_RETRY_WEIGHT);
  }
  const exact = astarSearch(sx, sy, gx, gy, moveType, side, 1);
  if (!exact.capped) return exact;

  const greedy = astarSearch(sx, sy, gx, gy, moveType, side, PATH_RETRY_WEIGHT);
  const iterations = (exact.iters ?? 0) + (greedy.iters ?? 0);
  return answer(greedy.length > 0 ? greedy : exact, iterations);
}

/** Makes the search ready for a map of this size in tiles. */
function resetAstarState(mapW: number, mapH: number): void {
  sizeGridSearch(mapW, mapH);
  nothing = new Uint8Array(mapW * mapH);
}

/** All zeros: takes the place of terrain or buildings that don't matter. */
let nothing = new Uint8Array(0);
const field: Field = {
  width: 0,
  height: 0,
  terrain: nothing,
  kinds: 0,
  exits: nothing,
  built: nothing,
  barred: null,
};

/** One search; a greater weight heads for the goal more greedily. */
export function astarSearch(
  sx: number,
  sy: number,
  gx: number,
  gy: number,
  moveType: Tread,
  side: SideKey,
  weight: number,
): Path {
  if (sx === gx && sy === gy) return [];
  if (!settleGoal(sx, sy, gx, gy, moveType, side)) return answer([], settledGoal.looked);
  surveyField(moveType, side);
  if (weight === 1 && field.barred === null) {
    const way = openWay(field, sx, sy, settledGoal.tx - sx, settledGoal.ty - sy);
    if (way) return answer(way, settledGoal.looked + (way.iters ?? 0));
  }

  searchGrid(field, sx, sy, settledGoal.tx, settledGoal.ty, weight);
  const iterations = settledGoal.looked + outcome.iterations;
  if (outcome.goal >= 0) return answer(pathTo(outcome.goal), iterations);
  if (!outcome.capped) return answer(wayBeside(gx, gy), iterations);
  const unfinished = answer([], iterations);
  unfinished.capped = true;
  if (outcome.lastCost < PATH_PARTIAL_MIN_GAIN) return unfinished;
  const head = answer(pathTo(outcome.last), iterations);
  head.capped = true;
  head.partial = true;
  return head;
}

/**
 * The way to the reachable tile nearest to a goal that buildings enclose, as often happens to free tiles beside a
 * building. The search has looked at all tiles that the unit can reach. Empty when none is near the goal.
 */
function wayBeside(gx: number, gy: number): Path {
  let beside = -1;
  let nearest = GOAL_RINGS;
  forEachDone((tile) => {
    const distance = heuristic(tile % field.width, Math.floor(tile / field.width), gx, gy);
    if (distance >= nearest) return;
    nearest = distance;
    beside = tile;
  });
  return beside < 0 ? [] : pathTo(beside);
}

/** Lays out the ground as a unit of this kind and side finds it. One record serves every call. */
export function surveyField(moveType: Tread, side: SideKey): Readonly<Field> {
  const { MAP_W, MAP_H, tileMap, buildingGrid } = ground;
  if (nothing.length !== MAP_W * MAP_H) resetAstarState(MAP_W, MAP_H);
  field.width = MAP_W;
  field.height = MAP_H;
  field.terrain = tileMap ?? nothing;
  field.kinds = OPEN_KINDS[moveType];
  field.exits = exitsFor(field.terrain, field.kinds);
  field.built = moveType === 'air' || moveType === 'stride' ? nothing : (buildingGrid ?? nothing);
  field.barred = peaceActive() ? side : null;
  return field;
}

/** The same as `astarWalk`, but faster for many tiles in a row. */
export function isOpen({ width, height, terrain, kinds, built, barred }: Readonly<Field>, tx: number, ty: number) {
  if (tx < 0 || ty < 0 || tx >= width || ty >= height) return false;
  const tile = ty * width + tx;
  return ((kinds >> terrain[tile]) & ~built[tile] & 1) === 1 && (barred === null || !peaceBlocked(barred, tx, ty));
}

/** The exits of every tile, by the kinds that can be entered; worked out once, as a map's terrain never changes. */
const exitsOf = new Map<number, { terrain: Uint8Array; exits: Uint8Array }>();

function exitsFor(terrain: Uint8Array, kinds: number): Uint8Array {
  let known = exitsOf.get(kinds);
  if (known?.terrain !== terrain) {
    known = { terrain, exits: findExits(terrain, ground.MAP_W, ground.MAP_H, kinds) };
    exitsOf.set(kinds, known);
  }
  return known.exits;
}

/** Where the last search headed for in the end, and how many tiles were looked at to find that out. */
export const settledGoal = { tx: 0, ty: 0, looked: 0 };

/**
 * A goal that can't be stood on is replaced by the nearest tile that can, and one across the water to the nearest on
 * the unit's own shore. False when there is nowhere to go.
 */
export function settleGoal(sx: number, sy: number, gx: number, gy: number, moveType: Tread, side: SideKey): boolean {
  // When a group is sent to the edge of the map, some of its places lie beyond it.
  gx = Math.max(0, Math.min(gx, ground.MAP_W - 1));
  gy = Math.max(0, Math.min(gy, ground.MAP_H - 1));
  settledGoal.tx = gx;
  settledGoal.ty = gy;
  settledGoal.looked = 0;
  const canStand = astarWalk(gx, gy, moveType, side);
  if (!canStand && !moveGoalNearby(gx, gy, moveType, side, 0)) return false;

  const home = bodyAt(sx, sy, moveType);
  if (home === 0 || bodyAt(settledGoal.tx, settledGoal.ty, moveType) === home) return true;
  if (canStand) return false;
  return moveGoalNearby(gx, gy, moveType, side, home) && !(settledGoal.tx === sx && settledGoal.ty === sy);
}

/** May a unit of this side step on the tile? */
export function astarWalk(tx: number, ty: number, moveType: Tread, side: SideKey): boolean {
  return isWalkable(tx, ty, moveType) && !peaceBlocked(side, tx, ty);
}

/**
 * Moves the goal to the nearest open tile of the innermost ring that has one; `home` 0 allows any landmass or water.
 */
function moveGoalNearby(gx: number, gy: number, moveType: Tread, side: SideKey, home: number): boolean {
  let nearest = Number.POSITIVE_INFINITY;
  for (let r = 1; r <= GOAL_RINGS && nearest === Number.POSITIVE_INFINITY; r++) {
    for (let dy = -r; dy <= r; dy++) {
      const across = dy === -r || dy === r ? 1 : 2 * r;
      for (let dx = -r; dx <= r; dx += across) {
        settledGoal.looked++;
        const tx = gx + dx;
        const ty = gy + dy;
        const distance = heuristic(tx, ty, gx, gy);
        if (distance >= nearest || !isOnMap(tx, ty) || !astarWalk(tx, ty, moveType, side)) continue;
        if (home !== 0 && bodyAt(tx, ty, moveType) !== home) continue;
        nearest = distance;
        settledGoal.tx = tx;
        settledGoal.ty = ty;
      }
    }
  }
  return nearest !== Number.POSITIVE_INFINITY;
}

/** The landmass or water that a unit can't leave; 0 for what goes everywhere. */
function bodyAt(tx: number, ty: number, moveType: Tread): number {
  if (moveType === 'land' || moveType === 'stride') return landBodyAt(tx, ty);
  if (moveType === 'sea') return seaBodyAt(tx, ty);
  return 0;
}

/** The way from the start to a tile, read backwards from that tile. */
function pathTo(tile: number): Path {
  const width = field.width;
  const path: Path = [];
  let tx = tile % width;
  let ty = (tile - tx) / width;
  for (let dir = stepTo(tile); dir !== NO_STEP; dir = stepTo(ty * width + tx)) {
    path.push({ x: tx * TILE + TILE / 2, y: ty * TILE + TILE / 2 });
    tx -= DIR_X[dir];
    ty -= DIR_Y[dir];
  }
  return path.reverse();
}

function answer(path: Path, iterations: number): Path {
  path.iters = iterations;
  return path;
}
