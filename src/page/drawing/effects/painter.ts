import type { Effect } from '../../../match/world/records/effects';
import type { Surface2D } from '../types';

/**
 * Draws one effect at its point of the view. `p` runs from 0 to 1 over its life, `q` from 1 to 0. `isSourceCut` means
 * that the shooter stands in the fog: then only the last part of the shot is drawn.
 *
 * The surface still has the settings of the last painter, except that the composite mode is normal, line caps are flat
 * and nothing is moved or turned. `shadowBlur` has no effect.
 */
export type EffectPainter = (
  ctx: Surface2D,
  ef: Effect,
  sx: number,
  sy: number,
  p: number,
  q: number,
  isSourceCut: boolean,
) => void;
