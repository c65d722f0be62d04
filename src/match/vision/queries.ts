import type { Entity } from '../world/entity';
import { FOG_HIDDEN, FOG_VISIBLE, TILE } from '../world/match-setup';
import { fog, ground } from '../world/state';

/** Whether the local player sees the entity's place now. For a building, any part of it is enough. */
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

/** Whether any tile within `r` px is in sight now. Callers must check `noFog` first. */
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

/** Whether the local player sees this tile now. */
export function isTileVisible(tx: number, ty: number): boolean {
  const { MAP_W, MAP_H } = ground;
  if (!fog.fogMap || tx < 0 || ty < 0 || tx >= MAP_W || ty >= MAP_H) return false;
  return fog.fogMap[ty * MAP_W + tx] === FOG_VISIBLE;
}

/** Whether the local player sees a ground mark or particle appear at this world point. */
export function fxLaidInView(wx: number, wy: number): boolean {
  return fog.noFog || fogAt(wx, wy) === FOG_VISIBLE;
}

/** The index of the tile under a world point, -1 off the map. */
export function tileUnder(wx: number, wy: number): number {
  const { MAP_W, WORLD_W, WORLD_H } = ground;
  if (!(wx >= 0 && wy >= 0 && wx < WORLD_W && wy < WORLD_H)) return -1;
  return Math.floor(wy / TILE) * MAP_W + Math.floor(wx / TILE);
}

/** Whether the local player has never seen this world point. */
export function isUndiscovered(wx: number, wy: number): boolean {
  return fog.fogMap?.[tileUnder(wx, wy)] === FOG_HIDDEN;
}

function fogAt(wx: number, wy: number): number {
  const tile = tileUnder(wx, wy);
  return tile < 0 || !fog.fogMap ? FOG_HIDDEN : fog.fogMap[tile];
}

/** Whether a world point is out of sight now, explored or not. Off the map, the nearest tile counts. */
export function isOutOfSight(wx: number, wy: number): boolean {
  if (fog.noFog || !fog.fogMap) return false;
  const { MAP_W, MAP_H } = ground;
  const tx = Math.max(0, Math.min(MAP_W - 1, Math.floor(wx / TILE)));
  const ty = Math.max(0, Math.min(MAP_H - 1, Math.floor(wy / TILE)));
  return fog.fogMap[ty * MAP_W + tx] !== FOG_VISIBLE;
}
