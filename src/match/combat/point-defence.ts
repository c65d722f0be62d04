import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitDef } from '../world/units';

/** A Dreadnought's close-in guns for one step. */
export function dreadCiwsTick(e: Unit, udef: Readonly<UnitDef>, dt: number): void {
  pending('dreadCiwsTick');
}

/** Sparks, smoke and sound of a projectile shot down; only seen and heard. */
export function dreadCiwsKillFx(x: number, y: number): void {
  pending('dreadCiwsKillFx');
}
