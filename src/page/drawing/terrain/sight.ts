import { FOG_HIDDEN, TILE } from '../../../match/world/match-setup';
import { fog, ground } from '../../../match/world/state';

/** The player's fog value at a world point: hidden, seen earlier, or visible now. */
export function sightAt(x: number, y: number): number {
  const tx = Math.floor(x / TILE);
  const ty = Math.floor(y / TILE);
  const isOnMap = tx >= 0 && ty >= 0 && tx < ground.MAP_W && ty < ground.MAP_H;
  return isOnMap ? (fog.fogMap?.[ty * ground.MAP_W + tx] ?? FOG_HIDDEN) : FOG_HIDDEN;
}

/** Opacity of things on ground that the player only remembers. */
export const REMEMBERED = 0.4;
