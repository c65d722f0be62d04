import type { Building, Entity, Unit } from '../../world/entity';
import { pending } from '../../world/pending';
import type { Point } from '../../world/records/geometry';
import type { PendingAttackOrder } from '../../world/records/opponents';

/** Answers already worked out for one target; one memo holds land and sea answers. */
export type EngageMemo = Map<number, boolean>;

/** Units by the cell they stand in; one is made for many searches with the same radius. */
export interface UnitBuckets {
  cells: Map<number, number[]>;
  units: readonly Unit[];
  r: number;
  idx: number[];
  out: Unit[];
}

/** Whether a land unit at a place can walk to a building. */
export function _aiLandReachable(ox: number, oy: number, e: Building): boolean {
  return pending('_aiLandReachable', true);
}

/** Whether a land unit can shoot a target from its own ground. */
export function _aiLandCanEngage(u: Unit, t: Entity, memo?: EngageMemo): boolean {
  return pending('_aiLandCanEngage', true);
}

/** Whether a ship can shoot a target from its own water. */
export function _aiSeaCanEngage(u: Unit, t: Entity, memo?: EngageMemo): boolean {
  return pending('_aiSeaCanEngage', true);
}

/** Whether a land unit gets a path to a point. */
export function _aiLandGoalOk(ux: number, uy: number, x: number, y: number): boolean {
  return pending('_aiLandGoalOk', true);
}

/** The near shore, where a land unit goes in place of a point it can't reach. */
export function _aiLandStandIn(ux: number, uy: number, x: number, y: number): Point | null {
  return pending('_aiLandStandIn', null);
}

/** Whether a queued order can be handed to its unit; may move its point. */
export function _aiLandOrderFit(ord: PendingAttackOrder): boolean {
  return pending('_aiLandOrderFit', true);
}

/** Sorts units into cells `r` pixels wide. */
export function _aiUnitBuckets(units: readonly Unit[], r: number): UnitBuckets {
  return pending('_aiUnitBuckets', { cells: new Map(), units, r, idx: [], out: [] });
}

/** The units closer than the buckets' radius to a point. The list is shared. */
export function _aiUnitsNear(bk: UnitBuckets, x: number, y: number): Unit[] {
  return pending('_aiUnitsNear', []);
}

/** The elements for which `pred` holds, in one shared list. */
export function _aiFilter<T>(src: readonly T[], pred: (item: T) => boolean): T[] {
  return pending('_aiFilter', src.filter(pred));
}
