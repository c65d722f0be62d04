import type { Effect } from '../world/records/effects';
import type { Point } from '../world/records/geometry';
import { clock, field } from '../world/state';
import { spawnEffect } from './pool';

/**
 * Seconds of the match's clock for which an explosion frightens animals, and how many explosions are remembered at
 * once.
 */
const FRIGHTENS_FOR = 1;
const REMEMBERED = 50;

/**
 * Spawns an explosion that frightens animals, even out of view. If the explosion is only for show, or if
 * `cosmeticRandom` decides its place, use `spawnEffect` instead.
 */
export function explode(kind: 'explosion' | 'bigexplosion', x: number, y: number): Effect | null {
  noteBlast(x, y);
  return spawnEffect(kind, x, y);
}

/** Frightens the animals around, for callers that show the explosion themselves. */
export function noteBlast(x: number, y: number): void {
  const { blasts } = field;
  if (blasts.length >= REMEMBERED) blasts.shift();
  blasts.push({ x, y, at: clock.gameTime });
}

/** The latest explosion within `reach` px that still frightens. */
export function blastNear({ x, y }: Point, reach: number): Point | null {
  const { blasts } = field;
  for (let i = blasts.length - 1; i >= 0 && clock.gameTime - blasts[i].at <= FRIGHTENS_FOR; i--) {
    if ((blasts[i].x - x) ** 2 + (blasts[i].y - y) ** 2 < reach * reach) return blasts[i];
  }
  return null;
}
