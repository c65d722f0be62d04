import { setRally } from '../../economy/production';
import { BDEF, type BuildingType } from '../../world/buildings';
import type { Building } from '../../world/entity';
import { NEVER } from '../../world/entity-fields';
import { hooks } from '../../world/hooks';
import { TILE } from '../../world/match-setup';
import { getOil } from '../../world/oil';
import { random } from '../../world/random';
import type { Point, Tile } from '../../world/records/geometry';
import { match } from '../../world/state';
import { isWalkable } from '../../world/tiles';
import { canAfford, spend } from '../own';
import type { Turn } from '../turn';
import { findOutpost, findPowerIsland } from './build-orders/outposts';
import { AI_LANE_TYPES, AI_OUTPOST_PROD_TYPES, AI_POWER_TYPES } from './building-kinds';
import { dockByShore } from './docks';
import { aiQueuePlacement } from './placement-queue';
import { AI_NO_ROOM_S, findBuildSpot } from './site-search';

/** In pixels: a rally point's distance below its building, what chance adds at most, and the width of its scatter. */
const RALLY_BELOW = 140;
const RALLY_SPREAD_Y = 60;
const RALLY_SPREAD_X = 80;
/** Dry ground for a rally point is searched this far around the building, in tiles. */
const RALLY_SEARCH_R = 8;

/** Finds ground for a building, pays for it and queues its placement; (px, py) is the preferred tile. */
export function build(
  t: Turn,
  type: BuildingType,
  px?: number,
  py?: number,
  onPlaced?: (building: Building) => void,
): boolean {
  const { side } = t;
  const { cost, canTrain } = BDEF[type];
  if (!canAfford(t, cost)) return false;
  const spot = findSite(t, type, px, py);
  if (!spot) return false;
  spend(t, cost);
  aiQueuePlacement(t, type, spot.tx, spot.ty, (building) => {
    if (canTrain?.length) setRallyPoint(building);
    const bank = Math.floor(getOil(side));
    hooks.aiLog?.(side, `BUILD ${type} at (${spot.tx},${spot.ty}) cost=${cost} oil=${bank}`);
    onPlaced?.(building);
  });
  return true;
}

/** Searches at home first. When home is full, some types may go elsewhere. */
function findSite(t: Turn, type: BuildingType, px?: number, py?: number): Tile | null {
  if (AI_POWER_TYPES.has(type)) return findPowerSite(t, type, px, py);
  const spot = findHomeSite(t, type, px, py);
  if (spot) return spot;
  if (type === 'NAVAL_DOCK' && !match.islandMaps) return dockByShore(t, BDEF[type]);
  return match.islandMaps && AI_OUTPOST_PROD_TYPES.has(type) ? findOverflowSite(t, type) : null;
}

function findHomeSite(t: Turn, type: BuildingType, px?: number, py?: number): Tile | null {
  const { w, h: height, onOil, nearWater } = BDEF[type];
  return findBuildSpot(t, w, height, px, py, { onOil, nearWater, lane: AI_LANE_TYPES.has(type) });
}

/** Power plants may also go to the side's other islands, and beside its far oil if it is rich. */
function findPowerSite(t: Turn, type: BuildingType, px?: number, py?: number): Tile | null {
  const { economy, now } = t;
  const key = `pwr${type}`;
  if (isRoomless(t, key)) return null;
  let spot = findHomeSite(t, type, px, py);
  if (!spot && match.islandMaps) {
    economy.powerFullAt = now;
    spot = findPowerIsland(t, type) ?? (economy.richTier > 0 ? findOutpost(t, type, false) : null);
  }
  if (spot) economy.noRoomAt.delete(key);
  else economy.noRoomAt.set(key, now);
  return spot;
}

/** A rich side trains its army beside its far oil when its home island is full. */
function findOverflowSite(t: Turn, type: BuildingType): Tile | null {
  const { economy, now } = t;
  const { w, h, nearWater } = BDEF[type];
  const key = `out${w}x${h}${nearWater ? 'w' : ''}`;
  economy.homeFullAt = now;
  if (economy.richTier === 0 || isRoomless(t, key)) return null;
  const spot = findOutpost(t, type, AI_LANE_TYPES.has(type));
  if (!spot) economy.noRoomAt.set(key, now);
  return spot;
}

function isRoomless({ economy, now }: Turn, key: string): boolean {
  return now - (economy.noRoomAt.get(key) ?? NEVER) < AI_NO_ROOM_S;
}

// ---------------------------------------------------------------- where the army gathers

/** New units gather below their building, far enough away to keep its door free. */
function setRallyPoint(building: Building): void {
  const below = {
    x: building.x + (random() - 0.5) * RALLY_SPREAD_X,
    y: building.y + building.h / 2 + RALLY_BELOW + random() * RALLY_SPREAD_Y,
  };
  const isDry = isWalkable(Math.floor(below.x / TILE), Math.floor(below.y / TILE), 'land');
  const rally = (isDry ? null : findDryGround(building)) ?? below;
  setRally(building, [rally]);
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
