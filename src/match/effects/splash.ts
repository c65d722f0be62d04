import type { Effect } from '../world/records/effects';
import { spawnEffect } from './pool';

/** Small for bullets and fragments, medium for shells and rockets, large for bombs and hulls. `life` is in seconds. */
const SPLASH_SIZES = {
  small: { size: 0.55, life: 0.45 },
  medium: { size: 1, life: 0.7 },
  large: { size: 2.1, life: 1.2 },
} as const;

export type SplashSize = keyof typeof SPLASH_SIZES;

/** A plume of water. */
export function spawnSplash(x: number, y: number, kind: SplashSize = 'medium'): Effect | null {
  const splash = spawnEffect('splash', x, y);
  if (!splash) return null;
  const { size, life } = SPLASH_SIZES[kind];
  splash.size = size;
  splash.maxLife = life;
  return splash;
}
