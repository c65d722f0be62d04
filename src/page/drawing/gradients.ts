import { clock } from '../../match/world/state';
import type { Surface2D } from './types';

/** Gradients last as long as the surface they were made for. */
const gradientsOf = new WeakMap<Surface2D, Map<string, CanvasGradient>>();

/**
 * A gradient around the painter's own origin, made once for each surface. `key` must contain every value that the
 * gradient's coordinates and colours depend on.
 */
export function ctxGrad(c: Surface2D, key: string, build: () => CanvasGradient): CanvasGradient {
  let gradients = gradientsOf.get(c);
  if (!gradients) gradientsOf.set(c, (gradients = new Map()));
  let gradient = gradients.get(key);
  if (!gradient) gradients.set(key, (gradient = build()));
  return gradient;
}

const gradientCache = new Map<string, CanvasGradient>();
let gradientCacheFrame = -1;

/**
 * A gradient that is made at most once in a frame and then found by its key. `key` must contain every value that the
 * gradient's coordinates and colours depend on.
 */
export function getCachedGradient(key: string, builder: () => CanvasGradient): CanvasGradient {
  if (gradientCacheFrame !== clock.perfFrameCount) {
    gradientCache.clear();
    gradientCacheFrame = clock.perfFrameCount;
  }
  let gradient = gradientCache.get(key);
  if (!gradient) gradientCache.set(key, (gradient = builder()));
  return gradient;
}
