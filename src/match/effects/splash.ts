import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Effect } from '../world/records/effects';

export type SplashSize = 'small' | 'medium' | 'large';

/** A plume of water. */
export function spawnSplash(x: number, y: number, kind?: SplashSize): Effect | null {
  return pending('spawnSplash', null);
}

/** Draws one effect at `k` times its size; passes it through. */
export function scaleEffectFx<E extends Effect | null>(ef: E, k: number | undefined): E {
  return pending('scaleEffectFx', ef);
}

/** Everything of a Deathray beam's blast but the damage; `aoe` is its radius in px. */
export function deathrayBlastFx(x: number, y: number, aoe: number): void {
  pending('deathrayBlastFx');
}

/** True when a soldier thrown by a blast may slide onto the point. */
export function _shoveOpen(e: Unit, x: number, y: number): boolean {
  return pending('_shoveOpen', false);
}

/** Ages what lies on the field and drops what has lain long enough. */
export function tickRemains(dt: number): void {
  pending('tickRemains');
}
