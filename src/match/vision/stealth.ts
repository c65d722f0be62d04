import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';

/** Finds the stealth aircraft that the local side detects this frame. */
export function stealthDetectPass(list: readonly Entity[] | null, stealthUnits?: readonly Unit[]): void {
  pending('stealthDetectPass');
}

/** The local machine may draw the entity as far as stealth goes. */
export function stealthVisible(e: Entity): boolean {
  return pending('stealthVisible', true);
}
