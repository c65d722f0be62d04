import { T_OIL } from './match-setup';
import type { Tile } from './records/geometry';
import { ground } from './state';

type OilSpot = Tile & {
  /** Distance from the tile where the search began: in a straight line, in tiles. */
  dist: number;
};

let oilCache: number[] = [];

/** Finds the oil tiles of a new map. */
export function rebuildOilCache(): void {
  oilCache = [];
  ground.tileMap?.forEach((kind, index) => {
    if (kind === T_OIL) oilCache.push(index);
  });
}

/** The oil tiles nearest to a tile, whether anyone pumps there or not. */
export function findNearestOil(cx: number, cy: number, count: number): OilSpot[] {
  if (!oilCache.length) rebuildOilCache();
  return nearestSpots(oilCache, cx, cy, count);
}

export function findNearestSeaOil(cx: number, cy: number, count: number): OilSpot[] {
  return nearestSpots([...ground.seaOilTiles], cx, cy, count);
}

function nearestSpots(tiles: readonly number[], cx: number, cy: number, count: number): OilSpot[] {
  return tiles
    .map((index) => {
      const tx = index % ground.MAP_W;
      const ty = Math.floor(index / ground.MAP_W);
      return { tx, ty, index, dSq: (tx - cx) ** 2 + (ty - cy) ** 2 };
    })
    .sort((a, b) => a.dSq - b.dSq || a.index - b.index)
    .slice(0, count)
    .map(({ tx, ty, dSq }) => ({ tx, ty, dist: Math.sqrt(dSq) }));
}
