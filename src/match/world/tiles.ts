import { BDEF } from './buildings';
import type { Building } from './entity';
import { type SideKey, T_BRIDGE, T_GRASS, T_WATER, TILE, type TileKind } from './match-setup';
import { peaceBlocked } from './peace';
import type { Point, Tile } from './records/geometry';
import { ground } from './state';
import type { MoveType, Tread } from './units';

/** The tile under a world point. */
export function worldToTile(wx: number, wy: number): Tile {
  return { tx: tileOf(wx), ty: tileOf(wy) };
}

/** The column or row under a world coordinate. */
export function tileOf(px: number): number {
  return Math.floor(px / TILE);
}

/** The kind of a tile; grass outside the map, and while there is no map. */
export function getTile(tx: number, ty: number): TileKind {
  return ground.tileMap && isOnMap(tx, ty) ? (ground.tileMap[ty * ground.MAP_W + tx] as TileKind) : T_GRASS;
}

/** A water tile with an offshore deposit. */
export function isSeaOil(tx: number, ty: number): boolean {
  return isOnMap(tx, ty) && ground.seaOilTiles.has(ty * ground.MAP_W + tx);
}

/** True over water, but not on a bridge. */
export function isWaterAt(x: number, y: number): boolean {
  return getTile(Math.floor(x / TILE), Math.floor(y / TILE)) === T_WATER;
}

/** True where a torpedo can run: in open water and under bridges. */
export function subTorpedoWaterAt(x: number, y: number): boolean {
  const tile = getTile(Math.floor(x / TILE), Math.floor(y / TILE));
  return tile === T_WATER || tile === T_BRIDGE;
}

export function isWalkable(tx: number, ty: number, moveType: Tread): boolean {
  if (moveType === 'air') return true;
  if (!isOnMap(tx, ty)) return false;
  const index = ty * ground.MAP_W + tx;
  if (ground.buildingGrid?.[index] && moveType !== 'stride') return false;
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
      if (isOnMap(tx, ty)) grid[ty * ground.MAP_W + tx] = occupy ? 1 : 0;
    }
  }
}

/**
 * The first tile that `isFit` accepts. The search goes through square rings around a tile, from the inside out, and
 * through each ring row by row from the top.
 */
export function nearestFreeTile(
  cx: number,
  cy: number,
  maxRadius: number,
  moveType: MoveType,
  isFit: (tx: number, ty: number, moveType: MoveType) => boolean = isWalkable,
): Tile | null {
  for (let r = 0; r <= maxRadius; r++) {
    for (let ty = cy - r; ty <= cy + r; ty++) {
      // In the rows between its top and bottom row, a ring has only its leftmost and its rightmost tile.
      const step = Math.abs(ty - cy) === r ? 1 : 2 * r;
      for (let tx = cx - r; tx <= cx + r; tx += step) {
        if (isFit(tx, ty, moveType)) return { tx, ty };
      }
    }
  }
  return null;
}

/**
 * The nearest place to put a unit down, in world pixels: the point itself if the unit can stand there, else the middle
 * of a tile on a square ring around it. If `side` is given, tiles that the peace time closes to this side don't count.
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
      // In the columns between its first and last column, a ring has only its top and its bottom tile.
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

export function isOnMap(tx: number, ty: number): boolean {
  return tx >= 0 && ty >= 0 && tx < ground.MAP_W && ty < ground.MAP_H;
}

/** Whether a world point lies on the map, edges included; false for NaN. */
export function isInWorld(x: number, y: number): boolean {
  return x >= 0 && y >= 0 && x <= ground.WORLD_W && y <= ground.WORLD_H;
}

/** The world point itself, or the nearest one that lies on the map, at least `margin` px from its edge. */
export function nearestInWorld(x: number, y: number, margin = 0): Point {
  return { x: inside(x, ground.WORLD_W, margin), y: inside(y, ground.WORLD_H, margin) };
}

/** How far every unit and its remains stay from the edge of the world, in px. */
export const WORLD_MARGIN = 8;

export function keepInsideWorld(thing: Point): void {
  if (!isInside(thing.x, ground.WORLD_W)) thing.x = inside(thing.x, ground.WORLD_W, WORLD_MARGIN);
  if (!isInside(thing.y, ground.WORLD_H)) thing.y = inside(thing.y, ground.WORLD_H, WORLD_MARGIN);
}

function isInside(at: number, length: number): boolean {
  return at >= WORLD_MARGIN && at <= length - WORLD_MARGIN;
}

/** The point itself, or the nearest one that an aircraft can get to. */
export function airPointNear(wx: number, wy: number): Point {
  return nearestInWorld(wx, wy, WORLD_MARGIN);
}

function inside(at: number, length: number, margin: number): number {
  return Math.max(margin, Math.min(at, length - margin));
}
