import { tlAutoSees } from '../strikes/tactical-launcher';
import type { Entity } from '../world/entity';
import { TILE } from '../world/match-setup';

/**
 * Whether a weapon that looks for targets by itself may take this one: beyond the shooter's own sight somebody of its
 * side has to see it. A target that was ordered is never asked about.
 */
export function isPickSeen(shooter: Entity, target: Entity, dSq: number): boolean {
  const sightPx = shooter.isBuilding ? shooter.vision * TILE : shooter.vision;
  return dSq <= sightPx * sightPx || tlAutoSees(shooter.side, target);
}
