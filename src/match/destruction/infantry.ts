import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { DeathContext, Effect } from '../world/records/effects';

/** One frame of a flying gore piece. */
export function _goreFlight(ef: Effect, dt: number): void {
  pending('_goreFlight');
}

/** One frame of a thrown body's height and tumble. */
export function _corpseFlightTick(e: Unit, dt: number): void {
  pending('_corpseFlightTick');
}

/** A Bastion falls apart. */
export function _bastionDeath(e: Unit, dctx: DeathContext | null | undefined, offscreen: boolean): void {
  pending('_bastionDeath');
}

/** Throws a soldier who survived a blast. */
export function _applyBlastShove(t: Entity, d: DeathContext): void {
  pending('_applyBlastShove');
}

/** One frame of a throw and of the time spent flat on the ground. */
export function _tickBlastShove(e: Unit, dt: number): void {
  pending('_tickBlastShove');
}
