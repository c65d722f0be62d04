import type { Building } from '../../world/entity';
import { TILE } from '../../world/match-setup';
import { settlesLand } from '../economy/building-kinds';

/** A calm opponent's home reaches this far around its buildings, in tiles. */
export const AI_CALM_HOME_TILES = 10;

const REACH_SQ = (AI_CALM_HOME_TILES * TILE) ** 2;

/** Whether a point is near one of the side's buildings. Walls and buildings that pump or guard oil don't count. */
export function aiCalmAtHome(x: number, y: number, ownBuildings: readonly Building[], skip: Building | null): boolean {
  for (let i = 0; i < ownBuildings.length; i++) {
    const home = ownBuildings[i];
    if (home.dead || home === skip || (home.x - x) ** 2 + (home.y - y) ** 2 > REACH_SQ) continue;
    if (settlesLand(home)) return true;
  }
  return false;
}
