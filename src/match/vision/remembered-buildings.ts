import type { BuildingType } from '../world/buildings';
import type { Building } from '../world/entity';
import { hooks } from '../world/hooks';
import { FOG_SEEN, FOG_VISIBLE, type SideKey, TILE } from '../world/match-setup';
import { fog, frame, match } from '../world/state';
import { isEnemySide } from '../world/teams';
import { fogFootprint, isEntityVisible, tileUnder } from './queries';

/** An enemy building as it looked when the local player last saw it. The building itself may be gone by now. */
export interface RememberedBuilding {
  /** The picture, which only the page can read; null once it is released. */
  cv: unknown;
  /** Half the picture's edge, world px. */
  half: number;
  /** The pixel density it was taken at. */
  dpr: number;
  bytes: number;
  /** The result of `bldgMemKey`. When it changes, the building looks different. */
  key: number;
  /** The building's centre and footprint when the picture was taken, world px. */
  x: number;
  y: number;
  w: number;
  h: number;
  type: BuildingType;
  side: SideKey;
  /** The memory step in which the picture was last taken or confirmed. */
  tick: number;
}

/** The remembered buildings by their centre tile, in the order in which the places were first stored. */
export const bldgMemory = new Map<number, RememberedBuilding>();

/** At most this many pictures are taken in one step, so that a base that comes into view doesn't slow down a frame. */
const BLDG_MEM_BAKES_PER_TICK = 8;

let bldgMemTick = 0;
let bldgMemBakes = 0;
let isRecalling = false;

/**
 * Makes the next steps remember enemy buildings that are out of sight, too. A guest needs this after it has received
 * the whole world from its host: the enemy buildings in it are those that its player has already scouted.
 */
export function recallBuildings(): void {
  isRecalling = true;
}

/**
 * Photographs the enemy buildings in vision and forgets those seen to be gone; all others stay as remembered. With the
 * fog off nothing is remembered: the player sees everything without having scouted it.
 */
export function updateBuildingMemory(): void {
  if (fog.noFog || !fog.fogMap) return;
  bldgMemTick++;
  bldgMemBakes = 0;
  for (const { side } of match.gameSlots) {
    if (!isEnemySide(side)) continue;
    const buildings = frame.frameSideBuildings[side] ?? [];
    for (let i = 0; i < buildings.length; i++) if (!buildings[i].dead) remember(buildings[i]);
  }
  if (bldgMemBakes < BLDG_MEM_BAKES_PER_TICK) isRecalling = false;
  for (const [tile, record] of bldgMemory) {
    if (record.tick !== bldgMemTick && isInVision(tile, record)) forget(tile, record);
  }
}

function remember(building: Building): void {
  const tile = tileUnder(building.x, building.y);
  if (tile < 0) return;
  const old = bldgMemory.get(tile);
  if (!isEntityVisible(building) && !(isRecalling && !old && isOnSeenGround(building))) return;
  const key = bldgMemKey(building);
  const looksTheSame = old?.key === key && old.type === building.type && old.side === building.side;
  if (looksTheSame || bldgMemBakes >= BLDG_MEM_BAKES_PER_TICK) {
    if (old) old.tick = bldgMemTick;
    return;
  }
  bldgMemBakes++;
  const taken = (hooks.bakeBuildingGhost?.(building, key) ?? null) as RememberedBuilding | null;
  if (!taken) return;
  if (old) hooks.releaseBuildingGhost?.(old);
  taken.tick = bldgMemTick;
  bldgMemory.set(tile, taken);
}

function isOnSeenGround({ x, y, w, h }: Building): boolean {
  return fogFootprint(x, y, w, h) === FOG_SEEN;
}

/**
 * Combines level, hit points in quarters, construction and power into one number. Reload, ammunition and movement are
 * left out: they don't need a new picture.
 */
function bldgMemKey(building: Building): number {
  const quarters = building.maxHp ? Math.round((building.hp / building.maxHp) * 4) : 4;
  return (
    (building.upgradeLevel || 1) * 100 + quarters * 10 + (building.constructing ? 2 : 0) + (building.powered ? 1 : 0)
  );
}

function isInVision(tile: number, record: RememberedBuilding): boolean {
  if (fog.fogMap?.[tile] === FOG_VISIBLE) return true;
  return record.w > 0 && fogFootprint(record.x, record.y, record.w, record.h) === FOG_VISIBLE;
}

/** Forgets a building that was taken off the map, even if the player doesn't see the place. */
export function forgetBuilding({ x, y }: Building): void {
  const tile = tileUnder(x, y);
  const record = bldgMemory.get(tile);
  if (record) forget(tile, record);
}

function forget(tile: number, record: RememberedBuilding): void {
  hooks.releaseBuildingGhost?.(record);
  bldgMemory.delete(tile);
}

/** Starts an empty memory, for a new map. */
export function resetBuildingMemory(): void {
  for (const [tile, record] of bldgMemory) forget(tile, record);
  bldgMemTick = 0;
  isRecalling = false;
}

/** The remembered building drawn under a world point. */
export function rememberedBuildingAt(wx: number, wy: number): RememberedBuilding | null {
  if (fog.noFog || bldgMemory.size === 0) return null;
  for (const record of bldgMemory.values()) {
    if (!record.cv || !record.w) continue;
    if (Math.abs(wx - record.x) > record.w / 2 || Math.abs(wy - record.y) > record.h / 2) continue;
    if (isGhostShown(record)) return record;
  }
  return null;
}

/** Whether the remembered picture is shown: no part of its footprint is in sight now, but some part was seen before. */
export function isGhostShown(record: RememberedBuilding): boolean {
  return fogFootprint(record.x, record.y, record.w || TILE, record.h || TILE) === FOG_SEEN;
}
