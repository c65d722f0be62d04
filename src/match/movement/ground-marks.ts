import type { Unit } from '../world/entity';
import { pending } from '../world/pending';

/** A unit's exhaust puffs and trail points of this frame. */
export function vehicleExhaustFx(e: Unit, dt: number): void {
  pending('vehicleExhaustFx');
}

/** The burst of vapour over an opening missile hatch. */
export function zeusHatchVentFx(x: number, y: number): void {
  pending('zeusHatchVentFx');
}
