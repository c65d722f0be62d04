import { FOG_SEEN, FOG_VISIBLE } from '../world/match-setup';
import { fog } from '../world/state';
import { askForWholeRepaint } from './fog';

/* These functions change the fog of the whole map. The next fog pass makes visible again what is really in sight. */

/**
 * Turns the fog on or off. Without fog, the whole map is visible. When the fog comes on, visible tiles only count as
 * explored. False when there is no map yet.
 */
export function setFog(on: boolean): boolean {
  fog.noFog = !on;
  return on ? dimSight() : rewriteFog(() => FOG_VISIBLE);
}

/** Marks what was in sight as only remembered, until somebody sees it again. */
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
