import { view } from '../../../match/world/state';
import { surface } from '../surface';
import type { Surface2D } from '../types';
import { LIT, SHADED } from './hull';

/**
 * Lights the hull whose outline is the current path. `axis` is the hull's long direction and `ext` half its width.
 * `span` gives its two ends along `axis`; without `span` they lie at ±`ext`.
 */
export function airLight(ctx: Surface2D, ext: number, axis: 'x' | 'y', span?: readonly [number, number]): void {
  const from = span ? span[0] : -ext;
  const length = span ? span[1] - span[0] : ext * 2;
  ctx.save();
  ctx.clip();
  ctx.fillStyle = LIT;
  if (axis === 'x') ctx.fillRect(from, -ext, length, ext);
  else ctx.fillRect(-ext, from, ext, length);
  ctx.fillStyle = SHADED;
  if (axis === 'x') ctx.fillRect(from, ext * 0.45, length, ext);
  else ctx.fillRect(ext * 0.45, from, ext, length);
  ctx.restore();
}

/**
 * The blur for a unit's glow. It is 0 when zoomed out, where the glow would be larger than the unit. It is also 0 in
 * pictures for such views, so that a zoomed-out unit looks the same with and without its picture.
 */
export function unitGlowBlur(b: number): number {
  if (surface.isBaking) return b * surface.bakedGlow;
  return view.camZoom < 1 ? 0 : b;
}
