import { FOG_SEEN, FOG_VISIBLE } from '../world/match-setup';
import { fog } from '../world/state';
import { askForWholeRepaint } from './fog';

/* The fog of the whole map at once. What is really seen comes back with the next fog pass. */

/** Without fog everything is on show; with it, what nobody sees is remembered. False where there is no map yet. */
export function setFog(on: boolean): boolean {
  fog.noFog = !on;
  return on ? dimSight() : rewriteFog(() => FOG_VISIBLE);
}

/** What was seen until now is only remembered, until somebody sees it again. */
export function dimSight(): boolean {
  return rewriteFog((sight) => Math.min(sight, FOG_SEEN));
}

export function rewriteFog(rewritten: (sight: number, tile: number) => number): boolean {
  const { fogMap } = fog;
  if (!fogMap) return false;
  for (const [tile, sight] of fogMap.entries()) fogMap[tile] = rewritten(sight, tile);
  askForWholeRepaint();
  return true;
}
