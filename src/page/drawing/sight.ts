import { tileUnder } from '../../match/vision/queries';
import { FOG_VISIBLE } from '../../match/world/match-setup';
import { fog } from '../../match/world/state';

/** The player doesn't see this world point now, remembered ground included. Off the map there is nothing to hide. */
export function isOutOfSight(wx: number, wy: number): boolean {
  if (fog.noFog || !fog.fogMap) return false;
  const tile = tileUnder(wx, wy);
  return tile >= 0 && fog.fogMap[tile] !== FOG_VISIBLE;
}
