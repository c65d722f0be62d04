import { type SideKey, T_BRIDGE, T_WATER, TILE } from '../../world/match-setup';
import { peaceActive } from '../../world/peace';
import { perMatch } from '../../world/per-match';
import type { Path } from '../../world/records/orders';
import { clock, ground } from '../../world/state';
import type { Tread } from '../../world/units';
import { astar, astarWalk, settledGoal, settleGoal } from './search';

/*
 * A path search has a limited number of steps. Between lakes and rivers, it can use them up long before it reaches the
 * goal. A unit that walks as far as the search got, and searches again from there, may wander back and forth for ever.
 * So a survey counts the steps from every tile of the map to such a goal, and all units that are sent there follow the
 * falling numbers.
 */

/** Every tile's number of steps to the goal, plus 1; 0 where no way leads there. */
interface Survey {
  tx: number;
  ty: number;
  moveType: Tread;
  madeAt: number;
  steps: Uint16Array;
}

/** Seconds for which a survey is used, since buildings come and go, and how many surveys are kept. */
const FRESH_S = 5;
const KEPT = 4;

/**
 * A survey also serves other goals within `GROUP` steps of its own, such as the places of a group's units. These units
 * follow the survey until `HAND_OVER` steps are left, and then search for their own way. Steps are counted along the
 * way: a goal across a river may be few tiles away, but many steps.
 */
const GROUP = 24;
const HAND_OVER = 36;
/**
 * A unit at most this many steps before the hand-over counts as having reached it, since vehicles stop a little early.
 */
const HAND_OVER_SLACK = 6;

const known = perMatch(() => ({ surveys: [] as Survey[] }));

/** Finds the way from one tile to another like `astar`, but also where that search runs out of steps. */
export function findWay(sx: number, sy: number, gx: number, gy: number, moveType: Tread, side: SideKey): Path {
  const isBound = moveType !== 'air' && moveType !== 'amphibious' && !peaceActive();
  const near = isBound && settleGoal(sx, sy, gx, gy, moveType, side) ? knownSurvey(moveType) : undefined;
  const way = near && follow(near, sx, sy, leadsToGoal(near));
  if (way) return way;

  const searched = astar(sx, sy, gx, gy, moveType, side);
  if (!isBound || !searched.capped) return searched;
  const made = near && leadsToGoal(near) ? near : survey(settledGoal.tx, settledGoal.ty, moveType);
  const found = follow(made, sx, sy, true) ?? wayToWall(made, sx, sy, moveType, side);
  if (!found) return searched;
  found.iters = searched.iters;
  return found;
}

/**
 * The way to a goal behind closed walls. It ends outside the walls, where the straight line to the goal meets them, and
 * is empty for a unit that is already there. Otherwise, the unit would walk around the walls for ever.
 */
function wayToWall({ tx, ty, steps }: Survey, sx: number, sy: number, moveType: Tread, side: SideKey): Path | null {
  const length = Math.max(Math.abs(sx - tx), Math.abs(sy - ty));
  for (let i = 1; i <= length; i++) {
    const x = Math.round(tx + ((sx - tx) * i) / length);
    const y = Math.round(ty + ((sy - ty) * i) / length);
    if (steps[y * ground.MAP_W + x] !== 0 || !astarWalk(x, y, moveType, side)) continue;
    const way = astar(sx, sy, x, y, moveType, side);
    return way.capped ? follow(survey(x, y, moveType), sx, sy, true) : way;
  }
  return null;
}

/** A recent survey of the settled goal, or of one at most `GROUP` steps from it. */
function knownSurvey(moveType: Tread): Survey | undefined {
  const tile = settledGoal.ty * ground.MAP_W + settledGoal.tx;
  return known.surveys.find((made) => {
    const age = clock.gameTime - made.madeAt;
    if (made.moveType !== moveType || age > FRESH_S) return false;
    const steps = made.steps[tile];
    return steps > 0 && steps <= GROUP;
  });
}

function leadsToGoal({ tx, ty }: Survey): boolean {
  return tx === settledGoal.tx && ty === settledGoal.ty;
}

/** E, W, S, N and then the diagonals, so that straight steps win a tie. */
const DIR_X = [1, -1, 0, 0, 1, -1, 1, -1];
const DIR_Y = [0, 0, 1, -1, 1, 1, -1, -1];

/** The way along the survey's falling steps, to its goal or only to the hand-over; null when there is none. */
function follow({ steps }: Survey, sx: number, sy: number, toTheEnd: boolean): Path | null {
  const { MAP_W } = ground;
  const end = toTheEnd ? 1 : HAND_OVER;
  let tx = sx;
  let ty = sy;
  let left = steps[ty * MAP_W + tx] ?? 0;
  if (left <= end + (toTheEnd ? 0 : HAND_OVER_SLACK)) return null;
  const path: Path = [];
  while (left > end) {
    const dir = downhill(steps, tx, ty, left - 1);
    if (dir < 0) return null;
    tx += DIR_X[dir];
    ty += DIR_Y[dir];
    left--;
    path.push({ x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE });
  }
  path.iters = path.length;
  if (!toTheEnd) path.partial = true;
  return path;
}

function downhill(steps: Uint16Array, tx: number, ty: number, wanted: number): number {
  const { MAP_W, MAP_H } = ground;
  for (let dir = 0; dir < 8; dir++) {
    const nx = tx + DIR_X[dir];
    const ny = ty + DIR_Y[dir];
    if (nx < 0 || ny < 0 || nx >= MAP_W || ny >= MAP_H || steps[ny * MAP_W + nx] !== wanted) continue;
    if (dir < 4 || (steps[ty * MAP_W + nx] && steps[ny * MAP_W + tx])) return dir;
  }
  return -1;
}

// ---------------------------------------------------------------- surveying

/** The tiles in the order in which the survey reaches them. */
let reached = new Int32Array(0);
/** 1 where a unit can go. Thanks to a border of zeros around the map, the survey needs no bounds checks. */
let open = new Uint8Array(0);

function survey(tx: number, ty: number, moveType: Tread): Survey {
  const { MAP_W, MAP_H } = ground;
  const terrain = ground.tileMap!;
  layOpenGround(terrain, moveType, moveType === 'stride' ? null : ground.buildingGrid);

  const { surveys } = known;
  const recycled = surveys.length >= KEPT ? surveys.shift()!.steps : null;
  const steps = recycled?.length === MAP_W * MAP_H ? recycled.fill(0) : new Uint16Array(MAP_W * MAP_H);
  steps[ty * MAP_W + tx] = 1;
  reached[0] = ty * MAP_W + tx;
  for (let i = 0, count = 1; i < count; i++) {
    const tile = reached[i];
    const next = steps[tile] + 1;
    const x = tile % MAP_W;
    const at = ((tile - x) / MAP_W + 1) * (MAP_W + 2) + x + 1;
    for (let dir = 0; dir < 8; dir++) {
      const dx = DIR_X[dir];
      const down = DIR_Y[dir] * (MAP_W + 2);
      if (!open[at + down + dx] || (dir > 3 && !(open[at + dx] && open[at + down]))) continue;
      const neighbour = tile + DIR_Y[dir] * MAP_W + dx;
      if (steps[neighbour]) continue;
      steps[neighbour] = next;
      reached[count++] = neighbour;
    }
  }
  const made = { tx, ty, moveType, madeAt: clock.gameTime, steps };
  surveys.push(made);
  return made;
}

function layOpenGround(terrain: Uint8Array, moveType: Tread, built: Uint8Array | null): void {
  const { MAP_W, MAP_H } = ground;
  if (reached.length !== MAP_W * MAP_H) {
    reached = new Int32Array(MAP_W * MAP_H);
    open = new Uint8Array((MAP_W + 2) * (MAP_H + 2));
  }
  for (let tile = 0; tile < terrain.length; tile++) {
    const kind = terrain[tile];
    const isTerrain = moveType === 'sea' ? kind === T_WATER || kind === T_BRIDGE : kind !== T_WATER;
    const x = tile % MAP_W;
    open[((tile - x) / MAP_W + 1) * (MAP_W + 2) + x + 1] = isTerrain && !built?.[tile] ? 1 : 0;
  }
}
