import type { Entity } from '../world/entity';
import { pending } from '../world/pending';
import type { DeathContext } from '../world/records/effects';

/** Effects that the death of one carried unit spawns at full budget; prices a burst before it happens. */
export const CARGO_DEATH_COST = 70;

/** Turns a death into what flies and what stays lying; every death passes here once. */
export function spawnDeathEffects(e: Entity, dctx?: DeathContext | null, burstBudget?: number): void {
  pending('spawnDeathEffects');
}

/** True when the point lies so far outside the view that its optional effects are wasted. */
export function _deathOffscreen(x: number, y: number): boolean {
  return pending('_deathOffscreen', false);
}

/** A further explosion within `spread` px, `delay` milliseconds of game time from now. */
export function spawnSecondaryExplosion(x: number, y: number, delay: number, spread: number): void {
  pending('spawnSecondaryExplosion');
}
