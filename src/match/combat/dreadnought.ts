import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitDef } from '../world/units';

/** A main turret: 1 fore, 2 aft. */
export type TurretNumber = 1 | 2;

/** The best surface contact that a turret can bear on, other than the one to avoid. */
export function dreadPickTarget(
  e: Unit,
  turret: TurretNumber,
  rangePx: number,
  avoidId: number | null | undefined,
): Entity | null {
  return pending('dreadPickTarget', null);
}

/** Starts a turret's salvo; false leaves the caller to try again. */
export function dreadTryFire(
  e: Unit,
  udef: Readonly<UnitDef>,
  turret: TurretNumber,
  target: Entity,
  damagePerShell: number,
): boolean {
  return pending('dreadTryFire', false);
}

/** Fires the salvo's next barrel when it is due. */
export function dreadRippleTick(e: Unit, udef: Readonly<UnitDef>, turret: TurretNumber, dt: number): void {
  pending('dreadRippleTick');
}

/** Launches one SAM when able and a target is found. */
export function dreadSamTick(e: Unit, udef: Readonly<UnitDef>): void {
  pending('dreadSamTick');
}

/** Launches one tactical missile when able and a contact is found. */
export function dreadTacticalTick(e: Unit, udef: Readonly<UnitDef>): void {
  pending('dreadTacticalTick');
}

/** Everything that a Dreadnought fires besides its fore turret, for one step. */
export function dreadMountsTick(e: Unit, udef: Readonly<UnitDef>, attack: number, reach: number, dt: number): void {
  pending('dreadMountsTick');
}
