import type { BuildingType } from '../world/buildings';
import type { Building } from '../world/entity';
import { hooks } from '../world/hooks';
import { FOG_SEEN, FOG_VISIBLE, type SideKey, TILE } from '../world/match-setup';
import { fog, frame, match } from '../world/state';
import { isEnemySide } from '../world/teams';
import { fogFootprint, isEntityVisible, tileUnder } from './queries';

/**
 * An enemy building as it looked when the local player last saw it. The building itself doesn't refer to this record.
 */
export interface RememberedBuilding {
  /** The picture, which only the page can read; null once it is released. */
  cv: unknown;
  /** Half the picture's edge, world px. */
  half: number;
  /** The pixel density it was taken at. */
  dpr: number;
  bytes: number;
  /** What decides, besides type and side, whether the building looks different. */
  key: number;
  /** The building's centre and footprint when taken, world px. */
  x: number;
  y: number;
  w: number;
  h: number;
  type: BuildingType;
  side: SideKey;
  /** The memory step in which it was last taken or confirmed. */
  tick: number;
}

/** The remembered buildings by their centre tile, in the order in which the places were first stored. */
export const bldgMemory = new Map<number, RememberedBuilding>();

/** A base that comes into view is photographed over a few steps, not in one frame. */
const BLDG_MEM_BAKES_PER_TICK = 8;

let bldgMemTick = 0;
let bldgMemBakes = 0;
let isRecalling = false;

/**
 * Remembers every enemy building that is out of sight and not remembered yet. For a guest that has just received the
 * whole world from its host: the enemy buildings in it are those that its player has scouted.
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
 * Level, hit points in quarters, construction and power in one number. Reload, ammunition and movement are not in it:
 * a memory must not follow them.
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

/** None of the remembered footprint is in vision and some of it was seen before: the remembered picture is shown. */
export function isGhostShown(record: RememberedBuilding): boolean {
  return fogFootprint(record.x, record.y, record.w || TILE, record.h || TILE) === FOG_SEEN;
}
