import type { Entity } from '../world/entity';
import { hooks } from '../world/hooks';
import { type SideKey, TILE } from '../world/match-setup';
import { getSlot } from '../world/seats';
import { fog, match } from '../world/state';
import { watchers } from '../world/watchers';
import { isEntityVisible } from './queries';

/**
 * Whether the side may see the entity now; every long-range automatic weapon checks this. For computer opponents,
 * `mayAimAt` decides: while the player only watches a match, the fog is off for the player but not for them.
 */
export function tlAutoSees(side: SideKey, t: Entity): boolean {
  const known = watchers.mayAimAt?.(side, t);
  if (known !== undefined) return known;
  if (side === match.localSide) return fog.noFog || isEntityVisible(t);
  if (match.isMultiplayer && getSlot(side)?.type === 'human') return hooks.seatSees?.(side, t) ?? true;
  return true;
}

/**
 * Whether a weapon that chooses its own targets may take this one: the shooter or its side must see the target. Ordered
 * targets aren't checked.
 */
export function isPickSeen(shooter: Entity, target: Entity, dSq: number): boolean {
  const sightPx = shooter.isBuilding ? shooter.vision * TILE : shooter.vision;
  return dSq <= sightPx * sightPx || tlAutoSees(shooter.side, target);
}
