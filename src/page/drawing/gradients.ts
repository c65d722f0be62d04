import { clock } from '../../match/world/state';
import type { Surface2D } from './types';

/** Gradients last as long as the surface they were made for. */
const gradientsOf = new WeakMap<Surface2D, Map<string, CanvasGradient>>();

/**
 * A gradient around the painter's own origin, made once for each surface. The key names every value that its
 * coordinates and colours depend on.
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
 * The gradient stored under the key this frame; the builder makes it when first asked for. The key names every value
 * that its coordinates and colours depend on.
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
