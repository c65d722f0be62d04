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

/** The weight of a greedy search. Such a search looks at far fewer tiles and finds a slightly longer way. */
const PATH_RETRY_WEIGHT = 3;
/** If the goal is at least this many tiles away, an exact search would run out of steps anyway. */
const PATH_FAR_TILES = 75;
/** An unfinished path that costs less than this isn't worth walking. */
const PATH_PARTIAL_MIN_GAIN = 4;
/** A goal that is closed is replaced by an open tile at most this many tiles away. */
const GOAL_RINGS = 8;

/**
 * The kinds of tile that each move type can enter, one bit a kind. They match `isWalkable`, which would be too slow for
 * the thousands of tiles in a search.
 */
const OPEN_KINDS: Record<Tread, number> = {
  land: LAND,
  stride: LAND,
  sea: SEA,
  amphibious: LAND | SEA,
  air: LAND | SEA,
};

/**
 * The way from one tile to another for a side's unit: the centres of the tiles after the start, in world px. It is
 * empty when there is no way. When the search runs out of steps, the way ends at the last tile that it looked at and is
 * marked `partial`; the unit asks again from there.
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

/** A single search; the greater `weight` is, the more directly it heads for the goal. */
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
 * The way to the reachable tile that is nearest to the goal, for a goal that buildings enclose; empty when no such tile
 * is near. The last search has looked at every tile that the unit can reach.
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

/** Fills `field` with the ground that is open to this move type and side. Every call returns the same record. */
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

/** The exits of every tile for each value of `kinds`, worked out only once: a map's terrain never changes. */
const exitsOf = new Map<number, { terrain: Uint8Array; exits: Uint8Array }>();

function exitsFor(terrain: Uint8Array, kinds: number): Uint8Array {
  let known = exitsOf.get(kinds);
  if (known?.terrain !== terrain) {
    known = { terrain, exits: findExits(terrain, ground.MAP_W, ground.MAP_H, kinds) };
    exitsOf.set(kinds, known);
  }
  return known.exits;
}

/** The goal that `settleGoal` chose last, and how many tiles it looked at for that. */
export const settledGoal = { tx: 0, ty: 0, looked: 0 };

/**
 * Stores the goal in `settledGoal`. If the unit can't stand there, a tile nearby on its own landmass or water takes the
 * goal's place. False when there is no such tile, or when the unit could stand on the goal but can't get there.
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
 * Moves `settledGoal` to an open tile: the nearest one in the innermost ring around the goal that has any. The tile
 * must belong to the landmass or water `home`; 0 allows any.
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

/** The number of the landmass or water at a tile; always 0 for a unit that can go anywhere. */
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
