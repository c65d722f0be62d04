import type { Building } from '../../world/entity';
import { T_WATER } from '../../world/match-setup';
import { getTile } from '../../world/tiles';

/** Tiles from its middle within which water makes a building coastal. */
const AI_CARRIER_COAST = 6;

/** Buildings don't move, so each is looked at once. */
const coastal = new WeakMap<Building, boolean>();

/** Whether there is water near a building; `tile` is the size of a tile in pixels. */
export function _aiCarrierCoastal(b: Building, tile: number): boolean {
  let answer = coastal.get(b);
  if (answer === undefined) {
    answer = hasWaterNear(Math.floor(b.x / tile), Math.floor(b.y / tile));
    coastal.set(b, answer);
  }
  return answer;
}

function hasWaterNear(cx: number, cy: number): boolean {
  for (let ty = cy - AI_CARRIER_COAST; ty <= cy + AI_CARRIER_COAST; ty++) {
    for (let tx = cx - AI_CARRIER_COAST; tx <= cx + AI_CARRIER_COAST; tx++)
      if (getTile(tx, ty) === T_WATER) return true;
  }
  return false;
}
