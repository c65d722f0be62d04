import { FOG_SEEN, FOG_VISIBLE } from '../world/match-setup';
import { fog } from '../world/state';
import { askForWholeRepaint } from './fog';

/* The fog of the whole map at once. What is really seen comes back with the next fog pass. */

/**
 * Turns the fog on or off. Without it everything is visible; with it, what nobody sees is only remembered. False when
 * there is no map yet.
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
