import type { Building, Entity } from '../world/entity';
import { FOG_HIDDEN, FOG_SEEN, FOG_VISIBLE, TILE } from '../world/match-setup';
import { fog, frame, ground } from '../world/state';
import { isEnemySide } from '../world/teams';
import { bldgMemory, type RememberedBuilding } from './remembered-buildings';
import { stealthVisible } from './stealth';

/** May the local player know that this entity is there? */
export function isEntityKnown(e: Entity): boolean {
  if (!isEnemySide(e.side)) return true;
  // Nobody is shown these, not even with the fog off.
  if (!e.isBuilding && !stealthVisible(e)) return false;
  if (isHiddenSubmarine(e)) return false;
  if (fog.noFog || isEntityVisible(e)) return true;
  return e.isBuilding && isRemembered(e);
}

/** A dived boat that none of the local side's hunters has found. A dived Zeus is never found. */
export function isHiddenSubmarine(e: Entity): boolean {
  if (e.type !== 'SUBMARINE' && e.type !== 'ZEUS_SUB') return false;
  return !e.subSurfaced && !e.subDivePhase && !frame.detectedSubIds.has(e.id);
}

/** What is remembered there is this building, not another one that stood or stands on the spot. */
function isRemembered(building: Building): boolean {
  const record = bldgMemory.get(tileUnder(building.x, building.y));
  if (!record || record.type !== building.type || record.side !== building.side) return false;
  return fogFootprint(building.x, building.y, building.w, building.h) === FOG_SEEN;
}

/** The place of the entity, or any part of a building, is in vision. */
export function isEntityVisible(e: Entity): boolean {
  if (fogAt(e.x, e.y) === FOG_VISIBLE) return true;
  return e.isBuilding && fogFootprint(e.x, e.y, e.w || TILE, e.h || TILE) === FOG_VISIBLE;
}

/** The clearest fog value under a footprint: `w` × `h` px centred on (x, y). */
export function fogFootprint(x: number, y: number, w: number, h: number): number {
  const { fogMap } = fog;
  const { MAP_W, MAP_H } = ground;
  if (!fogMap) return FOG_HIDDEN;
  const left = Math.max(0, Math.floor((x - w / 2) / TILE));
  const right = Math.min(MAP_W, Math.ceil((x + w / 2) / TILE));
  const bottom = Math.min(MAP_H, Math.ceil((y + h / 2) / TILE));
  let clearest = FOG_HIDDEN;
  for (let ty = Math.max(0, Math.floor((y - h / 2) / TILE)); ty < bottom; ty++) {
    for (let tx = left; tx < right; tx++) {
      const value = fogMap[ty * MAP_W + tx];
      if (value === FOG_VISIBLE) return FOG_VISIBLE;
      if (value > clearest) clearest = value;
    }
  }
  return clearest;
}

/** Some tile within `r` px is in sight now; whether the fog is lifted altogether, the caller has asked before. */
export function fogAnyVisibleWithin(wx: number, wy: number, r: number): boolean {
  const { fogMap } = fog;
  if (!fogMap) return false;
  const { MAP_W, MAP_H } = ground;
  const col = Math.floor(wx / TILE);
  const row = Math.floor(wy / TILE);
  const reach = Math.ceil(r / TILE);
  const right = Math.min(MAP_W - 1, col + reach);
  const bottom = Math.min(MAP_H - 1, row + reach);
  for (let ty = Math.max(0, row - reach); ty <= bottom; ty++) {
    for (let tx = Math.max(0, col - reach); tx <= right; tx++) {
      if ((tx - col) ** 2 + (ty - row) ** 2 > reach * reach) continue;
      if (fogMap[ty * MAP_W + tx] === FOG_VISIBLE) return true;
    }
  }
  return false;
}

/** The local player sees this tile now. */
export function isTileVisible(tx: number, ty: number): boolean {
  const { MAP_W, MAP_H } = ground;
  if (!fog.fogMap || tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H) return false;
  return fog.fogMap[ty * MAP_W + tx] === FOG_VISIBLE;
}

/** A mark laid at this world point is laid where the local player sees it. */
export function fxLaidInView(wx: number, wy: number): boolean {
  return fog.noFog || fogAt(wx, wy) === FOG_VISIBLE;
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

/** None of the remembered footprint is in vision and some of it was seen before: the record stands in for the truth. */
export function isGhostShown(record: RememberedBuilding): boolean {
  return fogFootprint(record.x, record.y, record.w || TILE, record.h || TILE) === FOG_SEEN;
}

/** The index of the tile under a world point, -1 off the map. */
export function tileUnder(wx: number, wy: number): number {
  const { MAP_W, WORLD_W, WORLD_H } = ground;
  if (!(wx >= 0 && wy >= 0 && wx < WORLD_W && wy < WORLD_H)) return -1;
  return Math.floor(wy / TILE) * MAP_W + Math.floor(wx / TILE);
}

function fogAt(wx: number, wy: number): number {
  const tile = tileUnder(wx, wy);
  return tile < 0 || !fog.fogMap ? FOG_HIDDEN : fog.fogMap[tile];
}
