import { type Building, makeBuilding, makeUnit } from '../world/entity';
import { type SeatKey, T_WATER, TILE } from '../world/match-setup';
import { findNearestOil } from '../world/oil-spots';
import type { Tile } from '../world/records/geometry';
import { ground } from '../world/state';
import { getTile } from '../world/tiles';

/**
 * If possible, the first derrick stands where units can walk to it without going farther than this from home, in tiles.
 */
const HOME_RADIUS = 40;
/**
 * How many of the nearest deposits are searched for one that is reachable over land; and if there is none, how many are
 * searched for any free one.
 */
const OIL_CANDIDATES = 12;
const OIL_NEAREST = 6;

/**
 * Gives a side its base and troops at the start; returns the Command Center, which stands at tile (bx, by). The oil for
 * the derrick is searched around (bx, oilFrom). The Power Plant stands toward the middle of the map, so that it also
 * fits if the base is near the edge.
 */
export function placeStartBase(side: SeatKey, bx: number, by: number, oilFrom = by): Building {
  const inward = bx < ground.MAP_W / 2 ? 1 : -1;
  const commandCenter = makeBuilding('COMMAND_CENTER', bx, by, side);
  makeBuilding('POWER_PLANT', bx + 4 * inward, by, side);
  const oil = firstFreeOil(bx, oilFrom);
  if (oil) makeBuilding('OIL_DERRICK', oil.tx, oil.ty, side);
  for (let i = 0; i < 3; i++) makeUnit('INFANTRY', (bx + inward) * TILE + 22 * i, (by + 4) * TILE, side);
  makeUnit('TANK', (bx - inward) * TILE, (by + 7) * TILE, side);
  return commandCenter;
}

/** The oil tile of the start derrick for a base around tile (cx, cy), or null when the map has none. */
export function firstFreeOil(cx: number, cy: number): Tile | null {
  const candidates = findNearestOil(cx, cy, OIL_CANDIDATES);
  const home = startLandReach(cx, cy, HOME_RADIUS);
  return (
    candidates.find((oil) => isFree(oil) && home?.[oil.ty * ground.MAP_W + oil.tx]) ??
    candidates.slice(0, OIL_NEAREST).find(isFree) ??
    candidates[0] ??
    null
  );
}

function isFree({ tx, ty }: Tile): boolean {
  return !ground.buildingGrid?.[ty * ground.MAP_W + tx];
}

/** Marks the land that can be walked to from a tile without leaving a circle of `r` tiles; null on water. */
function startLandReach(cx: number, cy: number, r: number): Uint8Array | null {
  const { tileMap, MAP_W, MAP_H } = ground;
  if (!tileMap || cx < 0 || cy < 0 || cx >= MAP_W || cy >= MAP_H || getTile(cx, cy) === T_WATER) return null;
  const reached = new Uint8Array(MAP_W * MAP_H);
  const open: number[] = [];
  reach(cx, cy);
  while (open.length) {
    const index = open.pop() as number;
    const tx = index % MAP_W;
    const ty = (index - tx) / MAP_W;
    reach(tx + 1, ty);
    reach(tx - 1, ty);
    reach(tx, ty + 1);
    reach(tx, ty - 1);
  }
  return reached;

  function reach(tx: number, ty: number): void {
    const index = ty * MAP_W + tx;
    if (tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H || reached[index] || getTile(tx, ty) === T_WATER) return;
    if ((tx - cx) ** 2 + (ty - cy) ** 2 > r * r) return;
    reached[index] = 1;
    open.push(index);
  }
}
