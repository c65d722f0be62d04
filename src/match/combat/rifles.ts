import type { Entity, Unit } from '../world/entity';
import { pending } from '../world/pending';
import type { Point } from '../world/records/geometry';

/** Draws a rifleman's shot; false when the shooter is no rifleman. */
export function spawnRifleShot(
  shooter: Entity | null | undefined,
  target: Entity | null | undefined,
  m?: Point | null,
): boolean {
  return pending('spawnRifleShot', false);
}

/** One volley of a Bastion's guns. */
export function fireBastion(e: Unit, target: Entity, damage: number): void {
  pending('fireBastion');
}
