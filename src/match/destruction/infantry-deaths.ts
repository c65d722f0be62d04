import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { DeathContext, Effect, GoreLimbType, InfantryDeathOutcome } from '../world/records/effects';

/** A soldier dies: what is left of him, what flies and what he leaves on the ground. */
export function infantryDeath(e: Unit, cause: DeathContext, offscreen: boolean, budget: number): void {
  pending('infantryDeath');
}

/** An animal dies. */
export function critterDeath(e: Unit): void {
  pending('critterDeath');
}

/** The pieces that one soldier's death throws. */
export function _goreManifest(r: InfantryDeathOutcome): GoreLimbType[] {
  return pending('_goreManifest', []);
}

/** Sends a piece on its way. */
export function _launchGore(gf: Effect, kind: GoreLimbType, r: InfantryDeathOutcome, colorIdx: number): void {
  pending('_launchGore');
}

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
