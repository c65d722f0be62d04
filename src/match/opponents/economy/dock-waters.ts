import { seaBodyAt, seaBodySize } from '../../movement/path/terrain-bodies';
import { T_BRIDGE, T_WATER, TILE } from '../../world/match-setup';
import { match } from '../../world/state';
import { getTile, nearestFreeTile } from '../../world/tiles';
import { BELOW_DOOR } from './walls/exits';

/** The smallest body of water, in tiles, that is worth a dock. Island maps need open sea. */
export const AI_ZEUS_MIN_WATER = 40;
/** Water of at least this many tiles is open sea. Larger waters count as this many. */
export const AI_OPEN_SEA_TILES = 500;

/** Ships come out anywhere across a dock's door: these points are checked, in pixels from its middle. */
const DOOR_SAMPLES = [-20, -10, 0, 10, 19] as const;
/** How far from the door a ship may appear, in tiles. */
const DROP_RADIUS = 6;

/**
 * How much water the ships of a dock can reach, in tiles, up to 500. The dock is given by the middle of its bottom
 * edge, in pixels. Ships may come out anywhere across the door, so the smallest body of water counts.
 */
export function aiDockWater(cx: number, bottomY: number): number {
  const by = Math.floor((bottomY + BELOW_DOOR) / TILE);
  let least = Number.POSITIVE_INFINITY;
  for (const offset of DOOR_SAMPLES) {
    const drop = nearestFreeTile(Math.floor((cx + offset) / TILE), by, DROP_RADIUS, 'sea');
    if (drop) least = Math.min(least, seaBodySize(seaBodyAt(drop.tx, drop.ty)));
  }
  return least === Number.POSITIVE_INFINITY ? 0 : Math.min(least, AI_OPEN_SEA_TILES);
}

/**
 * Whether a dock may stand on that footprint: the water beside it, and where its ships come out, must be large enough.
 * On island maps it must be the open sea: ships in a lake could never leave it, but would still count as the fleet.
 */
export function aiDockSiteOk(tx: number, ty: number, w: number, h: number): boolean {
  const least = match.islandMaps ? AI_OPEN_SEA_TILES : AI_ZEUS_MIN_WATER;
  return isFreeShore(tx, ty, w, h) && aiDockWater((tx + w / 2) * TILE, (ty + h) * TILE) >= least;
}

/** Whether the site lies beside enough water and not next to a bridge, where a dock would block the army's way. */
function isFreeShore(tx: number, ty: number, w: number, h: number): boolean {
  let hasWater = false;
  for (let y = ty - 1; y <= ty + h; y++) {
    for (let x = tx - 1; x <= tx + w; x++) {
      const tile = getTile(x, y);
      if (tile === T_BRIDGE) return false;
      hasWater ||= tile === T_WATER && seaBodySize(seaBodyAt(x, y)) >= AI_ZEUS_MIN_WATER;
    }
  }
  return hasWater;
}
