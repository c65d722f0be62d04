import { pending } from '../world/pending';
import type { MissileLaunch } from '../world/records/strikes';

/** A missile goes off where it is. The caller takes it out of the air. */
export function missileImpact(m: MissileLaunch): void {
  pending('missileImpact');
}

/** The plume of a missile going into the sea. */
export function missileWaterFx(x: number, y: number, small: boolean, k?: number): void {
  pending('missileWaterFx');
}
