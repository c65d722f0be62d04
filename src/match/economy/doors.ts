import type { Building } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';

/** Moves a building's door by `dt` seconds. */
export function buildingDoorTick(e: Building, dt: number): void {
  pending('buildingDoorTick');
}

/** Where a ship leaves dock `b` for the open sea; null keeps the point (px, py) found below its door. */
export function _dockSeaSpawn(b: Building, px: number | null, py: number | null): Point | null {
  return pending('_dockSeaSpawn', null);
}
