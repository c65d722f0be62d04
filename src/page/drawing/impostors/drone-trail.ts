import type { Unit } from '../../../match/world/entity';
import { pending } from '../../../match/world/pending';

/** Lays, ages and draws the smoke behind a Shadow Drone. */
export function _drawSmokeTrail(e: Unit, moving: boolean): void {
  pending('_drawSmokeTrail');
}
