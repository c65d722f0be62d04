import { BDEF } from './buildings';
import type { Building } from './entity';
import { type SideKey, SLOT_BASES, T_BRIDGE, T_GRASS, T_OIL, T_WATER, TILE, type TileKind } from './match-setup';
import type { Point, Tile } from './records/geometry';
import { peaceBlocked } from './rules';
import { getActiveSlots } from './seats';
import { ground, match, sides } from './state';
import { chooseSymmetry, mirroredStart } from './symmetry';
import { teamKeyOf } from './teams';
import type { MoveType } from './units';

/** Set while the path of something that steps over buildings is searched, and cleared right after. */
export const walking = { pathIgnoreBuildings: false };

/** What lies on a tile; grass off the map and before there is one. */
export function getTile(tx: number, ty: number): TileKind {
  return ground.tileMap && onMap(tx, ty) ? (ground.tileMap[ty * ground.MAP_W + tx] as TileKind) : T_GRASS;
}

/** A water tile with an offshore deposit. */
export function isSeaOil(tx: number, ty: number): boolean {
  return onMap(tx, ty) && ground.seaOilTiles.has(ty * ground.MAP_W + tx);
}

export function isWalkable(tx: number, ty: number, moveType: MoveType): boolean {
  if (moveType === 'air') return true;
  if (!onMap(tx, ty)) return false;
  const index = ty * ground.MAP_W + tx;
  if (ground.buildingGrid?.[index] && !walking.pathIgnoreBuildings) return false;
  if (moveType === 'amphibious') return true;
  const kind = ground.tileMap ? ground.tileMap[index] : T_GRASS;
  return moveType === 'sea' ? kind === T_WATER || kind === T_BRIDGE : kind !== T_WATER;
}

/** Marks the tiles under a building as built on, or as free again. */
export function markBuildingGrid(building: Pick<Building, 'type' | 'tx' | 'ty'>, occupy: boolean): void {
  const grid = ground.buildingGrid;
  if (!grid) return;
  const { w, h } = BDEF[building.type];
  for (let ty = building.ty; ty < building.ty + h; ty++) {
    for (let tx = building.tx; tx < building.tx + w; tx++) {
      if (onMap(tx, ty)) grid[ty * ground.MAP_W + tx] = occupy ? 1 : 0;
    }
  }
}

/**
 * The nearest place to put a unit down, in world pixels: the very point when one can stand there, else the middle
 * of a tile on a square ring around it. With a side, ground that the peace time closes to it does not count.
 */
export function walkableDropNear(
  px: number,
  py: number,
  moveType: MoveType,
  maxR: number,
  side?: SideKey | null,
): Point | null {
  const cx = Math.floor(px / TILE);
  const cy = Math.floor(py / TILE);
  if (isFree(cx, cy)) return { x: px, y: py };
  for (let r = 1; r <= maxR; r++) {
    for (let tx = cx - r; tx <= cx + r; tx++) {
      // Between the ring's outer columns only its top and bottom tile belong to it.
      const step = Math.abs(tx - cx) === r ? 1 : 2 * r;
      for (let ty = cy - r; ty <= cy + r; ty += step) {
        if (isFree(tx, ty)) return { x: (tx + 0.5) * TILE, y: (ty + 0.5) * TILE };
      }
    }
  }
  return null;

  function isFree(tx: number, ty: number): boolean {
    return isWalkable(tx, ty, moveType) && !(side && peaceBlocked(side, tx, ty));
  }
}

function onMap(tx: number, ty: number): boolean {
  return tx >= 0 && ty >= 0 && tx < ground.MAP_W && ty < ground.MAP_H;
}

// ---------------------------------------------------------------- oil

type OilSpot = Tile & {
  /** Tiles in a straight line. */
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

// ---------------------------------------------------------------- start positions

/** How far an ocean pushes a start position towards the middle, in tiles. */
const INLAND_SHIFT = 25;

/** Where a start position really lies: farther inland with an ocean round the map, opposite its twin on a mirrored one. */
export function inlandBase(base: Point, ocean: boolean): Point {
  if (ocean) return { x: inland(base.x, ground.MAP_W), y: inland(base.y, ground.MAP_H) };
  const position = match.mapMode === 'mirror' ? SLOT_BASES.findIndex((b) => b.x === base.x && b.y === base.y) : -1;
  if (position < 0) return { x: base.x, y: base.y };
  const seats = getActiveSlots().map((slot) => ({
    position: match.spawnAssignments[sides.gameSlots.indexOf(slot)] ?? slot.colorIdx,
    faction: teamKeyOf(slot),
  }));
  return mirroredStart(chooseSymmetry(seats), position, SLOT_BASES, ground.MAP_W);
}

function inland(at: number, mapSize: number): number {
  if (at < mapSize / 4) return at + INLAND_SHIFT;
  return at >= (mapSize * 3) / 4 ? at - INLAND_SHIFT : at;
}
