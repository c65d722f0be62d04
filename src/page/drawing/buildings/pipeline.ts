import type { Building } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** World pixels of art that a building may draw outside its footprint. */
export const BLDG_CULL_PAD = 20;

/** Draws one building in its place, with its overlays. */
export function drawBuilding(e: Building): void {
  pending('drawBuilding');
}

/** The building lies outside the view and isn't selected, so drawing it would draw nothing. */
export function _bldgCulled(e: Building): boolean {
  return pending('_bldgCulled', false);
}

/** A bridge touches the footprint, so the building is drawn after the decks. */
export function _computeNearBridge(e: Building): boolean {
  return pending('_computeNearBridge', false);
}
