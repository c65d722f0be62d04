import { crossTerrainTarget, firingTileNear, landBodyAt, seaBodyAt } from '../../movement/path/terrain-bodies';
import { BDEF, type BuildingType } from '../../world/buildings';
import { type Entity, getById, isAirTarget, type Unit } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import type { Point } from '../../world/records/geometry';
import { tileOf } from '../../world/tiles';
import type { PendingAttackOrder } from './memory';

/*
 * On a map with water, a unit may be ordered to a place that it can't reach. The path search then returns an empty
 * path, and after many such orders the unit freezes on its shore. The tests in this file predict that without a path
 * search: they compare the labels of landmasses and waters.
 */

/** How far around a goal the path search looks for ground to stand on, in tiles. */
const SEARCH_REACH = 8;

/**
 * Remembers whether units can get one target into range, so that each answer is worked out only once. The key combines
 * a unit's landmass or water with its range.
 */
export type EngageMemo = Map<number, boolean>;

type BodyAt = (tx: number, ty: number) => number;

// ---------------------------------------------------------------- buildings

/** Whether a land unit at a place can walk to a building, or to where one of that type stood. */
export function aiLandReachable(ox: number, oy: number, e: Readonly<Point & { type: BuildingType }>): boolean {
  const home = landBodyAt(tileOf(ox), tileOf(oy));
  if (home === 0) return false;
  const { w, h } = BDEF[e.type];
  const left = Math.floor(e.x / TILE - w / 2);
  const top = Math.floor(e.y / TILE - h / 2);
  for (let ty = top - 1; ty <= top + h; ty++) {
    for (let tx = left - 1; tx <= left + w; tx++) if (landBodyAt(tx, ty) === home) return true;
  }
  return false;
}

// ---------------------------------------------------------------- targets in range of one's own ground

/** Whether a land unit can get a target into range without leaving its landmass; true for all other units. */
export function aiLandCanEngage(u: Unit, t: Entity, memo?: EngageMemo): boolean {
  return u.moveType !== 'land' || canEngage(u, t, landBodyAt, false, memo);
}

/** Whether a ship can get a target into range without leaving its water; true for all other units. */
export function aiSeaCanEngage(u: Unit, t: Entity, memo?: EngageMemo): boolean {
  return u.moveType !== 'sea' || canEngage(u, t, seaBodyAt, true, memo);
}

function canEngage(u: Unit, t: Entity, bodyAt: BodyAt, isShip: boolean, memo: EngageMemo | undefined): boolean {
  if (isInRange(u, t)) return true;
  const home = bodyAt(tileOf(u.x), tileOf(u.y));
  if (home === 0 || bodyAt(tileOf(t.x), tileOf(t.y)) === home) return true;
  const landKey = home * 4096 + Math.round(u.range);
  const key = isShip ? -1 - landKey : landKey;
  const known = memo?.get(key);
  if (known !== undefined) return known;
  const answer = hasFiringTile(t, home, u.range, bodyAt);
  memo?.set(key, answer);
  return answer;
}

function isInRange(u: Unit, t: Entity): boolean {
  return (t.x - u.x) ** 2 + (t.y - u.y) ** 2 <= u.range ** 2;
}

function hasFiringTile(t: Entity, body: number, rangePx: number, bodyAt: BodyAt): boolean {
  const reach = Math.min(SEARCH_REACH, Math.ceil(rangePx / TILE));
  const cx = tileOf(t.x);
  const cy = tileOf(t.y);
  for (let ty = cy - reach; ty <= cy + reach; ty++) {
    for (let tx = cx - reach; tx <= cx + reach; tx++) {
      if (bodyAt(tx, ty) !== body) continue;
      const dx = (tx + 0.5) * TILE - t.x;
      const dy = (ty + 0.5) * TILE - t.y;
      if (dx * dx + dy * dy <= rangePx * rangePx) return true;
    }
  }
  return false;
}

// ---------------------------------------------------------------- places

/** Whether a land unit can get a path to a point. */
export function aiLandGoalOk(ux: number, uy: number, x: number, y: number): boolean {
  const home = landBodyAt(tileOf(ux), tileOf(uy));
  if (home === 0) return true;
  const goal = landBodyAt(tileOf(x), tileOf(y));
  return goal === 0 ? hasGroundNear(tileOf(x), tileOf(y), home) : goal === home;
}

function hasGroundNear(cx: number, cy: number, body: number): boolean {
  for (let ty = cy - SEARCH_REACH; ty <= cy + SEARCH_REACH; ty++) {
    for (let tx = cx - SEARCH_REACH; tx <= cx + SEARCH_REACH; tx++) if (landBodyAt(tx, ty) === body) return true;
  }
  return false;
}

/** Whether a land unit can hit a target from where it is or can go. */
function aiLandAttackOk(u: Unit, t: Entity): boolean {
  if (u.moveType !== 'land' || isInRange(u, t)) return true;
  const shootsAcross = !isAirTarget(t) && crossTerrainTarget(u, t.x, t.y);
  if (shootsAcross && firingTileNear(u, t.x, t.y, u.range, 'land')) return true;
  return aiLandGoalOk(u.x, u.y, t.x, t.y);
}

/** Where a land unit goes instead of a point that it can't reach: the shore of its own land. */
export function aiLandStandIn(ux: number, uy: number, x: number, y: number): Point | null {
  const home = landBodyAt(tileOf(ux), tileOf(uy));
  if (home === 0) return null;
  const steps = Math.max(1, Math.ceil(Math.hypot(ux - x, uy - y) / (TILE / 2)));
  for (let i = 0; i <= steps; i++) {
    const tx = tileOf(x + ((ux - x) * i) / steps);
    const ty = tileOf(y + ((uy - y) * i) / steps);
    if (landBodyAt(tx, ty) === home) return { x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE };
  }
  return null;
}

/**
 * Whether a queued order can be handed to its unit. A march to a place across water is changed to end on the unit's own
 * shore, if the unit can still hit the building that it is sent to.
 */
export function aiLandOrderFit(ord: PendingAttackOrder): boolean {
  const { u } = ord;
  if (u.moveType !== 'land') return true;
  if (ord.type === 'attack') {
    const target = getById(ord.targetId);
    return !target || target.dead || aiLandAttackOk(u, target);
  }
  if (aiLandGoalOk(u.x, u.y, ord.x, ord.y)) return true;
  const target = getById(ord.flankTargetId ?? ord.escortId);
  if (!target || target.dead || !aiLandAttackOk(u, target)) return false;
  const shore = aiLandStandIn(u.x, u.y, ord.x, ord.y);
  if (shore) Object.assign(ord, shore);
  return true;
}

// ---------------------------------------------------------------- units near a point

/** Units by the cell they stand in, sorted once for many searches with the same radius. */
interface UnitBuckets {
  cells: Map<number, number[]>;
  units: readonly Unit[];
  r: number;
  idx: number[];
  out: Unit[];
}

/** More rows than any map has, so that each cell gets a key of its own. */
const CELL_ROWS = 100003;

/** Sorts units into cells `r` pixels wide. */
export function aiUnitBuckets(units: readonly Unit[], r: number): UnitBuckets {
  const cells = new Map<number, number[]>();
  for (let i = 0; i < units.length; i++) {
    const key = Math.floor(units[i].x / r) * CELL_ROWS + Math.floor(units[i].y / r);
    const cell = cells.get(key);
    if (cell) cell.push(i);
    else cells.set(key, [i]);
  }
  return { cells, units, r, idx: [], out: [] };
}

/** The units within the buckets' radius of a point, in their original order. The next call overwrites the list. */
export function aiUnitsNear(bk: UnitBuckets, x: number, y: number): Unit[] {
  const { cells, units, r, idx, out } = bk;
  idx.length = 0;
  out.length = 0;
  const column = Math.floor(x / r);
  const row = Math.floor(y / r);
  for (let c = column - 1; c <= column + 1; c++) {
    for (let l = row - 1; l <= row + 1; l++) for (const i of cells.get(c * CELL_ROWS + l) ?? []) idx.push(i);
  }
  idx.sort(ascending);
  for (const i of idx) if ((units[i].x - x) ** 2 + (units[i].y - y) ** 2 < r * r) out.push(units[i]);
  return out;
}

function ascending(a: number, b: number): number {
  return a - b;
}
