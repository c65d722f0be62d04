import { pending } from '../../../match/world/pending';
import type { Effect, Remains } from '../../../match/world/records/effects';
import type { Surface2D } from '../types';

/** A vehicle's fragment around the current origin; the caller saves and restores. */
export function _drawVehFragment(ctx: Surface2D, f: Effect | Remains, kind: string, rot: number, scale: number): void {
  pending('_drawVehFragment');
}

/** A fragment in flight over its ground point. */
export function _drawVehFlying(ctx: Surface2D, ef: Effect, sx: number, sy: number): void {
  pending('_drawVehFlying');
}

/** What fire left of a soldier. */
export function _drawAshPile(ctx: Surface2D, r: Remains): void {
  pending('_drawAshPile');
}
