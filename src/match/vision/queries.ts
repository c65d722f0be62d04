import type { Entity } from '../world/entity';
import { pending } from '../world/pending';
import type { RememberedBuilding } from './remembered-buildings';

/** The clearest fog value under a footprint: `w` × `h` px centred on (x, y). */
export function _fogFootprint(x: number, y: number, w: number, h: number): number {
  return pending('_fogFootprint', 2);
}

/** The local player sees this tile now. */
export function isTileVisible(tx: number, ty: number): boolean {
  return pending('isTileVisible', true);
}

/** The place of the entity, or any part of a building, is in vision. */
export function isEntityVisible(e: Entity): boolean {
  return pending('isEntityVisible', true);
}

/** May the local player know that this entity is there? */
export function isEntityKnown(e: Entity): boolean {
  return pending('isEntityKnown', true);
}

/** A mark laid at this world point is laid where the local player sees it. */
export function fxLaidInView(wx: number, wy: number): boolean {
  return pending('fxLaidInView', true);
}

/** The remembered building drawn under a world point. */
export function rememberedBuildingAt(wx: number, wy: number): RememberedBuilding | null {
  return pending('rememberedBuildingAt', null);
}
