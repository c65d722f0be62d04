import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import { getOil } from '../../world/oil';
import { random } from '../../world/random';
import type { Point, Tile } from '../../world/records/geometry';
import type { AIBinding } from '../../world/records/opponents';
import { clock, match } from '../../world/state';
import { isWalkable } from '../../world/tiles';
import { findOutpost, findPowerIsland } from './build-orders/outposts';
import { AI_LANE_TYPES, AI_OUTPOST_PROD_TYPES, AI_POWER_TYPES } from './building-kinds';
import { dockByShore } from './docks';
import { aiQueuePlacement } from './placement-queue';
import { AI_NO_ROOM_S } from './site-search';

/** How far a rally point lies below its building, how much farther at most, and how far to its sides, in pixels. */
const RALLY_BELOW = 140;
const RALLY_SPREAD_Y = 60;
const RALLY_SPREAD_X = 80;
/** How far around the building dry ground for it is looked for, in tiles. */
const RALLY_SEARCH_R = 8;

/** Finds ground for a building, pays for it and queues its placement; (px, py) is the tile it would like best. */
export function build(
  ai: AIBinding,
  type: BuildingType,
  px?: number,
  py?: number,
  onPlaced?: (building: Building) => void,
): boolean {
  const { side, st, h } = ai;
  const { cost, canTrain } = BDEF[type];
  if (!h.canAfford(cost)) return false;
  const spot = findSite(ai, type, px, py);
  if (!spot) return false;
  h.spend(cost);
  aiQueuePlacement(st, side, type, spot.tx, spot.ty, (building) => {
    if (canTrain?.length) setRallyPoint(building);
    const bank = Math.floor(getOil(side));
    hooks.aiLog?.(side, `BUILD ${type} at (${spot.tx},${spot.ty}) cost=${cost} oil=${bank}`);
    onPlaced?.(building);
  });
  return true;
}

/** Home comes first; what to do when it is full depends on the kind of building. */
function findSite(ai: AIBinding, type: BuildingType, px?: number, py?: number): Tile | null {
  if (AI_POWER_TYPES.has(type)) return findPowerSite(ai, type, px, py);
  const spot = findHomeSite(ai, type, px, py);
  if (spot) return spot;
  if (type === 'NAVAL_DOCK' && !match.islandMaps) return dockByShore(ai, BDEF[type]);
  return match.islandMaps && AI_OUTPOST_PROD_TYPES.has(type) ? findOverflowSite(ai, type) : null;
}

function findHomeSite({ h }: AIBinding, type: BuildingType, px?: number, py?: number): Tile | null {
  const { w, h: height, onOil, nearWater } = BDEF[type];
  return h.findBuildSpot(w, height, px, py, { onOil, nearWater, lane: AI_LANE_TYPES.has(type) });
}

/** Plants also go to the side's other islands, and a rich side's beside its far oil. */
function findPowerSite(ai: AIBinding, type: BuildingType, px?: number, py?: number): Tile | null {
  const { st } = ai;
  const key = `pwr${type}`;
  if (isRoomless(ai, key)) return null;
  let spot = findHomeSite(ai, type, px, py);
  if (!spot && match.islandMaps) {
    st.powerFullAt = clock.gameTime;
    spot = findPowerIsland(ai, type) ?? (st.richTier > 0 ? findOutpost(ai, type, false) : null);
  }
  if (spot) st.noRoomAt.delete(key);
  else st.noRoomAt.set(key, clock.gameTime);
  return spot;
}

/** A rich side trains its army beside its far oil when its home island is full. */
function findOverflowSite(ai: AIBinding, type: BuildingType): Tile | null {
  const { st } = ai;
  const { w, h, nearWater } = BDEF[type];
  const key = `out${w}x${h}${nearWater ? 'w' : ''}`;
  st.homeFullAt = clock.gameTime;
  if (st.richTier === 0 || isRoomless(ai, key)) return null;
  const spot = findOutpost(ai, type, AI_LANE_TYPES.has(type));
  if (!spot) st.noRoomAt.set(key, clock.gameTime);
  return spot;
}

function isRoomless({ st }: AIBinding, key: string): boolean {
  return clock.gameTime - (st.noRoomAt.get(key) ?? NEVER) < AI_NO_ROOM_S;
}

// ---------------------------------------------------------------- where the army gathers

/** New units gather below their building, out of its way. */
function setRallyPoint(building: Building): void {
  const below = {
    x: building.x + (random() - 0.5) * RALLY_SPREAD_X,
    y: building.y + building.h / 2 + RALLY_BELOW + random() * RALLY_SPREAD_Y,
  };
  const isDry = isWalkable(Math.floor(below.x / TILE), Math.floor(below.y / TILE), 'land');
  const rally = (isDry ? null : findDryGround(building)) ?? below;
  building.rallyPoint = rally;
  building.rallyPath = [{ ...rally }];
}

/** The first free tile on circles around a building. */
function findDryGround({ x, y }: Building): Point | null {
  const cx = Math.floor(x / TILE);
  const cy = Math.floor(y / TILE);
  for (let r = 1; r <= RALLY_SEARCH_R; r++) {
    const directions = 8 * r;
    for (let k = 0; k < directions; k++) {
      const angle = (k / directions) * 2 * Math.PI;
      const tx = cx + Math.round(Math.cos(angle) * r);
      const ty = cy + Math.round(Math.sin(angle) * r);
      if (isWalkable(tx, ty, 'land')) return { x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE };
    }
  }
  return null;
}
