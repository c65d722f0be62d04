import type { Building, Unit } from '../../world/entity';
import type { SeatKey } from '../../world/match-setup';
import { pending } from '../../world/pending';
import type { Point, Tile } from '../../world/records/geometry';
import type { AIBinding, AIState, LossSpot } from '../../world/records/opponents';

/** Seconds before a search that found no room is tried again. */
export const AI_NO_ROOM_S = 9;

/** The label of the land a tile belongs to; 0 for water. */
export type BodyLookup = (tx: number, ty: number) => number;

/** Between which buildings a new one may stand. */
export interface PlacementRules {
  anchors: Building[];
  foes: Building[];
  /** The land the side has its base on; null when every land will do. */
  bodies: Set<number> | null;
  bodyAt: BodyLookup | null;
}

/** Looks for a free spot, nearest to the preferred tile. */
export function findBuildSpot(
  ai: AIBinding,
  w: number,
  h: number,
  preferX?: number,
  preferY?: number,
  onOil?: boolean,
  nearWater?: boolean,
  anyTile?: boolean,
  lane?: boolean,
  outpost?: boolean,
): Tile | null {
  return pending('findBuildSpot', null);
}

/** The rules for a search of a w by h footprint around tile (cx, cy). */
export function _aiPlaceRules(
  side: SeatKey,
  own: readonly Building[],
  all: readonly Building[],
  cx: number,
  cy: number,
  w: number,
  h: number,
  bodyAt: BodyLookup | null,
): PlacementRules {
  return pending('_aiPlaceRules', { anchors: [], foes: [], bodies: null, bodyAt });
}

/** False only when no search for a footprint can find anything. */
export function _aiTurretRoom(side: SeatKey, st: AIState, w: number, h: number): boolean {
  return pending('_aiTurretRoom', true);
}

/** Whether a tile lies on land where only a rival has a base. */
export function _aiOnForeignBase(side: SeatKey, st: AIState, tx: number, ty: number): boolean {
  return pending('_aiOnForeignBase', false);
}

/** Whether buildings have been lost there lately. */
export function _aiHotSpot(losses: readonly LossSpot[], tx: number, ty: number, now: number): boolean {
  return pending('_aiHotSpot', false);
}

/** Where a unit goes that is sent home to a point: a ship stays on its water. */
export function _aiHomePoint(u: Unit, hx: number, hy: number): Point {
  return pending('_aiHomePoint', { x: hx, y: hy });
}

/** Whether an island side lacks power and has no room for another plant. */
export function _aiPowerStarved(
  island: boolean,
  planned: number,
  noRoomAt: ReadonlyMap<string, number>,
  now: number,
): boolean {
  return pending('_aiPowerStarved', false);
}
