import { findBodies } from '../../../map/bodies';
import { landBodyAt } from '../../../movement/path/terrain-bodies';
import type { BuildingType } from '../../../world/buildings';
import type { Building } from '../../../world/entity';
import { type SeatKey, TILE } from '../../../world/match-setup';
import { frame, ground } from '../../../world/state';
import { isWalkable } from '../../../world/tiles';
import type { WallRegion } from './memory';
import type { TileTest } from './outline';

/*
 * Walls stop their owner's army, too. So before walls are planned or built, a flood fill from the open ground around
 * the ring has to reach every gap and every place where land units appear.
 */

const AI_WALL_LAND_FACTORIES: readonly BuildingType[] = ['BARRACKS', 'VEHICLE_FACTORY', 'EXPERIMENTAL_FACTORY'];
/** Units appear this many pixels below their building, or this many below an Experimental Factory. */
export const BELOW_DOOR = 20;
const BELOW_LARGE_DOOR = 10;
/** How far around a door to search for free ground, in tiles. */
const AI_WALL_SPAWN_SEARCH = 6;
const OPEN = 1;

/** Whether all of `sources` and `mustReach` are connected with the field around the ring. */
export function aiWallExitsOpen(
  W: number,
  H: number,
  region: WallRegion,
  isField: TileTest,
  blocked: TileTest,
  sources: readonly number[],
  mustReach: readonly number[],
): boolean {
  const reached = floodFromOutside(W, H, region, isField, blocked);
  return sources.every((tile) => reached[tile]) && mustReach.every((tile) => reached[tile]);
}

/** Marks the ground of the region that is connected with the field around the ring. */
export function floodFromOutside(
  W: number,
  H: number,
  region: WallRegion,
  isField: TileTest,
  blocked: TileTest,
): Uint8Array {
  const { x0, y0, x1, y1 } = region;
  const reached = new Uint8Array(W * H);
  const flood: number[] = [];
  const reach = (tile: number) => {
    if (reached[tile] || blocked(tile)) return;
    reached[tile] = 1;
    flood.push(tile);
  };
  forEachBorderTile(W, H, region, (tile) => {
    if (isField(tile)) reach(tile);
  });
  for (const tile of flood) {
    const x = tile % W;
    const y = Math.floor(tile / W);
    if (x > x0) reach(tile - 1);
    if (x < x1) reach(tile + 1);
    if (y > y0) reach(tile - W);
    if (y < y1) reach(tile + W);
  }
  return reached;
}

/**
 * Returns a test that tells whether a tile belongs to the open field around the ring. On each landmass only the largest
 * stretch of open ground counts: a pocket between the ring, water and the edge of the map leads nowhere, however wide
 * it is.
 */
export function aiWallField(region: WallRegion, inside: Uint8Array): TileTest {
  const { MAP_W, MAP_H } = ground;
  const open = inside.map((isInside, tile) => (isInside || isClosedTile(tile) ? 0 : OPEN));
  const { labels, sizes } = findBodies(open, MAP_W, 1 << OPEN);
  const largest = new Map<number, number>();
  forEachBorderTile(MAP_W, MAP_H, region, (tile) => {
    const land = landBodyAt(tile % MAP_W, Math.floor(tile / MAP_W));
    if (sizes[labels[tile]] > sizes[largest.get(land) ?? 0]) largest.set(land, labels[tile]);
  });
  const fields = new Set(largest.values());
  return (tile) => fields.has(labels[tile]);
}

/** Whether there is any open ground around the ring; on a small island there may be none. */
export function aiWallHasOutside(
  W: number,
  H: number,
  region: WallRegion,
  inside: Uint8Array,
  blocked: TileTest,
): boolean {
  let hasOutside = false;
  forEachBorderTile(W, H, region, (tile) => {
    hasOutside ||= !inside[tile] && !blocked(tile);
  });
  return hasOutside;
}

/** Visits the border of the region, except along the edge of the map: there is no way out there. */
function forEachBorderTile(W: number, H: number, { x0, y0, x1, y1 }: WallRegion, visit: (tile: number) => void): void {
  for (let x = x0; x <= x1; x++) {
    if (y0 > 0) visit(y0 * W + x);
    if (y1 < H - 1) visit(y1 * W + x);
  }
  for (let y = y0; y <= y1; y++) {
    if (x0 > 0) visit(y * W + x0);
    if (x1 < W - 1) visit(y * W + x1);
  }
}

// ---------------------------------------------------------------- the ground

/** Whether land units can walk on a tile, now and later: ground reserved for a building counts as built on. */
function aiWallOpen(x: number, y: number): boolean {
  return isWalkable(x, y, 'land') && !aiWallHeld(y * ground.MAP_W + x);
}

export function isOpenTile(i: number): boolean {
  return aiWallOpen(i % ground.MAP_W, Math.floor(i / ground.MAP_W));
}

export function isClosedTile(i: number): boolean {
  return !isOpenTile(i);
}

export function aiWallHeld(i: number): boolean {
  return !!ground.placementHold?.[i];
}

/** The tiles in the region on which the side's land units appear. Outside the region, the ring can't shut them in. */
export function aiWallSources(side: SeatKey, { x0, y0, x1, y1 }: WallRegion): number[] {
  const sources: number[] = [];
  for (const building of frame.frameSideBuildings[side] ?? []) {
    if (building.dead || !sendsOutUnits(building)) continue;
    const tile = aiWallSpawnTile(building);
    const x = tile % ground.MAP_W;
    const y = Math.floor(tile / ground.MAP_W);
    if (tile >= 0 && x >= x0 && x <= x1 && y >= y0 && y <= y1) sources.push(tile);
  }
  return sources;
}

function sendsOutUnits({ type, constructing }: Building): boolean {
  return type === 'COMMAND_CENTER' || (!constructing && AI_WALL_LAND_FACTORIES.includes(type));
}

/** The free tile below a building's door; -1 when there is none. */
function aiWallSpawnTile(b: Building): number {
  const belowDoor = b.type === 'EXPERIMENTAL_FACTORY' ? BELOW_LARGE_DOOR : BELOW_DOOR;
  return aiWallNearestWalkable(Math.floor(b.x / TILE), Math.floor((b.y + b.h / 2 + belowDoor) / TILE));
}

/** The first open tile found in growing squares around a tile; -1 when there is none near. */
function aiWallNearestWalkable(tx: number, ty: number): number {
  for (let r = 0; r <= AI_WALL_SPAWN_SEARCH; r++) {
    for (let y = ty - r; y <= ty + r; y++) {
      // Between a square's top and bottom row, only its two outer columns are new.
      const step = Math.abs(y - ty) === r ? 1 : 2 * r;
      for (let x = tx - r; x <= tx + r; x += step) if (aiWallOpen(x, y)) return y * ground.MAP_W + x;
    }
  }
  return -1;
}
