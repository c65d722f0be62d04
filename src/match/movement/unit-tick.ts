import type { Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { UnitDef } from '../world/units';

/** One step of every unit: orders, path, turning, collisions, turrets, clocks. */
export function updateUnits(dt: number): void {
  pending('updateUnits');
}

/** How much room a unit of this kind takes, px; `u` may be a probe with only a type. */
export function _unitRadiusOf(u: Pick<Unit, 'type'>, uDef: UnitDef | undefined): number {
  return pending('_unitRadiusOf', 10);
}

/** The same, remembered on the unit. */
export function _unitRadius(u: Unit, uDef: UnitDef | undefined): number {
  return pending('_unitRadius', 10);
}
